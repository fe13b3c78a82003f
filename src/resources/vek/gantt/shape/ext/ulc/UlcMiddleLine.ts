/*
 * Draws a horizontal dashed line across the drawn band, at the height where the curves of the row
 * show 50 percent. Both ends take their y from `curves.yOf`, so the line moves with
 * `maxVisibleRatio` just as the curves do.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../../../drawingRecords";
import acrossBand from "../../acrossBand";
import attribute, { type Row } from "../../attribute";
import Line from "../../Line";
import curves from "./curves";

interface UlcMiddleLine extends Declared<typeof UlcMiddleLine> {}

/** The dashed line at 50 percent. */
const UlcMiddleLine = defineClass("vek.gantt.shape.ext.ulc.UlcMiddleLine").extends(
  Line,
  {
    library: "vek.gantt",
  },
  {
    getStroke: attribute.fixed("stroke", "#CAC7BA"),
    getStrokeWidth: attribute.fixed("strokeWidth", 1),
    getStrokeDasharray: attribute.fixed("strokeDasharray", "5,5"),
    getX1: acrossBand.left("x1"),
    getX2: acrossBand.right("x2"),

    getY1(datum?: Datum | null, row?: Row): number {
      if (this._isConfigured("y1")) return this._configFirst("y1", datum);
      // Not the middle of the row, as there is headroom above 100: with the default 25 and a row
      // height of 50, the line lies 50 * 75 / 125 = 30 below the top.
      return curves.yOf(this, datum, row, 50);
    },

    getY2(datum?: Datum | null, row?: Row): number {
      if (this._isConfigured("y2")) return this._configFirst("y2", datum);
      return curves.yOf(this, datum, row, 50);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.ulc.UlcMiddleLine": UlcMiddleLine;
  }
}

export default UlcMiddleLine;
