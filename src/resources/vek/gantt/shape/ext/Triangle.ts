/*
 * Writes a closed path for a triangle centered vertically on the rotation center, with its apex at
 * the center's x. Base, height and the apex's offset are independent, so the triangle need not be
 * symmetrical.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../../drawingRecords";
import getText from "../../getText";
import attribute, { type Row } from "../attribute";
import Path from "../Path";

interface Triangle extends Declared<typeof Triangle> {}

/** A triangle whose apex stands at a point in time. */
const Triangle = defineClass("vek.gantt.shape.ext.Triangle").extends(
  Path,
  {
    library: "vek.gantt",
    properties: {
      isClosed: { type: "boolean", defaultValue: true },
      base: { type: "number", defaultValue: 10 },
      height: { type: "number", defaultValue: 10 },
      /** How much of the base lies left of the apex. */
      distanceOfyAxisHeight: { type: "number", defaultValue: 5 },
    },
  },
  {
    getBase: attribute.size("base"),
    getHeight: attribute.size("height"),
    getDistanceOfyAxisHeight: attribute.size("distanceOfyAxisHeight"),

    init() {
      this.setAriaLabel(getText("ARIA_TRIANGLE"));
    },

    getD(datum?: Datum | null, row?: Row): string | undefined {
      return this._checkPath("Triangle", datum, () => {
        const [x, y] = this.getRotationCenter(datum, row);
        const height = this.getHeight(datum, row);
        const left = this.getDistanceOfyAxisHeight(datum, row);
        const right = this.getBase(datum, row) - left;
        // The pen starts on the base below the apex and returns there. With the defaults and a
        // center of (100, 50) it goes from (100, 55) to (95, 55), the apex (100, 45), (105, 55)
        // and back. If the offset exceeds the base, right turns negative and both base corners lie
        // left of the apex.
        return `M ${x} ${y} m 0 ${height / 2} l ${-left} 0 l ${left} ${-height} l ${right} ${height} l ${-right} 0 z`;
      });
    },

    _getMarkSize(datum?: Datum | null, row?: Row): number[] {
      return [this.getBase(datum, row), this.getHeight(datum, row)];
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.Triangle": Triangle;
  }
}

export default Triangle;
