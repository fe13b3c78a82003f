// biome-ignore-all lint/suspicious/noExplicitAny: a settings record holds whatever its class accepts.
import type ManagedObject from "vek/ui/base/ManagedObject";
import xml from "vek.util.xml";

/** A view or fragment, as it gives ids and a controller to what is inside it. */
export interface Container extends ManagedObject {
  _oContainingView: Container;
  oController?: object;
  sViewName?: string;
  _sFragmentName?: string;
  _fnSettingsPreprocessor?: (settings: Record<string, any>) => void;
  _vekui_declarativeSourceInfo?: any;
  createId(localId: string): string;
  isSubView(): boolean;
}

const EXTENSIONS = "https://schemas.vek.example/vekpelto/extension";

const Namespace = {
  Core: "vek.ui.core",
  Mvc: "vek.ui.core.mvc",
  XHTML: "http://www.w3.org/1999/xhtml",
  SVG: "http://www.w3.org/2000/svg",
  CustomData: `${EXTENSIONS}/vek.ui.core.CustomData/1`,
  SupportInfo: `${EXTENSIONS}/vek.ui.core.support.Support.info/1`,
  Internal: `${EXTENSIONS}/vek.ui.core.Internal/1`,
  Template: `${EXTENSIONS}/template/1`,
};

/** The vocabulary of XML views and fragments. */
const viewXml = {
  Namespace,

  /** @param content A text, a document or an element. */
  toRoot(content: unknown): Element {
    if (content instanceof Element) return content;
    if (content instanceof Document) return content.documentElement;
    const parsed = xml.parseXML(String(content));
    const { errorCode, reason, line } = parsed.parseError;
    if (errorCode !== 0) throw new Error(`The XML of a view or fragment is faulty in line ${line}: ${reason}`);
    return parsed.documentElement;
  },

  isMarkup: ({ namespaceURI }: Element): boolean => namespaceURI === Namespace.XHTML || namespaceURI === Namespace.SVG,

  isCore: (element: Element, localName: string): boolean =>
    element.namespaceURI === Namespace.Core && element.localName === localName,

  /** The parser puts the children of an HTML template into a fragment of their own. */
  childNodes: (element: Element): ChildNode[] => [
    ...(element instanceof HTMLTemplateElement ? element.content : element).childNodes,
  ],

  descendants: (element: Element): Element[] =>
    viewXml
      .childNodes(element)
      .flatMap((child) => (child instanceof Element ? [child, ...viewXml.descendants(child)] : [])),

  /** The id of what the element stands for; nothing if it has none. */
  fullId(element: Element, owner: Container): string | undefined {
    const id = element.getAttribute("id");
    if (!id) return undefined;
    return element.getAttributeNS(Namespace.Internal, "id") ? id : owner._oContainingView.createId(id);
  },
};

export default viewXml;
