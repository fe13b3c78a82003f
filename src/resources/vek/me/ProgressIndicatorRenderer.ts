/*
 * Draws a focusable root with the progressbar role, in it a box that stands for 100 percent, and
 * in the box the bar, which holds the end marker and the text. The control looks up the ids ending
 * in box, bar and end to animate these parts. Widths and the marker's class come from the
 * control's helpers, so a fresh drawing matches the state in which an animation ends.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import isRetired from "./isRetired";
import type ProgressIndicator from "./ProgressIndicator";

const ProgressIndicatorRenderer = {
  render(output: RenderManager, indicator: ProgressIndicator): void {
    if (isRetired("ProgressIndicator", "vek.m.ProgressIndicator")) return;
    const id = indicator.getId();
    const value = indicator.getPercentValue();
    const text = indicator.getDisplayValue();
    const tooltip = indicator.getTooltip_AsString();
    // For 150 this is 10000 / 150 = 66.67%; the bar takes 150% of that, which is the root's full
    // width.
    const boxWidth = indicator._getBoxWidth(value);
    output
      .open("div", {
        root: indicator,
        tabindex: 0,
        style: { width: indicator.getWidth() },
        title: tooltip ? `${text}- ${tooltip}` : text,
        class: "vekUIMeProgInd",
        aria: { role: "progressbar", valuemin: 0, valuemax: Math.max(value, 100), valuenow: value },
      })
      .open("div", {
        id: `${id}-box`,
        style: { width: indicator.getWidth() && boxWidth },
        class: "vekUIMeProgIndBorder",
      })
      .open("div", {
        id: `${id}-bar`,
        style: { width: `${value}%` },
        class: ["vekUIMeProgIndBar", `vekUIMeProgIndBar${indicator.getBarColor()}`],
      })
      .element("div", {
        id: `${id}-end`,
        class: indicator._getEndClass(value),
        style: { position: "relative", [indicator._getStartSide()]: boxWidth },
      })
      .element("span", { class: "vekUIMeProgIndFont" }, indicator.getShowValue() ? text : "")
      .close("div")
      .close("div")
      .close("div");
  },
};

export default ProgressIndicatorRenderer;
