/*
 * Draws a group as flow lines within flow lines. The outer level has one cell for each visible
 * row, and `renderRow` fills such a cell with the row's label and fields. Layout data found on a
 * row or control is handed to `toCell` together with a fallback.
 */
import type Element from "vek/ui/core/Element";
import type RenderManager from "vek/ui/core/RenderManager";
import findLayoutData from "../../findLayoutData";
import ResponsiveFlowLayoutData from "../../ResponsiveFlowLayoutData";
import flow from "../../ResponsiveFlowLayoutRenderer";
import type FormElement from "../FormElement";
import type GroupFlow from "./GroupFlow";

const dataOf = (element: Element) => findLayoutData(element, ResponsiveFlowLayoutData);

export default {
  render(output: RenderManager, body: GroupFlow): void {
    // Drawing is passed on as a callback, because the cells are put together before the
    // surrounding `div` is opened.
    const cells = body._oGroup
      ._getVisibleElements()
      .map((row) => flow.toCell(dataOf(row), () => renderRow(output, row), { linebreak: true, margin: false }));
    output.open("div", { root: body, class: "vekUiRFL vekUiFormResLayoutCont" });
    flow.renderLines(output, cells);
    output.close("div");
  },
};

/** Without layout data, the label gets three eighths of the line and the fields share the rest. */
function renderRow(output: RenderManager, row: FormElement): void {
  // Two fields get 2.5 each beside the label's 3. Without fields the result is Infinity, but no
  // field is there to use it.
  const fieldWeight = 5 / row.getFields().length;
  const cells = row._getControls().map((control) => {
    const isLabel = control === row.getLabelControl();
    const fallback = isLabel ? { weight: 3, minWidth: 192 } : { weight: fieldWeight };
    const cell = flow.toCell(dataOf(control), () => output.renderControl(control), fallback);
    return isLabel ? { ...cell, class: "vekUiFormElementLbl" } : cell;
  });
  output.open("div", { root: row, class: "vekUiFormResLayoutRow" });
  flow.renderLines(output, cells);
  output.close("div");
}
