import type RenderManager from "vek/ui/core/RenderManager";
import type P13nPanel from "./P13nPanel";

export default {
  render(output: RenderManager, panel: P13nPanel): void {
    output.open("div", {
      root: panel,
      class: ["vekMP13nPanel", !panel.getVerticalScrolling() && "vekMP13nPanelFilling"],
      aria: { role: "group", label: panel.getTitle() || null },
    });
    output.renderControls(panel.getContent()).close("div");
  },
};
