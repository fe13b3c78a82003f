// biome-ignore-all lint/suspicious/noExplicitAny: the classes are known only by their names.
import ManagedObject from "vek/ui/base/ManagedObject";
import type ManagedObjectMetadata from "vek/ui/base/ManagedObjectMetadata";
import type { AggregationInfo } from "vek/ui/base/settingInfo";
import log from "vek.util.log";
import objects from "vek.util.objects";
import Configuration from "../Configuration";
import type Control from "../Control";
import ExtensionPoint from "../ExtensionPoint";
import View, { type SupportHook } from "../mvc/View";
import ownership from "../ownership";
import StashedControlSupport from "../StashedControlSupport";
import attributeSettings, { type Settings } from "./attributeSettings";
import classNameOf from "./classNameOf";
import viewXml, { type Container } from "./viewXml";

/** The control element whose children are being read. */
interface Parent {
  metadata: ManagedObjectMetadata;
  /**
   * Filled from the attributes first, then by `readChildren` and `stash`, and handed to the
   * constructor at the end.
   */
  settings: Settings;
}

/** Creates the controls that elements of view XML stand for. */
export default class ControlReader {
  /**
   * Children come before their parent, as a control is added after its own content has been read.
   */
  private readonly created: ManagedObject[] = [];

  constructor(
    private readonly owner: Container,
    private readonly supportInfo?: SupportHook,
  ) {}

  /** An element can stand for any number of controls; one of HTML, for a sub-view. */
  read(element: Element): Control[] {
    const { owner } = this;
    let controls: Control[];
    // The markup element goes whole to a view of its own, so this reader doesn't descend into it.
    if (viewXml.isMarkup(element)) {
      const id = viewXml.fullId(element, owner);
      controls = [vek.ui.view({ type: "XML", id, xmlNode: element, containingView: owner._oContainingView })];
    } else if (viewXml.isCore(element, "ExtensionPoint")) {
      // Passed as a function, so the default content is not made unless `ExtensionPoint` asks for
      // it.
      const readDefault = () => [...element.children].flatMap((child) => this.read(child));
      controls = ExtensionPoint(owner, element.getAttribute("name") ?? "", readDefault);
    } else {
      controls = this.readControl(element);
    }
    this.created.push(...controls);
    return controls;
  }

  /** After a failure: frees the ids of all that was made, so that the view can be tried again. */
  destroyCreated(): void {
    for (const object of this.created) object.destroy();
  }

  private readControl(element: Element): Control[] {
    const Class = findClass(element);
    // Without a class the element is skipped together with everything inside it.
    if (!Class) return [];
    const metadata: ManagedObjectMetadata = Class.getMetadata();
    const report = (env: object) =>
      this.supportInfo?.({ context: element, env: { caller: "createRegularControls", ...env } });
    const settings = attributeSettings.read(element, metadata, this.owner, (name) => {
      const info = `unknown setting '${name}' for class ${metadata.getName()}`;
      // `readChildren` and `stash` evaluate `stashed` and `stashedAlias` themselves, so these
      // cause no warning, though the support hook still hears of them.
      if (!name.startsWith("stashed")) log.warning(`${this.owner}: ${info}`);
      report({ error: true, info });
    });
    // This has to follow the attributes: `addTo` must find a binding already in the settings to
    // make the child its template. It has to precede the constructor, which receives the children
    // through the settings.
    this.readChildren(element, { metadata, settings });

    const isView = Class.prototype instanceof View && typeof Class._sType === "string";
    const made = isView ? vek.ui.view(settings, undefined, Class._sType) : new Class(settings);
    if (element.hasAttribute("class")) made?.addStyleClass?.(element.getAttribute("class"));

    // What was made may be nothing, one control or an array of them; the result is a flat list of
    // none, one or several.
    const controls: Control[] = [made ?? []].flat();
    for (const control of controls) {
      if (this.supportInfo) {
        // Support info already noted on the element is put in front of the new text, separated by
        // a comma.
        const own = supportAttribute(element);
        const text = report({ nodeid: element.getAttribute("id"), controlid: control.getId() });
        this.supportInfo.addSupportInfo?.(control.getId(), own ? `${own},${text}` : String(text));
      }
      if (Configuration.current.getDesignMode()) {
        control._vekui_declarativeSourceInfo = {
          xmlNode: element,
          xmlRootNode: this.owner._vekui_declarativeSourceInfo?.xmlRootNode,
          fragmentName: metadata.getName() === "vek.ui.core.Fragment" ? settings.fragmentName : null,
        };
      }
    }
    return controls;
  }

  private readChildren(element: Element, parent: Parent): void {
    const { metadata } = parent;
    for (const child of childElements(element)) {
      // A child in the parent's namespace that bears the name of an aggregation is a wrapper, and
      // its children are the entries. Any other child is itself an entry of the default
      // aggregation. A child from another namespace is therefore not taken for a wrapper, even if
      // its name matches.
      const named = child.namespaceURI === element.namespaceURI ? metadata.getAggregation(child.localName) : undefined;
      const aggregation = named ?? metadata.getDefaultAggregation();
      if (!aggregation) {
        throw new Error(
          `Cannot add direct child without default aggregation defined for control ${metadata.getElementName()}`,
        );
      }
      for (const entry of named ? childElements(child) : [child]) {
        if (entry.getAttribute("stashed") === "true") this.stash(entry, aggregation, parent);
        else for (const control of this.read(entry)) addTo(parent.settings, aggregation, control);
      }
    }
  }

  /**
   * Puts a placeholder under the element's id instead of reading the element. It is not added to
   * the settings like other children, but gets the parent's id and the aggregation's name.
   */
  private stash(element: Element, { name }: AggregationInfo, { metadata, settings }: Parent): void {
    const { owner } = this;
    // The placeholder finds its parent by id.
    settings.id ??= metadata.uid();
    // The real content gets a reader of its own, so it doesn't enter this reader's `created` list.
    const create = () => new ControlReader(owner, this.supportInfo).read(element);
    const placeholder = StashedControlSupport.createStashedControl(viewXml.fullId(element, owner), {
      stashedAlias: element.getAttribute("stashedAlias"),
      sParentId: settings.id,
      sParentAggregationName: name,
      // Runs the creation under the owner id of the view or fragment, wherever the call comes
      // from.
      fnCreate: () => ownership.run(owner._sOwnerId, create),
    });
    this.created.push(placeholder);
  }
}

function findClass(element: Element): any {
  if (!element.namespaceURI) {
    throw new Error(`<${element.localName}> has no namespace; xmlns="vek.m", say, names its package`);
  }
  const name = classNameOf(element);
  const isReal = (found: any) => typeof found === "function" && !found._vekUiLazyLoader;
  // The synchronous request is made just when no real class stands under the global name; a lazy
  // loader's stub doesn't count as one.
  const exported = isReal(objects.getObject(name)) ? undefined : vek.ui.requireSync(vek.util.getResourceName(name, ""));
  // Loading may have set the global name or merely returned the class, so both are tried, the
  // global one first.
  const found = [objects.getObject(name), exported].find(isReal);
  if (found?.prototype instanceof ManagedObject) return found;
  return log.error(`Can't find object class '${name}' for XML-view`, "", "XMLTemplateProcessor");
}

/** Within a control there may be white space between the elements, but no text. */
function childElements(element: Element): Element[] {
  // Goes through `childNodes` because `children` would leave out the very text nodes that are to
  // be refused. Comments pass, as they are not `Text`.
  for (const node of element.childNodes) {
    const text = node instanceof Text && node.data.trim();
    if (!text) continue;
    throw new Error(
      `Cannot add text nodes as direct child of an aggregation. For adding text to an aggregation, a surrounding html tag is needed: ${text}`,
    );
  }
  return [...element.children];
}

/**
 * A first control gives [a], a second [a, b]. If an attribute has already bound the aggregation,
 * the settings hold an object with a `path`, and the control becomes its template instead of an
 * entry.
 */
function addTo(settings: Settings, { name, multiple }: AggregationInfo, control: Control): void {
  if (!multiple) replace(settings, name, control);
  else if (typeof settings[name]?.path === "string") replace(settings[name], "template", control);
  else if (settings[name]) settings[name].push(control);
  else settings[name] = [control];
}

/** The last control wins. Nobody else could free the id of the one before it. */
function replace(record: Settings, key: string, control: Control): void {
  // The earlier value may also be a plain value or a binding from an attribute, which has no id to
  // free and is just overwritten.
  if (record[key] instanceof ManagedObject) record[key].destroy();
  record[key] = control;
}

function supportAttribute(element: Element): string | undefined {
  // The namespace alone decides; the local name of the attribute plays no part.
  return [...element.attributes].find(({ namespaceURI }) => namespaceURI === viewXml.Namespace.SupportInfo)?.value;
}
