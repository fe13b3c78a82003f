/*
 * Writes the report's root div and renders the tree table with its toolbar inside.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type Table from "./Table";

export default {
  render(output: RenderManager, report: Table): void {
    output.open("div", { root: report, class: "vekUiDtTableReport" }).renderControl(report._getTable()).close("div");
  },
};
