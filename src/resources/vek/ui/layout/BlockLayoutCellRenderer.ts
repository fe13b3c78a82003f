/*
 * Draws a cell as an outer box that carries the width and an inner group with the optional title
 * and the content.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type BlockLayoutCell from "./BlockLayoutCell";

/**
 * A row that wraps has passed the check of its shares, so its three or four cells have quarters
 * and at most one half.
 */
const SHARE_CLASSES: Record<number, string> = { 0.25: "vekUiBlockSmallCell", 0.5: "vekUiBlockMediumCell" };

export default {
  render(output: RenderManager, cell: BlockLayoutCell): void {
    const titleId = `${cell.getId()}-Title`;
    const alignment = cell.getTitleAlignment();
    output.open("div", {
      root: cell,
      class: ["vekUiBlockLayoutCell", SHARE_CLASSES[cell._fSmallShare]],
      style: widthOf(cell),
    });
    output.open("div", {
      class: ["vekUiBlockCellContent", alignment === "Center" && "vekUiBlockCellCenteredContent"],
      "aria-labelledby": titleId,
      aria: { role: "group" },
    });
    if (cell.getTitle()) {
      const tag = cell.getTitleLevel() === "Auto" ? "h2" : cell.getTitleLevel();
      output.element(
        tag,
        { id: titleId, class: ["vekUiBlockCellTitle", `vekUiBlockCell${alignment}`] },
        cell.getTitle(),
      );
    }
    output.renderControls(cell.getContent()).close("div").close("div");
  },
};

/**
 * In a row that wraps, the share's class alone speaks for the width. In a scrollable row 30 gives
 * 30%; elsewhere widths 0 and 2 give the flex weights 1 and 2.
 */
function widthOf(cell: BlockLayoutCell): Record<string, string | number> {
  if (cell._fSmallShare) return {};
  if (cell._bInScrollableRow) return cell.getWidth() ? { width: `${cell.getWidth()}%` } : {};
  const weight = cell.getWidth() || 1;
  return { "-webkit-flex": weight, "-ms-flex": weight, flex: weight };
}
