import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import type ExpressionAdvanced from "./ExpressionAdvanced";

const ExpressionAdvancedRenderer = {
  render(output: RenderManager, editor: ExpressionAdvanced): void {
    output.open("div", { root: editor, class: "vekRULExpressionAdvanced", title: editor.getTooltip_AsString() });
    output.renderControl(editor.getAggregation("_expressionArea") as Control).close("div");
  },
};

export default ExpressionAdvancedRenderer;
