import type RenderManager from "vek/ui/core/RenderManager";
import type NotificationListBase from "../NotificationListBase";

/** The hooks that the renderers of a notification and of a group share. */
export default {
  renderPriorityArea(output: RenderManager, owner: NotificationListBase): void {
    output.element("div", { class: `vekMNLB-Priority vekMNLB-${owner.getPriority()}` });
  },

  renderCloseButton(output: RenderManager, owner: NotificationListBase): void {
    if (owner.getShowCloseButton()) output.renderControl(owner.getAggregation("_closeButton"));
  },

  renderTitle(output: RenderManager, owner: NotificationListBase): void {
    output.renderControl(owner._getHeaderTitle());
  },

  renderDetails(output: RenderManager, owner: NotificationListBase): void {
    output.open("div", { class: "vekMNLG-Details" });
    this.renderAuthorPicture(output, owner);
    output.open("div", { class: "vekMNLG-Description" });
    this.renderAuthorName(output, owner);
    if (owner.getAuthorName() && owner.getDatetime()) output.write('<span class="vekMNLB-Bullet">&#x00B7</span>');
    this.renderDatetime(output, owner);
    output.close("div").close("div");
  },

  renderAuthorPicture(output: RenderManager, owner: NotificationListBase): void {
    if (!owner.getAuthorPicture()) return;
    output.open("div", { class: "vekMNLB-AuthorPicture" }).renderControl(owner._getAuthorImage()).close("div");
  },

  renderAuthorName(output: RenderManager, owner: NotificationListBase): void {
    output.renderControl(owner._getAuthorName());
  },

  renderDatetime(output: RenderManager, owner: NotificationListBase): void {
    output.renderControl(owner._getDateTimeText());
  },

  renderButtons(output: RenderManager, owner: NotificationListBase): void {
    if (owner.getShowButtons() && owner.getButtons().length > 0) {
      output.renderControl(owner.getAggregation("_overflowToolbar"));
    }
  },
};
