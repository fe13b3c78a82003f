import type RenderManager from "vek/ui/core/RenderManager";
import getText from "./helpers/getText";
import type Slider from "./Slider";

const SliderRenderer = {
  CSS_CLASS: "vekMSlider",

  render(output: RenderManager, slider: Slider): void {
    const isDisabled = !slider.getEnabled();
    output.openStart("div");
    this.addClass(output, slider);
    output.attributes({
      root: slider,
      class: isDisabled && `${this.CSS_CLASS}Disabled`,
      style: { width: slider.getWidth() },
      title: (slider.getShowHandleTooltip() && slider.getTooltip_AsString()) || null,
    });
    output.openEnd().openStart("div", { id: `${slider.getId()}-inner` });
    this.addInnerClass(output, slider);
    output.addClass(isDisabled && `${this.CSS_CLASS}InnerDisabled`).openEnd();
    if (slider.getProgress()) this.renderProgressIndicator(output, slider);
    this.renderHandles(output, slider);
    output.close("div");
    this.renderLabels(output, slider);
    if (slider.getName()) this.renderInput(output, slider);
    output.close("div");
  },

  addClass(output: RenderManager, _slider: Slider): void {
    output.addClass(this.CSS_CLASS);
  },

  addInnerClass(output: RenderManager, _slider: Slider): void {
    output.addClass(`${this.CSS_CLASS}Inner`);
  },

  renderProgressIndicator(output: RenderManager, slider: Slider): void {
    const id = `${slider.getId()}-progress`;
    output.openStart("div", { id, style: { width: slider._sProgressValue }, "aria-hidden": true });
    this.addProgressIndicatorClass(output, slider);
    output.openEnd().close("div");
  },

  addProgressIndicatorClass(output: RenderManager, _slider: Slider): void {
    output.addClass(`${this.CSS_CLASS}Progress`);
  },

  renderHandles(output: RenderManager, slider: Slider): void {
    this.renderHandle(output, slider, { id: `${slider.getId()}-handle` });
    if (slider.getShowAdvancedTooltip()) this.renderTooltips(output, slider);
  },

  renderHandle(output: RenderManager, slider: Slider, { id }: { id: string }): void {
    const style = { [slider._bRTL ? "right" : "left"]: slider._sProgressValue };
    output.openStart("span", { id, style, tabindex: slider.getEnabled() && 0 });
    if (slider.getShowHandleTooltip() && !slider.getShowAdvancedTooltip()) this.writeHandleTooltip(output, slider);
    this.addHandleClass(output, slider);
    this.writeAccessibilityState(output, slider);
    output.openEnd().close("span");
  },

  writeHandleTooltip(output: RenderManager, slider: Slider): void {
    output.writeAttribute("title", slider.toFixed(slider.getValue()));
  },

  addHandleClass(output: RenderManager, _slider: Slider): void {
    output.addClass(`${this.CSS_CLASS}Handle`);
  },

  writeAccessibilityState(output: RenderManager, slider: Slider): void {
    output.writeAccessibilityState(slider, {
      role: "slider",
      // Labels, where there are any, go before this.
      label: slider.getTooltip_AsString() || getText("SLIDER_HANDLE"),
      orientation: "horizontal",
      valuemin: slider.toFixed(slider.getMin()),
      valuemax: slider.toFixed(slider.getMax()),
      valuenow: slider.toFixed(slider.getValue()),
    });
  },

  renderTooltips(output: RenderManager, slider: Slider): void {
    output.open("div", {
      id: `${slider.getId()}-TooltipsContainer`,
      class: `${this.CSS_CLASS}TooltipContainer`,
      style: { left: "0%", right: "0%", "min-width": "0%" },
    });
    this.renderTooltip(output, slider);
    output.close("div");
  },

  renderTooltip(output: RenderManager, slider: Slider): void {
    if (slider.getInputsAsTooltips() && slider._oInputTooltip) {
      output.renderControl(slider._oInputTooltip.tooltip);
      return;
    }
    output.element("span", {
      id: `${slider.getId()}-Tooltip`,
      class: `${this.CSS_CLASS}HandleTooltip`,
      style: { width: `${slider._iLongestRangeTextWidth}px` },
    });
  },

  renderLabels(_output: RenderManager, _slider: Slider): void {},

  renderInput(output: RenderManager, slider: Slider): void {
    output.element("input", {
      type: "text",
      id: `${slider.getId()}-input`,
      class: `${this.CSS_CLASS}Input`,
      disabled: !slider.getEnabled() && "disabled",
      name: slider.getName(),
      value: slider.toFixed(slider.getValue()),
    });
  },
};

export default SliderRenderer;
