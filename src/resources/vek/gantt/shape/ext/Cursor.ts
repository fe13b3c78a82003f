/*
 * Draws a pin whose full height, box and point together, is centred on the datum's time and row.
 * `getD` builds the path from the rotation centre and three scaled sizes, and `_getMarkSize`
 * reports the same sizes for the extent.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../../drawingRecords";
import getText from "../../getText";
import attribute, { type Row } from "../attribute";
import Path from "../Path";

interface Cursor extends Declared<typeof Cursor> {}

/** A pin at a point in time: a box, `length` across and `width` high, that ends in a point below. */
const Cursor = defineClass("vek.gantt.shape.ext.Cursor").extends(
  Path,
  {
    library: "vek.gantt",
    properties: {
      isClosed: { type: "boolean", defaultValue: true },
      length: { type: "number", defaultValue: 10 },
      width: { type: "number", defaultValue: 5 },
      pointHeight: { type: "number", defaultValue: 5 },
    },
  },
  {
    getLength: attribute.size("length"),
    getWidth: attribute.size("width"),
    getPointHeight: attribute.size("pointHeight"),

    init() {
      this.setAriaLabel(getText("ARIA_CURSOR"));
    },

    getD(datum?: Datum | null, row?: Row): string | undefined {
      return this._checkPath("Cursor", datum, () => {
        const [x, y] = this.getRotationCenter(datum, row);
        const half = this.getLength(datum, row) / 2;
        const box = this.getWidth(datum, row);
        const point = this.getPointHeight(datum, row);
        // With centre (100, 50), length 10, width 5 and point 5 the box spans (95, 45) to (105,
        // 50) and the tip is at (100, 55).
        return `M ${x} ${y} m ${-half} ${-(box + point) / 2} l ${2 * half} 0 l 0 ${box} l ${-half} ${point} l ${-half} ${-point} z`;
      });
    },

    // Here `length` is the horizontal size and `width` a part of the height, so the order matters:
    // the defaults give 10 by 10 before scaling.
    _getMarkSize(datum?: Datum | null, row?: Row): number[] {
      return [this.getLength(datum, row), this.getWidth(datum, row) + this.getPointHeight(datum, row)];
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.Cursor": Cursor;
  }
}

export default Cursor;
