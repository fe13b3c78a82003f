/*
 * Draws the rating as three rows of the same number of stars inside one element with the slider
 * role. How much of them is filled comes from `--vekMRIShare`, which the control later changes on
 * the root without drawing again. The value is expected to be in range already.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import getText from "./helpers/getText";
import type RatingIndicator from "./RatingIndicator";

const RatingIndicatorRenderer = {
  render(output: RenderManager, rating: RatingIndicator): void {
    const [id, value, count] = [rating.getId(), rating.getValue(), rating.getMaxValue()];
    // `count` is read once for all three rows, so they have equal length and their stars can line
    // up.
    const writeStars = (rowClass: string, starClass: string) => {
      output.open("div", { class: rowClass });
      for (let index = 0; index < count; index++) output.element("span", { class: starClass }, "");
      output.close("div");
    };
    output.open("div", {
      root: rating,
      class: ["vekMRI", !rating.getEnabled() && "vekMRIDisabled"],
      style: { "--vekMRIShare": rating._getShare(value) },
      title: rating.getTooltip_AsString() || null,
      tabindex: rating.getEnabled() && 0,
      aria: {
        role: "slider",
        valuemin: 0,
        valuemax: count,
        valuenow: value,
        valuetext: rating._describe(value),
        labelledby: { value: `${id}-label`, append: true },
      },
    });
    output.element("span", { id: `${id}-label`, class: "vekMRIAriaLabel" }, getText("ACC_CTR_TYPE_RATING"));
    output.open("div", { class: "vekMRIUnselWrapper" });
    writeStars("vekMRIUnsel", "vekMRIIconUnsel");
    output.close("div");
    writeStars("vekMRISel", "vekMRIIconSel");
    writeStars("vekMRIHov", "vekMRIIconHov");
    // The second `close` ends the root element.
    output.element("div", { class: "vekMRISelector" }, "").close("div");
  },
};

export default RatingIndicatorRenderer;
