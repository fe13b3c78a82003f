/*
 * Draws the cell's div around whatever _displayedControl holds; the cell has chosen that control
 * in onBeforeRendering, so nothing is decided here.
 */
import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import type DecisionTableCell from "./DecisionTableCell";

const DecisionTableCellRenderer = {
  render(output: RenderManager, cell: DecisionTableCell): void {
    output.open("div", { root: cell, class: "vekRULDecisionTableSCell" });
    output.renderControl(cell.getAggregation("_displayedControl") as Control);
    output.close("div");
  },
};

export default DecisionTableCellRenderer;
