/*
 * Draws a grid as a box with one cell for each control, and gives each cell classes and style
 * variables for all sizes. The wishes in the control's `GridData` go first, then the grid's
 * defaults, then fixed spans. Spacing is passed on as style variables of the root.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type Grid from "./Grid";
import type GridData from "./GridData";
import sizeClasses, { type Size } from "./sizeClasses";

const FALLBACK_SPANS = { XL: 3, L: 3, M: 6, S: 12 };

export default {
  render(output: RenderManager, grid: Grid): void {
    output.open("div", {
      root: grid,
      class: [
        "vekUiRespGrid",
        grid._sMedia && `vekUiRespGridMedia-Std-${grid._sMedia}`,
        `vekUiRespGridPos${grid.getPosition()}`,
      ],
      style: {
        width: grid.getWidth() !== "100%" && grid.getWidth(),
        "--vekGridHSpace": `${grid.getHSpacing()}rem`,
        "--vekGridVSpace": `${grid.getVSpacing()}rem`,
      },
      title: grid.getTooltip_AsString(),
      aria: { role: grid._getAccessibleRole() },
    });
    for (const control of grid.getContent()) {
      const data = grid._getLayoutDataForControl(control);
      // The tag stays open while `placeCell` adds its attributes once for each size; `openEnd`
      // must come after them.
      output.openStart("div", { class: ["vekUiRespGridCell", data?._sStylesInternal] });
      for (const size of sizeClasses.ALL) placeCell(output, grid, data, size);
      output.openEnd().renderControl(control).close("div");
    }
    output.close("div");
  },
};

/** Each cell says where it stands at every size, so that a change of size needs no drawing. */
function placeCell(output: RenderManager, grid: Grid, data: GridData | undefined, size: Size): void {
  // Indent and visibility have no property for XL, so XL takes those of L. For the other sizes the
  // second lookup just repeats the first.
  const basic = size === "XL" ? "L" : size;
  const read = (text: string) => sizeClasses.read(text, size) ?? sizeClasses.read(text, basic);
  const span =
    data?._getEffectiveSpan(size) ??
    data?._getEffectiveSpan(basic) ??
    read(grid.getDefaultSpan()) ??
    FALLBACK_SPANS[size];
  // An indent of 0 counts as not set and gives way to the grid's default. Span and indent together
  // stay within twelve columns: with a span of 8, an indent of 6 is cut to 4.
  const indent = Math.min(data?.getProperty(`indent${basic}`) || read(grid.getDefaultIndent()) || 0, 12 - span);
  output.attributes({
    class: [
      `vekUiRespGridSpan${size}${span}`,
      indent > 0 && `vekUiRespGridIndent${size}${indent}`,
      data && startsLine(data, size) && `vekUiRespGridBreak${size}`,
      data?.getProperty(`visible${basic}`) === false && `vekUiRespGridHidden${size}`,
    ],
    style: { [`--vekSpan${size}`]: span, [`--vekIndent${size}`]: indent > 0 && indent },
  });
}

/**
 * `linebreak` holds for every size and beats the rest. XL follows L until `setLinebreakXL` has
 * been called, and S breaks only by `linebreak`.
 */
function startsLine(data: GridData, size: Size): boolean {
  if (data.getLinebreak()) return true;
  if (size === "XL" && data._getLinebreakXLChanged()) return data.getLinebreakXL();
  return size === "M" ? data.getLinebreakM() : size !== "S" && data.getLinebreakL();
}
