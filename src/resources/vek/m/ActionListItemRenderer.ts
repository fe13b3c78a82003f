/*
 * Renders an action item as its text alone, with a style class of its own, on top of the base
 * renderer.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type ActionListItem from "./ActionListItem";
import ListItemBaseRenderer from "./ListItemBaseRenderer";

const ActionListItemRenderer = Renderer.extend(ListItemBaseRenderer, {
  renderLIAttributes(output: RenderManager): void {
    output.addClass("vekMALI");
  },

  renderLIContent(output: RenderManager, item: ActionListItem): void {
    // An empty text produces no element at all.
    if (item.getText()) output.element("div", { class: "vekMALIText" }, item.getText());
  },

  getAriaDescribedBy(item: ActionListItem): string {
    // The announcement for active items is read before the inherited description.
    return `${this.getAriaAnnouncement("active")} ${ListItemBaseRenderer.getAriaDescribedBy(item)}`;
  },
});

export default ActionListItemRenderer;
