/*
 * Draws the two parts of the layout in the order that `fixFirst` asks for, both measured along the
 * same direction, height or width.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type FixFlex from "./FixFlex";

export default {
  render(output: RenderManager, layout: FixFlex): void {
    const extent = layout.getVertical() ? "height" : "width";
    output.open("div", { root: layout, class: ["vekUiFixFlex", !layout.getVertical() && "vekUiFixFlexRow"] });
    for (const part of layout.getFixFirst() ? [fixed, flexible] : [flexible, fixed]) part(output, layout, extent);
    output.close("div");
  },
};

function fixed(output: RenderManager, layout: FixFlex, extent: string): void {
  const style = { [extent]: layout.getFixContentSize() };
  output.open("div", { id: `${layout.getId()}-Fixed`, class: "vekUiFixFlexFixed", style });
  output.renderControls(layout.getFixContent()).close("div");
}

function flexible(output: RenderManager, layout: FixFlex, extent: string): void {
  // The minimum follows the direction: a `minFlexSize` of 200 gives `min-height: 200px` in a
  // vertical layout and `min-width: 200px` in a horizontal one.
  const style = { [`min-${extent}`]: `${layout.getMinFlexSize()}px` };
  output.open("div", { id: `${layout.getId()}-Flexible`, class: "vekUiFixFlexFlexible", style });
  output.renderControl(layout.getFlexContent()).close("div");
}
