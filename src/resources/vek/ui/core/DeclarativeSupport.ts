import type Control from "./Control";
import "./Fragment";

const TYPE = "data-vek-ui-type";
const AGGREGATION = "data-vek-ui-aggregation";

/**
 * Controls written as HTML: `<div data-vek-ui-type="vek.m.Button" data-text="Save" data-press="app.save">`. Settings
 * read as in an XML view, with hyphens for capitals. Children go into the default aggregation, or into the one that
 * an element around them names with data-vek-ui-aggregation.
 */
const DeclarativeSupport = {
  /** Each outermost marked element becomes the place of its control. */
  compile(root: Element): void {
    const marked = [...root.querySelectorAll(`[${TYPE}]`)];
    for (const element of marked.filter((each) => !each.parentElement?.closest(`[${TYPE}]`))) {
      const fragmentContent = toXml(element, document.implementation.createDocument(null, null));
      const host = document.createElement(element.localName);
      element.replaceWith(host);
      for (const control of [vek.ui.xmlfragment<Control | Control[]>({ fragmentContent })].flat())
        control.placeAt(host);
    }
  },
};

function toXml(element: Element, target: XMLDocument, parent?: Element): Element {
  const type = element.getAttribute(TYPE);
  const aggregation = element.getAttribute(AGGREGATION);
  if (!type && !aggregation) return target.importNode(element, true);
  const dot = type?.lastIndexOf(".") ?? 0;
  const made = type
    ? target.createElementNS(type.slice(0, dot), type.slice(dot + 1))
    : target.createElementNS(parent?.namespaceURI ?? null, aggregation as string);
  if (type) {
    for (const [name, value = ""] of Object.entries((element as HTMLElement).dataset)) {
      if (!name.startsWith("vekUi")) made.setAttribute(name, value);
    }
    for (const name of ["id", "class"])
      if (element.hasAttribute(name)) made.setAttribute(name, element.getAttribute(name) as string);
  }
  made.append(...[...element.children].map((child) => toXml(child, target, made)));
  return made;
}

export default DeclarativeSupport;
