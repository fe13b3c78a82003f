/*
 * Draws a status region around the indicator's label; asking for the label creates it if there is
 * none yet.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type DraftIndicator from "./DraftIndicator";

const DraftIndicatorRenderer = {
  render(output: RenderManager, indicator: DraftIndicator): void {
    output.open("div", { root: indicator, class: "vekMDraftIndicator", role: "status" });
    output.renderControl(indicator._getLabel()).close("div");
  },
};

export default DraftIndicatorRenderer;
