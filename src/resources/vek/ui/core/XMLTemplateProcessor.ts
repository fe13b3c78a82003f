import encoder from "vek.util.encoder";
import log from "vek.util.log";
import Configuration from "./Configuration";
import type Control from "./Control";
import type { SupportHook } from "./mvc/View";
import MarkupWriter from "./rendering/MarkupWriter";
import recovery from "./routing/recovery";
import attributeSettings, { type Settings } from "./xml/attributeSettings";
import ControlReader from "./xml/ControlReader";
import viewXml, { type Container } from "./xml/viewXml";

/** Pieces of HTML and the controls between them. */
type Content = (string | Control)[];

const { Namespace } = viewXml;
const KEPT_ON_VIEW = /^(controllerName|resourceBundle(Name|Url|Locale|Alias))$/;

/** Reads the XML of views and fragments. */
const XMLTemplateProcessor = {
  /** Installed by a support tool. */
  _supportInfo: undefined as SupportHook | undefined,

  loadTemplate(name: string, kind = "view"): Element {
    try {
      return vek.util.loadResource<Document>(vek.util.getResourceName(name, `.${kind}.xml`)).documentElement;
    } catch (error) {
      // Nobody else tells the user why a dialog doesn't open. It may with the next press.
      void recovery.attempt?.();
      throw error;
    }
  },

  /** Reads the root's attributes. What the view's creator has set stays. */
  parseViewAttributes(root: Element, view: Container & Control, settings: Settings): void {
    for (const { name, value } of root.attributes) {
      const property = view.getMetadata().getProperty(name);
      if (KEPT_ON_VIEW.test(name)) Reflect.set(view, `_${name}`, value);
      else if (name === "class") view.addStyleClass(value);
      else if (property) settings[name] ||= attributeSettings.convert(property.type, value, name, view);
    }
  },

  /** Creates the controls, and adds the outermost ones to the owner's content. */
  parseTemplate(element: Element, owner: Container): Content {
    if (Configuration.current.getDesignMode()) {
      const outer = owner._oContainingView === owner ? undefined : owner._oContainingView._vekui_declarativeSourceInfo;
      owner._vekui_declarativeSourceInfo = { xmlNode: element, xmlRootNode: outer?.xmlRootNode ?? element };
    }
    const reader = new ControlReader(owner, XMLTemplateProcessor._supportInfo);
    try {
      if (owner.isSubView()) return readNode(element, owner, reader, element);
      checkRoot(element, owner);
      return viewXml.childNodes(element).flatMap((node) => readNode(node, owner, reader));
    } catch (error) {
      reader.destroyCreated();
      throw withFile(error, owner);
    }
  },

  /** Writes the controls' full ids into the XML, marked so that they get no second prefix. Creates nothing. */
  enrichTemplateIds(root: Element, owner: Container): Element {
    for (const element of [...(owner.isSubView() ? [root] : []), ...viewXml.descendants(root)]) {
      const id = viewXml.isMarkup(element) ? undefined : viewXml.fullId(element, owner);
      if (!id) continue;
      element.setAttribute("id", id);
      element.setAttributeNS(Namespace.Internal, "vekInternal:id", "true");
    }
    return root;
  },
};

/** Says in the error where it arose: in the innermost view or fragment that has a file. */
function withFile(error: unknown, { sViewName, _sFragmentName }: Container): unknown {
  const name = sViewName ?? _sFragmentName;
  if (!name || !(error instanceof Error) || error instanceof DOMException || error.message.endsWith(".xml)"))
    return error;
  error.message += ` (in ${vek.util.getResourceName(name, sViewName ? ".view.xml" : ".fragment.xml")})`;
  return error;
}

function checkRoot({ localName, namespaceURI }: Element, owner: Container): void {
  if (localName !== "View" || namespaceURI === Namespace.Mvc) return;
  const name = owner.sViewName ?? owner._sFragmentName ?? owner._oContainingView.sViewName;
  const where = name ? ` (View name: ${name})` : "";
  log.warning(`XMLView root node must have the 'vek.ui.core.mvc' namespace, not '${namespaceURI}'${where}`);
}

/** Reads a node that stands outside all controls. @param root The element that is the owner's own node, if any is. */
function readNode(node: Node, owner: Container, reader: ControlReader, root?: Element): Content {
  if (node instanceof Text) return node.data ? [textOf(node)] : [];
  if (!(node instanceof Element)) return [];
  if (viewXml.isCore(node, "FragmentDefinition")) {
    return [...node.children].flatMap((child) => readNode(child, owner, reader));
  }
  if (!viewXml.isMarkup(node)) return adopt(owner, reader.read(node));

  const isVoid = node.namespaceURI === Namespace.XHTML && MarkupWriter.isVoidTag(node.localName);
  const inner = viewXml.childNodes(node).flatMap((child) => readNode(child, owner, reader));
  return [startTag(node, owner, node === root), ...inner, ...(isVoid ? [] : [`</${node.localName}>`])];
}

function textOf({ data, parentElement }: Text): string {
  // Entities mean nothing in a style sheet; its own escape keeps a text from ending the element.
  return parentElement?.localName === "style" ? data.replace(/<(?=[/a-z!])/gi, "\\3c ") : encoder.encodeHTML(data);
}

function startTag(element: Element, owner: Container, isRoot: boolean): string {
  const attributes = new Map([...element.attributes].map(({ name, value }) => [name, value]));
  const id = isRoot ? owner.getId() : viewXml.fullId(element, owner);
  if (id) attributes.set("id", id);
  if (isRoot) attributes.set("data-vek-ui-preserve", owner.getId());
  const written = [...attributes].map(([name, value]) => `${name}="${encoder.encodeHTML(value)}" `);
  return `<${element.localName} ${written.join("")}>`;
}

function adopt(owner: Container, controls: Control[]): Control[] {
  const metadata = owner.getMetadata();
  for (const control of controls) {
    if (metadata.hasAggregation("content")) owner.addAggregation("content", control);
    else if (metadata.hasAssociation("content")) owner.addAssociation("content", control);
  }
  return controls;
}

export default XMLTemplateProcessor;
