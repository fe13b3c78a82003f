/*
 * Writes the title's root and an inner span, whose id setText relies on. A title with text and
 * level H3 becomes an h3; with level Auto it is a div with the heading role at level 2. An empty
 * one is a plain div.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type Title from "./Title";

export default {
  render(output: RenderManager, title: Title): void {
    const text = title.getText();
    const tag = text && title.getLevel() !== "Auto" ? title.getLevel().toLowerCase() : "div";
    output.open(tag, {
      root: title,
      class: ["vekMTitle vekUiSelectable", `vekMTitleStyle${title.getTitleStyle()}`],
      style: { width: title.getWidth(), "text-align": Renderer.getTextAlign(title.getTextAlign()) },
      aria: text && tag === "div" ? { role: "heading", level: 2 } : undefined,
      title: title.getTooltip_AsString(),
    });
    output.element("span", { id: `${title.getId()}-inner` }, text).close(tag);
  },
};
