/*
 * Draws the bar as two boxes side by side, the fill and the rest, with the same text in each. The
 * class for the percentage and the ARIA values come from the indicator, which later changes them
 * in place.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import dirOf from "./helpers/dirOf";
import getText from "./helpers/getText";
import type ProgressIndicator from "./ProgressIndicator";

/**
 * "Error", for example, gives the class vekMPIBarNegative; a state that is not listed is drawn as
 * neutral.
 */
const FILLS: Record<string, string> = { Warning: "Critical", Error: "Negative", Success: "Positive" };

const ProgressIndicatorRenderer = {
  render(output: RenderManager, indicator: ProgressIndicator): void {
    const id = indicator.getId();
    const percent = indicator.getPercentValue();
    const title = indicator.getTooltip_AsString();
    output.open("div", {
      root: indicator,
      class: ["vekMPI", indicator._getCSSClassByPercentValue(percent), !indicator.getEnabled() && "vekMPIBarDisabled"],
      style: { width: indicator.getWidth(), height: indicator.getHeight() },
      tabindex: indicator.getEnabled() && -1,
      aria: {
        role: "progressbar",
        label: title ? null : getText("ACC_CTR_TYPE_PROGRESS"),
        valuemin: 0,
        valuenow: Math.round(percent),
        valuemax: 100,
        valuetext: indicator._getAriaValueText(),
      },
      title,
    });
    const fill = `vekMPIBar vekMPIBar${FILLS[indicator.getState()] ?? "Neutral"}`;
    // The id ending in "-bar" is how _moveFill() finds the fill and its width.
    this.renderText(
      output.open("div", { id: `${id}-bar`, class: fill, style: { width: `${percent}%` } }),
      indicator,
      "Left",
    );
    output.close("div").open("div", { id: `${id}-remainingBar`, class: "vekMPIBarRemaining" });
    this.renderText(output, indicator, "Right");
    output.close("div").close("div");
  },

  // The class vekMPIText is what setDisplayValue() searches for, so both copies need it.
  renderText(output: RenderManager, indicator: ProgressIndicator, side: string): void {
    const attributes = {
      id: `${indicator.getId()}-text${side}`,
      class: `vekMPIText vekMPIText${side}`,
      dir: dirOf(indicator),
    };
    output.element("span", attributes, indicator._getShownText());
  },
};

export default ProgressIndicatorRenderer;
