/*
 * Draws a diamond around the datum's time on the row's centre line. Both the path and the
 * inherited extent take their size from `_getMarkSize`, so the relationship anchors sit on the
 * left and right corners unless a centre or anchors are configured.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../../drawingRecords";
import getText from "../../getText";
import attribute, { type Row } from "../attribute";
import Path from "../Path";

interface Diamond extends Declared<typeof Diamond> {}

/** A diamond at a point in time, as milestones are marked. */
const Diamond = defineClass("vek.gantt.shape.ext.Diamond").extends(
  Path,
  {
    library: "vek.gantt",
    properties: {
      isClosed: { type: "boolean", defaultValue: true },
      verticalDiagonal: { type: "number", defaultValue: 12 },
      horizontalDiagonal: { type: "number", defaultValue: 12 },
    },
  },
  {
    getVerticalDiagonal: attribute.size("verticalDiagonal"),
    getHorizontalDiagonal: attribute.size("horizontalDiagonal"),

    init() {
      this.setAriaLabel(getText("ARIA_DIAMOND"));
    },

    getD(datum?: Datum | null, row?: Row): string | undefined {
      return this._checkPath("Diamond", datum, () => {
        // The centre is empty for a datum without a time; `x` and `y` are then undefined and end
        // up in the text given to `_checkPath`.
        const [x, y] = this.getRotationCenter(datum, row);
        const [across, down] = this._getMarkSize(datum, row).map((diagonal) => diagonal / 2);
        // Centre (100, 50) and diagonals of 12 give the corners (94, 50), (100, 44), (106, 50) and
        // (100, 56).
        return `M ${x} ${y} m ${-across} 0 l ${across} ${-down} l ${across} ${down} l ${-across} ${down} z`;
      });
    },

    _getMarkSize(datum?: Datum | null, row?: Row): number[] {
      return [this.getHorizontalDiagonal(datum, row), this.getVerticalDiagonal(datum, row)];
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.Diamond": Diamond;
  }
}

export default Diamond;
