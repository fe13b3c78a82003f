/*
 * Draws an attribute as one div, the title as plain text and the text in a span with its own
 * direction, or nothing at all when both are blank.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import dirOf from "./helpers/dirOf";
import getText from "./helpers/getText";
import type ObjectAttribute from "./ObjectAttribute";

const ObjectAttributeRenderer = {
  render(output: RenderManager, attribute: ObjectAttribute): void {
    if (attribute._isEmpty()) return;
    const [title, text, isActive] = [attribute.getTitle().trim(), attribute.getText(), attribute.getActive()];
    output.open("div", {
      root: attribute,
      class: ["vekMObjectAttributeDiv", isActive && "vekMObjectAttributeActive"],
      title: attribute.getTooltip_AsString(),
      role: isActive && "link",
      tabindex: isActive && 0,
    });
    // The colon joins two parts and so needs both: "Maker" and "Mill" give "Maker: Mill" where
    // COLON is ":", while a title with a blank text stands alone.
    output.writeEscaped(title && text.trim() ? `${title}${getText("COLON")} ` : title);
    output.element("span", { id: `${attribute.getId()}-text`, dir: dirOf(attribute) }, text).close("div");
  },
};

export default ObjectAttributeRenderer;
