/*
 * Draws a radio button as a root div around a native input and, if there is text, a label. The
 * root carries the role and the checked state for screen readers, while the input carries the
 * group name. `setSelected` of the button later changes these nodes without a new drawing, so the
 * ids and the `vekMRbSel` class must match what it looks for.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import ValueStateSupport from "vek/ui/core/ValueStateSupport";
import dirOf from "./helpers/dirOf";
import type RadioButton from "./RadioButton";

const RadioButtonRenderer = {
  render(output: RenderManager, button: RadioButton): void {
    const id = button.getId();
    const [isEnabled, isSelected, label] = [button.getEnabled(), button.getSelected(), button.getText()];
    const state = button.getValueState();

    output.open("div", {
      root: button,
      class: [
        "vekMRb",
        isSelected && "vekMRbSel",
        !isEnabled && "vekMRbDis",
        !button.getEditable() && "vekMRbRo",
        state === "Error" && "vekMRbErr",
        state === "Warning" && "vekMRbWarn",
        label && "vekMRbHasLabel",
        !button.getActiveHandling() && "vekMRbActiveStateOff",
      ],
      style: { width: button.getWidth() },
      title: ValueStateSupport.enrichTooltip(button, button.getTooltip_AsString()) || null,
      tabindex: isEnabled && button.getTabIndex(),
      // Only a whole group can be read-only to a screen reader.
      aria: {
        role: "radio",
        selected: null,
        readonly: null,
        required: null,
        checked: isSelected,
        labelledby: label ? { value: `${id}-label`, append: "toOthers" } : undefined,
      },
    });
    output.open("div", { id: `${id}-Button`, class: "vekMRbB" });
    // The button's `_step` finds its neighbours by this name and passes over disabled inputs.
    output.element("input", {
      type: "radio",
      id: `${id}-RB`,
      name: button.getGroupName(),
      checked: isSelected && "checked",
      disabled: !isEnabled && "disabled",
    });
    output.close("div");
    // The id is the one that `labelledby` on the root refers to.
    if (label) output.element("span", { id: `${id}-label`, class: "vekMRbBLabel", dir: dirOf(button) }, label);
    output.close("div");
  },
};

export default RadioButtonRenderer;
