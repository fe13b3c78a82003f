/*
 * Fills in two steps of the inherited list item renderer: one adds a CSS class to the row, the
 * other writes the controls of `content` into it.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type CustomListItem from "./CustomListItem";
import ListItemBaseRenderer from "./ListItemBaseRenderer";

const CustomListItemRenderer = Renderer.extend(ListItemBaseRenderer, {
  renderLIAttributes(output: RenderManager): void {
    output.addClass("vekMCLI");
  },

  renderLIContent(output: RenderManager, item: CustomListItem): void {
    output.renderControls(item.getContent());
  },
});

export default CustomListItemRenderer;
