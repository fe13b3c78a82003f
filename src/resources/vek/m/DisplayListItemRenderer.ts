/*
 * Fills the row that ListItemBaseRenderer draws with a label and a value, tied together by the
 * value's id.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type DisplayListItem from "./DisplayListItem";
import dirOf from "./helpers/dirOf";
import ListItemBaseRenderer from "./ListItemBaseRenderer";

const DisplayListItemRenderer = Renderer.extend(ListItemBaseRenderer, {
  renderLIAttributes(output: RenderManager): void {
    output.addClass("vekMDLI");
  },

  renderLIContent(output: RenderManager, item: DisplayListItem): void {
    const id = `${item.getId()}-value`;
    if (item.getLabel()) output.element("label", { for: id, class: "vekMDLILabel" }, item.getLabel());
    // An empty value draws no element at all, while the string "0" still counts as a value.
    if (item.getValue()) {
      output.element("div", { id, class: "vekMDLIValue", dir: dirOf(item.getValueTextDirection()) }, item.getValue());
    }
  },
});

export default DisplayListItemRenderer;
