// biome-ignore-all lint/suspicious/noExplicitAny: a settings record holds whatever its class accepts.
import DataType from "vek/ui/base/DataType";
import ManagedObject from "vek/ui/base/ManagedObject";
import type ManagedObjectMetadata from "vek/ui/base/ManagedObjectMetadata";
import settingInfo, { type SettingInfo } from "vek/ui/base/settingInfo";
import log from "vek.util.log";
import objects from "vek.util.objects";
import CustomData from "../CustomData";
import View from "../mvc/View";
import viewXml, { type Container } from "./viewXml";

export type Settings = Record<string, any>;

const { Kind } = settingInfo;
const { Namespace } = viewXml;

/** Turns the attributes of view XML into settings. */
const attributeSettings = {
  /** @param onUnknown Hears of plain attributes that the class has no use for. */
  read(
    element: Element,
    metadata: ManagedObjectMetadata,
    owner: Container,
    onUnknown: (name: string) => void,
  ): Settings {
    const settings: Settings = {};
    const known = metadata.getAllSettings();
    for (const attribute of element.attributes) {
      const { name, value } = attribute;
      // `ControlReader` applies `class` after construction, as a style class and not as a setting.
      if (name === "class" || name === "xmlns") continue;
      // The order of these cases matters. The special names are handled before the settings of the
      // class are consulted, but `binding` counts as an object binding only if the class has no
      // setting of that name.
      if (name === "id") settings.id = viewXml.fullId(element, owner);
      else if (name === "viewName") settings.viewName = value;
      else if (name === "fragmentName")
        Object.assign(settings, { fragmentName: value, containingView: owner._oContainingView });
      else if (name === "objectBindings" || (name === "binding" && !known.binding))
        readObjectBinding(settings, value, owner);
      else if (name.includes(":")) readPrefixed(settings, attribute, owner);
      else if (!known[name] || !isSpellable(known[name])) onUnknown(name);
      else {
        const read = readSetting(known[name], value, metadata, owner);
        // Leaving the key out keeps an unusable text from reaching the constructor as an explicit
        // undefined.
        if (read !== undefined) settings[name] = read;
      }
    }
    return settings;
  },

  /** A binding info, or a value of the type. A text is escaped, since the constructor reads it once more. */
  convert(typeName: string, text: string, name: string, owner: Container): unknown {
    // An object is a binding info and is returned without a look at the type. Otherwise the parser
    // gives either a text, which replaces the original, or nothing, in which case the original
    // text is used.
    const parsed = parseBinding(text, owner, name, true);
    if (typeof parsed === "object") return parsed;
    const type = DataType.getType(typeName);
    // A name that is no data type but leads to some global object is accepted, and the text then
    // stays as it is. A name that leads to neither is an error.
    if (!type && !objects.getObject(typeName)) throw new Error(`Property ${name} has unknown type ${typeName}`);
    const value = type ? readValue(type, parsed ?? text) : (parsed ?? text);
    // A boolean must be spelled exactly as it prints. If "yes" is read as false, "false" differs
    // from "yes" and a warning follows, but the value is still used.
    if (value === undefined || (typeof value === "boolean" && String(value) !== text))
      log.warning(`${owner}: ${name}="${text}" is no ${typeName}`);
    return typeof value === "string" ? ManagedObject.bindingParser.escape(value) : value;
  },
};

/** Nothing for a text that is no such value. */
function readValue(type: DataType, text: string): unknown {
  try {
    return type.parseValue(text);
  } catch (error) {
    // A syntax error means that the text doesn't fit the type, and `convert` warns of it. Other
    // errors are passed on.
    if (!(error instanceof SyntaxError)) throw error;
    return undefined;
  }
}

function parseBinding(text: string, owner: Container, name: string, unescaping?: boolean) {
  // Functions named in a binding are sought in the controller of the containing view. Those not
  // found, and keys without a use, come back on the info and are logged with the attribute they
  // stood in.
  const parsed = ManagedObject.bindingParser(text, owner._oContainingView.oController, unescaping, true);
  const { functionsNotFound = [], unknownKeys = [] } = typeof parsed === "object" ? parsed : {};
  for (const missed of functionsNotFound) log.error(`${owner}: there is no function "${missed}" for ${name}="${text}"`);
  for (const key of unknownKeys) log.error(`${owner}: a binding has no use for "${key}", as in ${name}="${text}"`);
  return parsed;
}

/**
 * A text can't stand for a control, so a single aggregation may be an attribute only if it also
 * accepts a simple type. Otherwise `read` reports the name as unknown.
 */
const isSpellable = (info: SettingInfo) => info._iKind !== Kind.SINGLE_AGGREGATION || Boolean(info.altTypes?.length);

function readObjectBinding(settings: Settings, text: string, owner: Container): void {
  const info = parseBinding(text, owner, "binding");
  // Keyed by model, so bindings for different models stay side by side and a later one for the
  // same model wins. A binding without a model gets the key "undefined". A text that is no binding
  // is passed over.
  if (typeof info === "object") settings.objectBindings = { ...settings.objectBindings, [String(info.model)]: info };
}

function readPrefixed(settings: Settings, { name, localName, namespaceURI, value }: Attr, owner: Container): void {
  if (namespaceURI === Namespace.CustomData) {
    const entry = new CustomData({ key: localName, value: attributeSettings.convert("any", value, localName, owner) });
    // Adds to the entries of earlier attributes, so several custom data attributes on one element
    // all count.
    settings.customData = [...(settings.customData ?? []), entry];
  } else if (
    !name.startsWith("xmlns:") &&
    namespaceURI !== Namespace.SupportInfo &&
    namespaceURI !== Namespace.Internal
  ) {
    // Namespace declarations, support info and internal attributes are left out without a word;
    // `ControlReader` and `viewXml.fullId` look at the latter two themselves.
    log.warning(
      `${owner}: XMLView parser encountered and ignored attribute '${name}' (value: '${value}') with unknown namespace`,
    );
  }
}

/** Nothing for a text that cannot be used. */
function readSetting(info: SettingInfo, text: string, metadata: ManagedObjectMetadata, owner: Container): unknown {
  const { name } = info;
  const view = owner._oContainingView;
  switch (info._iKind) {
    case Kind.PROPERTY:
      return attributeSettings.convert(info.type, text, name, owner);
    case Kind.SINGLE_AGGREGATION:
    case Kind.MULTIPLE_AGGREGATION: {
      // `isSpellable` has made sure that a single aggregation has a first alternative type.
      if (!info.multiple) return attributeSettings.convert(info.altTypes?.[0] as string, text, name, owner);
      const binding = parseBinding(text, owner, name);
      if (typeof binding === "object") return binding;
      return log.error(
        `${owner}: aggregations with cardinality 0..n only allow binding paths as attribute value (wrong value: ${name}='${text}')`,
      );
    }
    case Kind.SINGLE_ASSOCIATION:
      return view.createId(text);
    case Kind.MULTIPLE_ASSOCIATION:
      // Blanks and commas both separate: "a, b" gives two ids. A separator at the start or end
      // leaves an empty part, which becomes null, so " a" gives null and one id.
      return text.split(/[\s,]+/).map((id) => (id ? view.createId(id) : null));
    case Kind.EVENT: {
      const handler = View._resolveEventHandler(text, view.oController);
      // The handler is paired with the controller that the view has at this moment; one set later
      // is not seen here.
      if (handler) return [handler, view.oController];
      return log.warning(
        `${owner}: event handler function "${text}" is not a function or does not exist in the controller.`,
      );
    }
    default:
      // `async` is converted like a property although its kind is none of those above.
      if (name === "async") return attributeSettings.convert(info.type, text, name, owner);
      return log.warning(
        `${owner}: setting '${name}' for class ${metadata.getName()} (value:'${text}') is not supported`,
      );
  }
}

export default attributeSettings;
