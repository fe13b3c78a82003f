import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import type RuleBuilder from "./RuleBuilder";

const RuleBuilderRenderer = {
  render(output: RenderManager, builder: RuleBuilder): void {
    output.open("div", { root: builder, class: "vekRULRuleBuilder" });
    for (const name of ["_ruleTypeSelector", "_rule"]) output.renderControl(builder.getAggregation(name) as Control);
    output.close("div");
  },
};

export default RuleBuilderRenderer;
