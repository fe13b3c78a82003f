/*
 * Draws a slider with two handles on top of the plain slider's renderer: the bar between them, a
 * handle for each end of the range, their tooltips and the labels for the bounds. The bar and both
 * handles are sliders to assistive technology and write that state through one shared method.
 * Handles come first, then the tooltips, then the label controls whose ids the handles and the bar
 * refer to. Range, texts and widths are read from the control, and nothing is kept here between
 * drawings.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type RangeSlider from "./RangeSlider";
import SliderRenderer from "./SliderRenderer";

type Position = "start" | "end";

/**
 * Parts built from this prefix carry the plain slider's class names, while `addClass` adds the
 * class that tells a range slider apart.
 */
const NAME = SliderRenderer.CSS_CLASS;

/** Handles, bar and tooltips get their places from the control, once they are drawn. */
const RangeSliderRenderer = Renderer.extend(SliderRenderer, {
  addClass(output: RenderManager, slider: RangeSlider): void {
    SliderRenderer.addClass.call(this, output, slider);
    output.addClass("vekMRangeSlider");
  },

  renderProgressIndicator(output: RenderManager, slider: RangeSlider): void {
    output.openStart("div", {
      id: `${slider.getId()}-progress`,
      tabindex: slider.getEnabled() && 0,
      style: { width: slider._sProgressValue },
      "aria-labelledby": slider._oRangeLabel.getId(),
      "aria-valuetext": slider._getRangeAnnouncement(),
    });
    this.addProgressIndicatorClass(output, slider);
    // One `valuenow` cannot tell both ends, so the bar reports the start of the range and leaves
    // the whole range to `aria-valuetext`.
    this.writeAccessibilityState(output, slider, slider.getRange()[0]);
    output.openEnd().close("div");
  },

  renderHandles(output: RenderManager, slider: RangeSlider): void {
    const { start, end } = slider._mHandleTooltip;
    this.renderHandle(output, slider, { id: `${slider.getId()}-handle1`, position: "start" });
    this.renderHandle(output, slider, { id: `${slider.getId()}-handle2`, position: "end" });
    this.renderTooltips(output, slider);
    // The handles and the bar name these three by id in `aria-labelledby`, so they have to be
    // drawn as well.
    output.renderControls([start.label, end.label, slider._oRangeLabel]);
  },

  renderHandle(output: RenderManager, slider: RangeSlider, handle: { id: string; position?: Position }): void {
    const { id, position = "start" } = handle;
    const { label, tooltip } = slider._mHandleTooltip[position];
    output.openStart("span", {
      id,
      tabindex: slider.getEnabled() && 0,
      "data-range-val": position,
      "aria-labelledby": [...slider.getAriaLabelledBy(), label.getId()].join(" "),
      "aria-controls": slider.getInputsAsTooltips() ? tooltip?.getId() : null,
    });
    if (slider.getShowHandleTooltip()) this.writeHandleTooltip(output, slider);
    this.addHandleClass(output, slider);
    // With a range of [20, 80], the handle at "start" reports 20 and the one at "end" reports 80.
    this.writeAccessibilityState(output, slider, slider.getRange()[position === "start" ? 0 : 1]);
    output.openEnd().close("span");
  },

  // Call it between `openStart` and `openEnd`, while the tag can still take attributes. An enabled
  // slider passes `undefined` for `disabled`, not false.
  writeAccessibilityState(output: RenderManager, slider: RangeSlider, valuenow?: number): void {
    output.writeAccessibilityState({
      role: "slider",
      orientation: "horizontal",
      disabled: !slider.getEnabled() || undefined,
      valuemin: slider.toFixed(slider.getMin()),
      valuemax: slider.toFixed(slider.getMax()),
      valuenow,
    });
  },

  // Both tooltips share the width of the longest text: 48 gives `48px` for the container's
  // `--width` and for each plain tooltip.
  renderTooltips(output: RenderManager, slider: RangeSlider): void {
    output.open("div", {
      id: `${slider.getId()}-TooltipsContainer`,
      class: `${NAME}TooltipContainer`,
      style: { left: "0%", right: "0%", "min-width": "0%", "--width": `${slider._iLongestRangeTextWidth}px` },
    });
    this.renderTooltip(output, slider, slider.getInputsAsTooltips(), "Left");
    this.renderTooltip(output, slider, slider.getInputsAsTooltips(), "Right");
    output.close("div");
  },

  renderTooltip(output: RenderManager, slider: RangeSlider, asInput?: boolean, side?: "Left" | "Right"): void {
    const id = `${slider.getId()}-${side}Tooltip`;
    const style = { width: `${slider._iLongestRangeTextWidth}px` };
    // An input tooltip is a control that brings its own id. A plain one is an empty span whose id
    // ends in `-LeftTooltip` or `-RightTooltip`.
    if (asInput) output.renderControl(slider._mHandleTooltip[side === "Left" ? "start" : "end"].tooltip);
    else output.element("span", { id, class: `${NAME}HandleTooltip`, style });
  },

  renderLabels(output: RenderManager, slider: RangeSlider): void {
    output.open("div", { class: `${NAME}Labels`, "aria-disabled": !slider.getEnabled() || null });
    this.renderStartLabel(output, slider);
    this.renderEndLabel(output, slider);
    output.close("div");
  },

  renderStartLabel(output: RenderManager, slider: RangeSlider): void {
    output.element("div", { class: `${NAME}Label` }, String(slider.getMin()));
  },

  renderEndLabel(output: RenderManager, slider: RangeSlider): void {
    output.element("div", { class: `${NAME}Label` }, String(slider.getMax()));
  },
});

export default RangeSliderRenderer;
