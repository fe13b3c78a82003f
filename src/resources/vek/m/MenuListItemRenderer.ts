/*
 * Renders a menu entry as a list row, by replacing three hooks of the base renderer: one puts a
 * separator in front, one adds classes, and one writes icon, title and arrow.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import dirOf from "./helpers/dirOf";
import ListItemBaseRenderer from "./ListItemBaseRenderer";
import type MenuListItem from "./MenuListItem";

const MenuListItemRenderer = Renderer.extend(ListItemBaseRenderer, {
  openItemTag(output: RenderManager, item: MenuListItem): void {
    // The separator is a sibling in front of the row. Hidden rows pass through here too, and
    // without the second check they would leave a stray line.
    if (item.getStartsSection() && item.getVisible()) {
      // A list box may hold nothing but options.
      output.open("li", { class: "vekUiMnuDiv", role: "separator", "aria-hidden": true });
      output.write('<div class="vekUiMnuDivL"></div><hr><div class="vekUiMnuDivR"></div></li>');
    }
    ListItemBaseRenderer.openItemTag(output, item);
  },

  renderLIAttributes(output: RenderManager, item: MenuListItem): void {
    output.addClass("vekMSLI").addClass(item.getIcon() && "vekMSLIIcon");
    // Matches both Detail and DetailAndActive.
    if (item.getType().startsWith("Detail")) output.addClass("vekMSLIDetail");
    if (item._hasSubItems()) output.addClass("vekMMenuLIHasChildren");
  },

  renderLIContent(output: RenderManager, item: MenuListItem): void {
    if (item.getIcon()) output.renderControl(item._getImage());
    output.open("div", { class: "vekMSLIDiv vekMSLITitleDiv" });
    output.element("div", { class: "vekMSLITitleOnly", dir: dirOf(item.getTitleTextDirection()) }, item.getTitle());
    output.close("div");
    // An entry that leads on gets the arrow even if its type is, say, Active. For Navigation,
    // `renderType` of the base is left to draw the type's control.
    if (item._hasSubItems() && item.getType() !== "Navigation") output.renderControl(item._getIconArrowRight());
  },
});

export default MenuListItemRenderer;
