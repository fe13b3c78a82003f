/*
 * Draws one utilization curve as a stroked SVG path. The datum's `dimension` picks the colour from
 * the configured curves, and its `values` become the path data. That data comes from the same
 * `curves.outline` as the clip path's, so line and clipped areas agree for the same datum and row.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../../../drawingRecords";
import attribute, { type Row } from "../../attribute";
import Path from "../../Path";
import curves from "./curves";

interface UlcBorderPath extends Declared<typeof UlcBorderPath> {}

/** A curve's line, in the colour that `utilizationCurves` gives its dimension. */
const UlcBorderPath = defineClass("vek.gantt.shape.ext.ulc.UlcBorderPath").extends(
  Path,
  {
    library: "vek.gantt",
  },
  {
    getStrokeWidth: attribute.fixed("strokeWidth", 1),

    getStroke(datum?: Datum | null, _row?: Row): string | null {
      if (this._isConfigured("stroke")) return this._configFirst("stroke", datum);
      // A dimension without an entry in `utilizationCurves` yields null.
      return curves.configured(this)[datum?.dimension]?.color ?? null;
    },

    getD(datum?: Datum | null, row?: Row): string | undefined {
      return this._checkPath("UlcBorderPath", datum, () => curves.outline(this, datum, row));
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.ulc.UlcBorderPath": UlcBorderPath;
  }
}

export default UlcBorderPath;
