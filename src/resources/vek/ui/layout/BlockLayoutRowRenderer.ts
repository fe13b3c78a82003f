/*
 * Draws a row as a box around its cells, which the keyboard can focus if the row scrolls.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type BlockLayoutRow from "./BlockLayoutRow";

export default {
  render(output: RenderManager, row: BlockLayoutRow): void {
    const scrolls = row.getScrollable();
    output.open("div", {
      root: row,
      class: ["vekUiBlockLayoutRow", scrolls && "vekUiBlockScrollingRow"],
      tabindex: scrolls && 0,
    });
    output.renderControls(row.getContent()).close("div");
  },
};
