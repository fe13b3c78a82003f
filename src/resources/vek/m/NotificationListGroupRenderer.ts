/*
 * Writes a group as one list item with a header, a nested list and a footer. The shared
 * notification parts are spread into the object first, so render reaches them and its own methods
 * alike through "this", and a method defined here would replace a part of the same name. An
 * invisible group leaves a placeholder, and one without content an empty item.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import listRoles from "./list/listRoles";
import parts from "./list/notificationParts";
import type NotificationListGroup from "./NotificationListGroup";

const NotificationListGroupRenderer = {
  ...parts,

  render(output: RenderManager, group: NotificationListGroup): void {
    if (!group.getVisible()) {
      this.renderInvisibleItem(output, group);
      return;
    }
    // With three items, all invisible, and showEmptyGroup off, this is false: the li is written
    // with its extra class and stays empty.
    const hasContent = group.getShowEmptyGroup() || group._getVisibleItemsCount() > 0;
    // The role depends on the list around the group and is left to a falsy value if there is none.
    // The label points to the title control that renderTitle is expected to show.
    output.open("li", {
      root: group,
      class: [
        "vekMNLG vekMNLB vekMLIB",
        !hasContent && "vekMNLGNoHdrFooter",
        group.getCollapsed() && "vekMNLG-Collapsed",
      ],
      tabindex: 0,
      aria: { role: group.getList() && listRoles.ofRow(group.getList()), labelledby: group._getHeaderTitle().getId() },
    });
    if (hasContent) {
      this.renderHeader(output, group);
      this.renderBody(output, group);
      this.renderFooter(output, group);
    }
    output.close("li");
  },

  renderHeader(output: RenderManager, group: NotificationListGroup): void {
    output.open("div", { class: "vekMNLB-Header vekMNLG-Header" });
    this.renderPriorityArea(output, group);
    this.renderCloseButton(output, group);
    this.renderTitle(output, group);
    this.renderDetails(output, group);
    output.close("div");
  },

  // Written for a collapsed group too. setCollapsed merely toggles a class, so items left out here
  // would be missing when the group is opened.
  renderBody(output: RenderManager, group: NotificationListGroup): void {
    output.open("ul", { class: "vekMNLG-Body" });
    this.renderNotifications(output, group);
    output.close("ul");
  },

  renderNotifications(output: RenderManager, group: NotificationListGroup): void {
    output.renderControls(group.getItems());
  },

  renderFooter(output: RenderManager, group: NotificationListGroup): void {
    output.open("div", { class: "vekMNLG-Footer vekMNLB-Footer" });
    // The priority area appears a second time here, after the one in the header.
    this.renderPriorityArea(output, group);
    this.renderCollapseGroupButton(output, group);
    this.renderButtons(output, group);
    output.close("div");
  },

  renderCollapseGroupButton(output: RenderManager, group: NotificationListGroup): void {
    output.renderControl(group.getAggregation("_collapseButton"));
  },

  renderInvisibleItem(output: RenderManager, group: NotificationListGroup): void {
    output.write("<li").writeInvisiblePlaceholderData(group).write("></li>");
  },
};

export default NotificationListGroupRenderer;
