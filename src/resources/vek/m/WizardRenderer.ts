/*
 * Draws the progress row, then the steps, then the next button.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import getText from "./helpers/getText";
import type Wizard from "./Wizard";

const WizardRenderer = {
  render(output: RenderManager, wizard: Wizard): void {
    output.open("article", {
      root: wizard,
      class: "vekMWizard",
      style: { width: wizard.getWidth(), height: wizard.getHeight() },
      "aria-label": getText("WIZARD_LABEL"),
    });
    output.open("header", { class: "vekMWizardHeader" }).renderControl(wizard._getProgressNavigator()).close("header");
    output.open("section", { id: `${wizard.getId()}-step-container`, class: "vekMWizardStepContainer" });
    // A set keeps the first occurrence: the path A, C and the steps A, B, C give A, C, B. So a
    // step on the path is not drawn twice, and the path's order wins.
    output.renderControls([...new Set([...wizard._stepPath, ...wizard.getSteps()])]).close("section");
    output.renderControl(wizard._getNextButton()).close("article");
  },
};

export default WizardRenderer;
