import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import type BlockLayoutRow from "./BlockLayoutRow";

interface BlockLayoutCell extends Declared<typeof BlockLayoutCell> {}

/** A titled box in a row of a block layout. */
const BlockLayoutCell = defineClass("vek.ui.layout.BlockLayoutCell").extends(
  Control,
  {
    library: "vek.ui.layout",
    properties: {
      title: { type: "string" },
      titleAlignment: { type: "vek.ui.core.HorizontalAlign", defaultValue: "Begin" },
      titleLevel: { type: "vek.ui.core.TitleLevel", defaultValue: "Auto" },
      /** Its weight in the row, where 0 counts as 1; in a scrollable row, a percentage. */
      width: { type: "int", defaultValue: 0 },
    },
    defaultAggregation: "content",
    aggregations: { content: { singularName: "content" } },
  },
  {
    _bInScrollableRow: false as boolean,
    /** Its share of a row that wraps into two lines on small screens; 0 in any other row. */
    _fSmallShare: 0 as number,

    setWidth<This>(this: This, width?: number | null): This {
      const cell = (this as BlockLayoutCell).setProperty("width", width);
      if (!cell._bInScrollableRow) (cell.getParent() as Partial<BlockLayoutRow> | null)?._updateCells?.();
      return this;
    },

    _setRowState(isScrollable: boolean, smallShare: number): void {
      if (isScrollable !== this._bInScrollableRow || smallShare !== this._fSmallShare) this.invalidate();
      this._bInScrollableRow = isScrollable;
      this._fSmallShare = smallShare;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.layout.BlockLayoutCell": BlockLayoutCell;
  }
}

export default BlockLayoutCell;
