import type RenderManager from "vek/ui/core/RenderManager";
import type Button from "./Button";
import dirOf from "./helpers/dirOf";
import type SegmentedButton from "./SegmentedButton";

export default {
  render(output: RenderManager, control: SegmentedButton): void {
    if (control._bInOverflow) {
      output.open("div", { root: control }).renderControl(control.getAggregation("_select")).close("div");
      return;
    }
    const buttons = control.getButtons();
    output.openStart("ul", {
      root: control,
      class: "vekMSegB",
      style: { width: control.getWidth() },
      aria: { role: "radiogroup" },
      title: control.getTooltip_AsString(),
    });
    this._addAllIconsClass(buttons, output);
    output.openEnd();
    for (const button of buttons) {
      output.cleanupControlWithoutRendering(button);
      if (button.getVisible()) this.renderSegment(output, control, button);
      else output.write("<li").writeInvisiblePlaceholderData(button).write("></li>");
    }
    output.close("ul");
  },

  renderSegment(output: RenderManager, control: SegmentedButton, button: Button): void {
    const enabled = button.getEnabled();
    const isSelected = button.getId() === control.getSelectedButton();
    const [icon, text, tooltip] = [button.getIcon(), button.getText(), button.getTooltip_AsString()];
    const iconLabel = tooltip ? "" : control._getIconAriaLabel(button);
    output.open("li", {
      root: button,
      class: [
        "vekMSegBBtn",
        enabled ? "vekMSegBBtnFocusable" : "vekMSegBBtnDis",
        isSelected && "vekMSegBBtnSel",
        icon && text && "vekMSegBBtnMixed",
      ],
      style: { width: button.getWidth() },
      aria: {
        role: "radio",
        checked: isSelected,
        posinset: control.indexOfButton(button) + 1,
        setsize: control.getButtons().length,
        label: iconLabel && `${iconLabel} ${text}`.trim(),
      },
      title: tooltip || (!text && iconLabel) || null,
      tabindex: enabled ? 0 : -1,
      dir: dirOf(button),
    });
    if (icon) {
      const id = `${button.getId()}-img`;
      output.renderControl(button._getImage(id, icon, button.getActiveIcon(), button.getIconDensityAware()));
    }
    if (text) output.element("span", { class: "vekMSegBBtnText" }, text);
    output.close("li");
  },

  _addAllIconsClass(buttons: Button[], output: RenderManager): void {
    output.addClass(buttons.every((button) => button.getIcon()) && "vekMSegBIcons");
  },
};
