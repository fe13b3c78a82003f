/*
 * Draws a step as a group named by its own heading, with the content below the title in a card.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type WizardStep from "./WizardStep";

const WizardStepRenderer = {
  render(output: RenderManager, step: WizardStep): void {
    const titleId = `${step.getId()}-title`;
    output.open("div", { root: step, class: "vekMWizardStep", aria: { role: "group", labelledby: titleId } });
    output.open("div", { class: "vekMWizardStepCard" });
    // The id must match labelledby above. With tabindex -1, scripts can focus the heading but the
    // Tab key skips it.
    const heading = { id: titleId, class: "vekMWizardStepTitle", aria: { role: "heading", level: 2 }, tabindex: -1 };
    output.element("div", heading, step.getTitle()).renderControls(step.getContent()).close("div").close("div");
  },
};

export default WizardStepRenderer;
