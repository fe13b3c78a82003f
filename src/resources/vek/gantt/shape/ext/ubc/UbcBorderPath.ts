/*
 * Traces the demand as a stepped line, with a horizontal piece per step and a vertical one to the
 * next level. It extends Path and so borrows the scale methods from UbcPolygon's prototype. These
 * call one another through this, so they must be borrowed as a set.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../../../drawingRecords";
import attribute, { type Row } from "../../attribute";
import Path from "../../Path";
import periods from "./periods";
import UbcPolygon from "./UbcPolygon";

interface UbcBorderPath extends Declared<typeof UbcBorderPath> {}

/** The line along the demand. */
const UbcBorderPath = defineClass("vek.gantt.shape.ext.ubc.UbcBorderPath").extends(
  Path,
  {
    library: "vek.gantt",
  },
  {
    getEnableSelection: attribute.fixed("enableSelection", false),
    getStroke: attribute.fixed("stroke", "blue"),
    getStrokeWidth: attribute.fixed("strokeWidth", 0.3),

    getD(datum?: Datum | null, row?: Row): string | undefined {
      return this._checkPath("UbcBorderPath", datum, () => {
        const steps = periods.steps(this, datum);
        const scale = this._getScale(datum, row);
        const levels = steps.map(({ demand }) => scale(demand).toFixed(1));
        const segments = steps.map(({ left, right }, index) => {
          // At the last step the slice holds one level, so next falls back to y and the vertical
          // piece has no length. Levels 30.0 and 20.0 over 0 to 10 and 10 to 20 give a drop at x
          // 10 and end at (20, 20.0).
          const [y, next = y] = levels.slice(index, index + 2);
          return ` M ${left} ${y}L${right} ${y} M ${right} ${y}L${right} ${next}`;
        });
        return segments.join("");
      });
    },

    // The line has the scale of the areas.
    _getMaxY: UbcPolygon.prototype._getMaxY,
    _getMaxTotal: UbcPolygon.prototype._getMaxTotal,
    _getmaxExceedCap: UbcPolygon.prototype._getmaxExceedCap,
    _getMaxTotalRevised: UbcPolygon.prototype._getMaxTotalRevised,
    _getScale: UbcPolygon.prototype._getScale,
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.ubc.UbcBorderPath": UbcBorderPath;
  }
}

export default UbcBorderPath;
