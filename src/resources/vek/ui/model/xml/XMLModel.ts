import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ClientModel from "../ClientModel";
import makes from "../makes";
import parseAnswer from "../parseAnswer";
import RecordContext from "../records/RecordContext";
import type { MaybeContext, Value, Values } from "../types";
import XMLListBinding from "./XMLListBinding";
import XMLPropertyBinding from "./XMLPropertyBinding";
import XMLTreeBinding from "./XMLTreeBinding";

interface XMLModel extends Declared<typeof XMLModel> {
  /** Namespaces by the prefix that paths use for them. */
  oNameSpaces: Map<string, string>;
}

/**
 * A model over an XML document. Paths start at the root element; a step is an element's name, a number that picks
 * one of the elements found so far, `@name` for an attribute or `text()`.
 */
const XMLModel = defineClass("vek.ui.model.xml.XMLModel").extends(
  ClientModel,
  { publicMethods: ["setXML", "getXML", "setNameSpace"] },
  {
    constructor: function (this: XMLModel, documentOrUrl?: Document | string) {
      ClientModel.call(this);
      this.oNameSpaces = new Map();
      if (typeof documentOrUrl === "string") this.loadData(documentOrUrl);
      else if (documentOrUrl) this.setData(documentOrUrl);
    },

    setData(xml: Document): void {
      this.oData = xml;
      this._iChanges++;
      this.checkUpdate();
      this._tellLoaded();
    },

    setXML(text: string): void {
      takeText(this, text);
    },

    getXML(): string {
      return this.oData?.documentElement ? new XMLSerializer().serializeToString(this.oData) : "";
    },

    loadData(
      url: string,
      parameters?: string | Values | null,
      async?: boolean,
      type?: string,
      cache?: boolean,
      headers?: Record<string, string>,
    ): void {
      const request = { url, parameters, async: async !== false, type: type || "GET", cache, headers };
      this._load({ ...request, accept: "application/xml, text/xml" }, (text) => takeText(this, text));
    },

    /** Lets paths use a prefix of their own, or none, for a namespace. Otherwise names are the document's. */
    setNameSpace(namespace: string, prefix = ""): void {
      this.oNameSpaces.set(prefix, namespace);
    },

    /** The text of the first node at the path. */
    getProperty(path: string, context?: MaybeContext): Value {
      const node: Node | undefined = this._getObject(path, context)?.[0];
      return node ? node.textContent : undefined;
    },

    /** The first element at the path, or an attribute's text. */
    getObject(path: string, context?: MaybeContext): Value {
      const node = this._getObject(path, context)?.[0];
      return node instanceof Attr ? node.value : node;
    },

    /** The list of the nodes at the path. */
    _getObject(path: string, context?: MaybeContext): Value {
      if (context instanceof RecordContext && path?.[0] !== "/") {
        const record = context._getRecord();
        return record && this._getEntriesIn(record, toSteps(path));
      }
      const resolved = this.resolve(path, context);
      const root = this._getRoot();
      return resolved && root ? this._getEntriesIn(root, toSteps(resolved)) : undefined;
    },

    _getRoot(): Value {
      return this.oData?.documentElement;
    },

    _getEntriesIn(record: Node, steps: readonly string[]): readonly Node[] {
      return steps.reduce<Node[]>((nodes, step) => select(this, nodes, step), [record]);
    },

    _getRecordIn(record: Node, path: string): Node | undefined {
      return this._getEntriesIn(record, toSteps(path))?.[0];
    },

    _getMembersOf(record: Value): Values | undefined {
      if (!(record instanceof Element)) return undefined;
      const members = [...record.attributes, ...record.children].map((node) => [node.nodeName, node.textContent]);
      return Object.fromEntries(members);
    },

    /** A path stands for the elements' first one, whose children make up the levels of a tree. */
    isList(): boolean {
      return false;
    },

    setProperty(path: string, value: Value, context?: MaybeContext, async?: boolean): boolean {
      const resolved = this.resolve(path, context);
      if (!resolved) return false;
      const node: Node | undefined = this._getObject(resolved)?.[0] ?? add(this, toSteps(resolved));
      if (!node) return false;
      node.textContent = value ?? "";
      this._iChanges++;
      this.checkUpdate(false, async);
      return true;
    },

    bindProperty: makes(() => XMLPropertyBinding),
    bindList: makes(() => XMLListBinding),
    bindTree: makes(() => XMLTreeBinding),
  },
);

/** Of an element or attribute. */
const NAME = /^[\p{L}_][\p{L}\p{N}_.:-]*$/u;

const toSteps = (path?: string) => (path ?? "").split("/").filter(Boolean);

function select(model: XMLModel, nodes: Node[], step: string): Node[] {
  if (/^\d+$/.test(step)) return nodes.slice(Number(step), Number(step) + 1);
  const [element] = nodes;
  if (!(element instanceof Element)) return [];
  if (step === "text()") return [element];
  if (step[0] === "@") {
    const name = step.slice(1);
    return named(element.attributes, name, attributeNamespace(model, name));
  }
  return named(element.children, step, model.oNameSpaces.get(prefixOf(step)));
}

function named(candidates: Iterable<Element | Attr>, name: string, namespace?: string): Node[] {
  const localName = name.slice(name.indexOf(":") + 1);
  return [...candidates].filter((node) =>
    namespace ? node.namespaceURI === namespace && node.localName === localName : node.nodeName === name,
  );
}

/** Gives the document the nodes that it lacks of a path. Nothing if the path names none: a number only picks one. */
function add(model: XMLModel, steps: string[]): Node | undefined {
  let nodes: Node[] = [model._getRoot()];
  const end = steps.findIndex((step) => {
    const found = select(model, nodes, step);
    if (found.length) nodes = found;
    return !found.length;
  });
  const [owner] = nodes;
  const names = steps.slice(end).filter((step) => step !== "text()");
  const areNames = names.every((name, index) => NAME.test(index < names.length - 1 ? name : name.replace(/^@/, "")));
  if (!(owner instanceof Element) || !areNames) return undefined;
  return names.reduce<Node | undefined>((parent, name) => parent && append(model, parent as Element, name), owner);
}

/** Nothing for a prefix that stands for no namespace. */
function append(model: XMLModel, owner: Element, step: string): Node | undefined {
  const isAttribute = step[0] === "@";
  const name = isAttribute ? step.slice(1) : step;
  const [prefix, localName] = [prefixOf(name), name.slice(name.indexOf(":") + 1)];
  const given = isAttribute ? attributeNamespace(model, name) : model.oNameSpaces.get(prefix);
  const namespace = given ?? (isAttribute && !prefix ? null : owner.lookupNamespaceURI(prefix || null));
  if (prefix && !namespace) return undefined;
  // The document may have another prefix for the namespace than the paths.
  const known = given ? owner.lookupPrefix(given) : prefix;
  const isDefault = !isAttribute && owner.isDefaultNamespace(namespace);
  const qualifiedName = !isDefault && (known || prefix) ? `${known || prefix}:${localName}` : localName;
  if (!isAttribute) return owner.appendChild(owner.ownerDocument.createElementNS(namespace, qualifiedName));
  owner.setAttributeNS(namespace, qualifiedName, "");
  return owner.getAttributeNodeNS(namespace, localName) ?? undefined;
}

const prefixOf = (name: string): string => name.slice(0, Math.max(name.indexOf(":"), 0));

/** Attributes without a prefix are in no namespace. */
function attributeNamespace(model: XMLModel, name: string): string | undefined {
  return name.includes(":") ? model.oNameSpaces.get(prefixOf(name)) : undefined;
}

/** Gives the reason if the text is no XML. */
function takeText(model: XMLModel, text: string): string | undefined {
  const xml = parseAnswer(text);
  if (xml.parseError.errorCode) model.fireParseError(xml.parseError);
  else model.setData(xml);
  return xml.parseError.reason;
}

declare global {
  interface VekTypes {
    "vek.ui.model.xml.XMLModel": XMLModel;
  }
}

export default XMLModel;
