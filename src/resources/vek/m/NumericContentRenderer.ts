/*
 * Draws a key figure as nested boxes with the value on one side and the indicator with the scale
 * on the other. The control splits its value once, in render, and both parts get the result, so
 * they cannot disagree about where the number ends.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type NumericContent from "./NumericContent";

const marginOf = (control: NumericContent) => !control.getWithMargin() && "WithoutMargin";

const NumericContentRenderer = {
  render(output: RenderManager, control: NumericContent): void {
    const { value, scale } = control._getFigure();
    const isPressable = control.hasListeners("press");
    // Press listeners turn the figure from an image into a button that the Tab key reaches. The
    // opacity of 0.25 is the start of the fade that the control runs and clears after rendering.
    output.open("div", {
      root: control,
      role: isPressable ? "button" : "img",
      "aria-label": control.getTooltip_AsString() || control.getAltText(),
      "aria-disabled": ["Failed", "Loading"].includes(control.getState()) || null,
      class: ["vekMNC", marginOf(control), isPressable && "vekMPointer"],
      style: { opacity: control.getAnimateTextChange() && "0.25", width: control.getWidth() },
      tabindex: isPressable && 0,
    });
    // What stands beside the value is half as large.
    const letters = value.length + scale.length / 2;
    // The value "12.5" with the scale "Mio" gives 4 + 1.5 = 5.5. If both are empty, the 0 becomes
    // null.
    output.open("div", { class: ["vekMNCInner", marginOf(control)], style: { "--letters": letters || null } });
    // Without a margin the value comes before the scale, with one it comes after.
    if (!control.getWithMargin()) this.renderValue(output, control, value);
    // An empty value shows neither scale nor arrow, even if nullifyValue puts a 0 in its place.
    if (value && (scale || control.getIndicator() !== "None")) this.renderScale(output, control, scale);
    if (control.getWithMargin()) this.renderValue(output, control, value);
    output.close("div").close("div");
  },

  renderScale(output: RenderManager, control: NumericContent, scale: string): void {
    const id = control.getId();
    const look = [control.getState(), control.getValueColor()];
    output.open("div", { class: ["vekMNCIndScale", marginOf(control), control.getState()] });
    output.element("div", { id: `${id}-indicator`, class: ["vekMNCIndicator", control.getIndicator(), look] });
    // Cut off, some languages' words for a million and a billion are the same.
    const shown = control.getFormatterValue() ? scale : scale.slice(0, 3);
    // The block may be there for the indicator alone, so the scale is tested again. "Mrd." is
    // shown as "Mrd" unless it came out of a formatted value.
    if (scale) output.element("div", { id: `${id}-scale`, class: ["vekMNCScale", look] }, shown);
    output.close("div");
  },

  renderValue(output: RenderManager, control: NumericContent, value: string): void {
    const id = control.getId();
    const length = control.getTruncateValueTo() || value.length;
    // A separator is not left at the end: "12.5" limited to 3 would end in a point and becomes
    // "12", while a limit of 4 shows all of it. A limit beyond the end finds no character there
    // and cuts nothing.
    const shown = value.slice(0, /[.,]/.test(value.charAt(length - 1)) ? length - 1 : length);
    const classes = ["vekMNCValue", marginOf(control), control.getValueColor(), control.getState()];
    output.open("div", { id: `${id}-value`, class: classes });
    output.open("div", { id: `${id}-value-scr`, class: ["vekMNCValueScr", marginOf(control)] });
    output.renderControl(control._oIcon).writeEscaped(!value && control.getNullifyValue() ? "0" : shown);
    output.close("div").close("div");
  },
};

export default NumericContentRenderer;
