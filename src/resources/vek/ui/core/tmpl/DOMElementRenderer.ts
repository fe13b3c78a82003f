/*
 * Writes a DOMElement as one HTML tag with its attributes, followed by its text, its child
 * controls and the closing tag. Attributes and styles have to be written between `openStart` and
 * `openEnd`.
 */
import encoder from "vek.util.encoder";
import type RenderManager from "../RenderManager";
import MarkupWriter from "../rendering/MarkupWriter";
import type DOMElement from "./DOMElement";

const DOMElementRenderer = {
  render(output: RenderManager, element: DOMElement): void {
    const tag = toName(element.getTag());
    output.openStart(tag, { root: element });
    for (const attribute of element.getAttributes()) {
      const [name, value] = [attribute.getName(), attribute.getValue()];
      if (name.toLowerCase() === "class") output.attributes({ class: value.split(/\s+/) });
      else if (name.toLowerCase() === "style") addStyles(output, value);
      else output.writeAttributeEscaped(toName(name), value);
    }
    output.openEnd();
    // Void tags such as `br` can have no content and no closing tag, so text and children are left
    // out for them.
    if (!MarkupWriter.isVoidTag(tag))
      output.writeEscaped(element.getText()).renderControls(element.getElements()).close(tag);
  },
};

/** Escaping alone would let a blank or "=" in a name start another attribute. */
const toName = (text: string) => encoder.encodeHTML(text.replace(/[\s=/]/g, ""));

function addStyles(output: RenderManager, styles: string): void {
  for (const style of styles.split(";")) {
    // Splits at the first colon only, as a value may contain more: "background: url(a:b)" gives
    // "background" and "url(a:b)".
    const [name, value] = style.split(/:(.*)/s).map((half) => encoder.encodeHTML(half.trim()));
    output.addStyle(name, value);
  }
}

export default DOMElementRenderer;
