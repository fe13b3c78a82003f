/*
 * Draws a check box as a root that carries the ARIA role and state, a box with the mark, a native
 * input inside that box, and the label after it. The suffixes "CbBg" and "CB" are the ones by
 * which `setSelected` and `_showShare` find their nodes, and `vekMCbMarkChecked` is the class they
 * switch. A change to any of these has to be made on both sides.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import ValueStateSupport from "vek/ui/core/ValueStateSupport";
import Device from "vek/ui/Device";
import type CheckBox from "./CheckBox";

const CheckBoxRenderer = {
  render(output: RenderManager, box: CheckBox): void {
    const id = box.getId();
    const [isEnabled, isEditable, isSelected] = [box.getEnabled(), box.getEditable(), box.getSelected()];
    const state = box.getValueState();
    const tooltip = ValueStateSupport.enrichTooltip(box, box.getTooltip_AsString());

    // A disabled box gets no tab index. Its state is told by `aria-checked`, hence the null for
    // `selected`. Of the value states, "Error" alone makes it invalid; "Warning" only adds a
    // class.
    output.open("div", {
      root: box,
      class: [
        "vekMCb",
        !isEditable && "vekMCbRo",
        !isEnabled && "vekMCbBgDis",
        state === "Error" && "vekMCbErr",
        state === "Warning" && "vekMCbWarn",
        box.getText() && "vekMCbHasLabel",
      ],
      style: { width: box.getWidth() },
      title: tooltip || null,
      tabindex: isEnabled && box.getTabIndex(),
      aria: {
        role: "checkbox",
        selected: null,
        checked: box._bIsMixed ? "mixed" : isSelected,
        invalid: state === "Error" || undefined,
        labelledby: box.getText() ? { value: `${id}-label`, append: "toOthers" } : undefined,
        describedby: tooltip ? `${id}-Descr` : undefined,
      },
    });
    output.open("div", {
      id: `${id}-CbBg`,
      class: [
        "vekMCbBg",
        isEnabled && isEditable && Device.system.desktop && "vekMCbHoverable",
        !box.getActiveHandling() && "vekMCbActiveStateOff",
        "vekMCbMark",
        (isSelected || box._bIsMixed) && "vekMCbMarkChecked",
      ],
    });
    // The input knows no mixed state here: a mixed box has the mark, but its input is unchecked.
    output.element("input", {
      type: "checkbox",
      id: `${id}-CB`,
      checked: isSelected && "checked",
      name: box.getName() || null,
      disabled: !isEnabled && "disabled",
      readonly: !isEditable && "readonly",
    });
    output.close("div").renderControl(box.getAggregation("_label"));
    if (tooltip && output.getConfiguration().getAccessibility()) {
      output.element("span", { id: `${id}-Descr`, class: "vekUiHidden" }, tooltip);
    }
    output.close("div");
  },
};

export default CheckBoxRenderer;
