/*
 * Draws the dashboard as an outer box, an inner one of calculated height, and a wrapper around
 * each card that is shown. Positions and sizes come from the layout util, so the layout's
 * onBeforeRendering must first have updated them for the current width.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import Device from "vek/ui/Device";
import type DashboardLayout from "./DashboardLayout";
import boxStyle from "./dashboard/boxStyle";
import metrics from "./dashboard/metrics";

export default {
  render(output: RenderManager, layout: DashboardLayout): void {
    const util = layout.getDashboardLayoutUtil();
    output.open("div", {
      root: layout,
      class: ["vekBrelmEasyScanLayout", !Device.system.phone && "vekOvpDashboardDragAndDrop", "vekOvpDashboard"],
      style: { "margin-inline-start": `${util.oLayoutData.marginPx}px` },
    });
    const style = { height: `${util.calculateContainerHeight()}px` };
    output.open("div", { class: "vekBrelmEasyScanLayoutInner", tabindex: 0, style });
    for (const container of layout.getVisibleLayoutItems()) {
      const card = util.cardOf(container.getId());
      // The control's own visibility has been checked already; this also leaves out cards that the
      // model hides or does not know.
      if (!card?.dashboardLayout.visible) continue;
      // Gestures hand this wrapper's id back to the util to find the card, so it has to come from
      // getCardDomId.
      output.open("div", {
        id: util.getCardDomId(card.id),
        class: [
          "easyScanLayoutItemWrapper vekOvpDashboardLayoutItem",
          metrics.isResizable(card)
            ? Device.support.touch && "vekOvpDashboardLayoutItemTouch"
            : "vekOvpDashboardLayoutItemNoDragIcon",
          card.dashboardLayout.autoSpan && "vekOvpDashboardLayoutItemAuto",
        ],
        style: boxStyle(card.dashboardLayout),
        role: "group",
        tabindex: layout.getDragAndDropEnabled() && 0,
      });
      output.renderControl(container).close("div");
    }
    output.close("div").close("div");
  },
};
