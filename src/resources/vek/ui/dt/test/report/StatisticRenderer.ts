/*
 * Writes the report's root div and renders the form that init made inside it.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type Statistic from "./Statistic";

export default {
  render(output: RenderManager, report: Statistic): void {
    output.open("div", { root: report, class: "vekUiDtStatisticReport" }).renderControl(report._getForm()).close("div");
  },
};
