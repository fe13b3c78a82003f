/*
 * Draws the table's root div and in it seven aggregations, in the order of the list, from _toolbar
 * down to _table.
 */
import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import type DecisionTable from "./DecisionTable";

const DecisionTableRenderer = {
  render(output: RenderManager, table: DecisionTable): void {
    output.open("div", { root: table, class: "vekRULDecisionTable" });
    for (const name of ["_toolbar", "_errorsText", "_lostTexts", "_doubts", "_notice", "_surplus", "_table"])
      output.renderControl(table.getAggregation(name) as Control);
    output.close("div");
  },
};

export default DecisionTableRenderer;
