/*
 * Fills in the parts of a list item that are special to notifications. Tab index and role depend
 * on whether the item sits directly in a list, while the content comes mostly from the parts
 * shared with groups.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import ListItemBaseRenderer from "./ListItemBaseRenderer";
import parts from "./list/notificationParts";
import type NotificationListItem from "./NotificationListItem";

const NotificationListItemRenderer = Renderer.extend(ListItemBaseRenderer, {
  renderLIAttributes(output: RenderManager): void {
    output.addClass("vekMNLB vekMNLI");
  },

  /** In a group there is no list that would lead the focus here. */
  renderTabIndex(output: RenderManager, item: NotificationListItem): void {
    // With -1 the item can take the focus from script but is no stop for the Tab key.
    output.writeAttribute("tabindex", item.getList() ? -1 : 0);
  },

  // In a group the item stands in a plain ul, for which "listitem" is the matching role.
  getAriaRole: (item: NotificationListItem): string =>
    item.getList() ? ListItemBaseRenderer.getAriaRole(item) : "listitem",

  renderLIContent(output: RenderManager, item: NotificationListItem): void {
    parts.renderPriorityArea(output, item);
    output.open("div", { class: "vekMNLB-Header" });
    parts.renderCloseButton(output, item);
    parts.renderTitle(output, item);
    // An empty description writes no element at all.
    if (item.getDescription()) output.element("div", { class: "vekMNLI-Text" }, item.getDescription());
    parts.renderDetails(output, item);
    output.close("div").open("div", { class: "vekMNLB-Footer" });
    parts.renderButtons(output, item);
    output.close("div");
  },
});

export default NotificationListItemRenderer;
