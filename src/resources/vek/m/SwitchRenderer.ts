import type RenderManager from "vek/ui/core/RenderManager";
import Device from "vek/ui/Device";
import getText from "./helpers/getText";
import type Switch from "./Switch";

const SwitchRenderer = {
  CSS_CLASS: "vekMSwt",

  render(output: RenderManager, control: Switch): void {
    const { CSS_CLASS } = this;
    const id = control.getId();
    const isEnabled = control.getEnabled();
    const stateText = control.getState() ? control._sOn : control._sOff;

    output.openStart("div", {
      root: control,
      class: [`${CSS_CLASS}Cont`, !isEnabled && `${CSS_CLASS}ContDisabled`],
      tabindex: isEnabled && 0,
      title: control.getTooltip_AsString() || null,
    });
    this.writeAccessibilityState(output, control);
    output.openEnd().open("div", {
      id: `${id}-switch`,
      "aria-hidden": true,
      class: [
        CSS_CLASS,
        CSS_CLASS + (control.getState() ? "On" : "Off"),
        CSS_CLASS + control.getType(),
        isEnabled && Device.system.desktop && `${CSS_CLASS}Hoverable`,
        !isEnabled && `${CSS_CLASS}Disabled`,
      ],
    });
    output.open("div", { id: `${id}-inner`, class: `${CSS_CLASS}Inner` });
    this.renderText(output, control);
    this.renderHandle(output, control, stateText);
    output.close("div").close("div");
    if (control.getName()) this.renderCheckbox(output, control, stateText);
    if (output.getConfiguration().getAccessibility()) {
      const label = { id: control.getInvisibleElementId(), text: getText(control.getInvisibleElementText()) };
      this.renderInvisibleElement(output, control, label);
    }
    output.close("div");
  },

  renderText(output: RenderManager, control: Switch): void {
    const { CSS_CLASS } = this;
    for (const [side, label] of Object.entries({ On: control._sOn, Off: control._sOff })) {
      const id = `${control.getId()}-text${side.toLowerCase()}`;
      const shown = control.getType() === "Default" ? label : "";
      output.open("div", { id, class: [`${CSS_CLASS}Text`, `${CSS_CLASS}Text${side}`] });
      output.element("span", { class: [`${CSS_CLASS}Label`, `${CSS_CLASS}Label${side}`] }, shown).close("div");
    }
  },

  renderHandle(output: RenderManager, control: Switch, stateText: string): void {
    const id = `${control.getId()}-handle`;
    output.element("div", { id, class: `${this.CSS_CLASS}Handle`, "data-vek-ui-swt": stateText });
  },

  renderCheckbox(output: RenderManager, control: Switch, stateText: string): void {
    output.element("input", {
      type: "checkbox",
      id: `${control.getId()}-input`,
      name: control.getName(),
      value: stateText,
      checked: control.getState() && "checked",
      disabled: !control.getEnabled() && "disabled",
    });
  },

  writeAccessibilityState(output: RenderManager, control: Switch): void {
    output.writeAccessibilityState(control, {
      role: "checkbox",
      checked: control.getState(),
      labelledby: { value: control.getInvisibleElementId(), append: true },
    });
  },

  renderInvisibleElement(output: RenderManager, _control: Switch, label: { id: string; text: string }): void {
    output.element("span", { id: label.id, "aria-hidden": true, class: "vekUiInvisibleText" }, label.text);
  },
};

export default SwitchRenderer;
