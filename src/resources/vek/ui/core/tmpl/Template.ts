import DOMAttribute from "./DOMAttribute";
import DOMElement from "./DOMElement";

/** HTML in the page whose texts and attributes may hold bindings. */
const Template = {
  /**
   * Shows each `<template data-vek-ui-template>` under the root as controls, in a `div` that takes its place and its id.
   * They are bound to the Core's models.
   */
  compile(root: ParentNode = document): DOMElement[] {
    return [...root.querySelectorAll<HTMLTemplateElement>("template[data-vek-ui-template]")].flatMap((template) => {
      const host = document.createElement("div");
      if (template.id) host.id = template.id;
      template.replaceWith(host);
      return [...template.content.children].map((element) => toControl(element).placeAt(host));
    });
  },
};

function toControl(element: Element): DOMElement {
  const nodes = [...element.childNodes];
  const text = nodes[0] instanceof Text ? (nodes.shift() as Text).data : "";
  return new DOMElement(element.id, {
    tag: element.localName,
    text,
    attributes: [...element.attributes].flatMap(({ name, value }) =>
      name === "id" ? [] : new DOMAttribute({ name, value }),
    ),
    // A text behind a child has no place but an element of its own.
    elements: nodes.flatMap((node) => {
      if (node instanceof Element) return toControl(node);
      return node instanceof Text && node.data.trim() ? new DOMElement({ text: node.data }) : [];
    }),
  });
}

declare global {
  interface VekUi {
    template: typeof Template.compile;
  }
}

vek.ui.template = Template.compile;

export default Template;
