import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import type DecisionTableSettings from "./DecisionTableSettings";

const DecisionTableSettingsRenderer = {
  render(output: RenderManager, settings: DecisionTableSettings): void {
    output.open("div", { root: settings, class: "vekRULTDecisionTableSettings" });
    output.renderControl(settings.getAggregation("mainLayout") as Control);
    output.close("div");
  },
};

export default DecisionTableSettingsRenderer;
