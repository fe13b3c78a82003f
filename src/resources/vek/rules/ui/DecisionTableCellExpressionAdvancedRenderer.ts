/*
 * Draws the cell editor as ExpressionAdvancedRenderer draws its editors, with one more style class
 * that is added before the shared renderer starts to write.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type ExpressionAdvanced from "./ExpressionAdvanced";
import ExpressionAdvancedRenderer from "./ExpressionAdvancedRenderer";

const DecisionTableCellExpressionAdvancedRenderer = {
  render(output: RenderManager, editor: ExpressionAdvanced): void {
    output.addClass("vekRULTDecisionTableCellExpressionAdvanced");
    ExpressionAdvancedRenderer.render(output, editor);
  },
};

export default DecisionTableCellExpressionAdvancedRenderer;
