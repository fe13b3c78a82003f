import type RenderManager from "vek/ui/core/RenderManager";
import type Button from "./Button";
import type StepInput from "./StepInput";

const StepInputRenderer = {
  render(output: RenderManager, field: StepInput): void {
    const [isEnabled, isEditable] = [field.getEnabled(), field.getEditable()];
    output.open("div", {
      root: field,
      tabindex: isEnabled && isEditable && -1,
      // Themes know these two classes by each other's meaning.
      class: [
        "vekMStepInput vekMStepInput-CTX",
        !isEnabled && "vekMStepInputReadOnly",
        !isEditable && "vekMStepInputDisabled",
      ],
      style: { width: field.getWidth() },
      title: field.getTooltip_AsString() || null,
      aria: { role: "group", readonly: null, required: null },
    });
    if (isEditable) this.wrapButtons(output, field._getDecrementButton(), ["vekMStepInputBtnDecrease"]);
    output.renderControl(field._getInput());
    if (isEditable) this.wrapButtons(output, field._getIncrementButton(), ["vekMStepInputBtnIncrease"]);
    output.close("div");
  },

  wrapButtons(output: RenderManager, button: Button, classes: string[]): void {
    output.open("div", { tabindex: -1, class: ["vekMStepInputBtnWrapper", classes] });
    output.renderControl(button).close("div");
  },
};

export default StepInputRenderer;
