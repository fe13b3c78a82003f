/*
 * Supplies the backdrop of a utilization chart. Unlike the areas built from steps, it uses neither
 * the periods nor the scale, only the view boundary and the row's band. Fill and points can each
 * be configured, which skips the calculation.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../../../drawingRecords";
import attribute, { type Row } from "../../attribute";
import UbcPolygon from "./UbcPolygon";

interface UbcOverCapacityZonePolygon extends Declared<typeof UbcOverCapacityZonePolygon> {}

/** The background of the whole row, in the configured pattern. */
const UbcOverCapacityZonePolygon = defineClass("vek.gantt.shape.ext.ubc.UbcOverCapacityZonePolygon").extends(
  UbcPolygon,
  {
    library: "vek.gantt",
  },
  {
    getStroke: attribute.fixed("stroke", "#CAC7BA"),
    getStrokeWidth: attribute.fixed("strokeWidth", 0.3),

    getFill(datum?: Datum | null, _row?: Row): string {
      if (this._isConfigured("fill")) return this._configFirst("fill", datum);
      // Without a fill, SVG would paint the row black.
      return this._getPatternFill(datum) ?? "none";
    },

    getPoints(datum?: Datum | null, row?: Row): string | undefined {
      if (this._isConfigured("points")) return this._configFirst("points", datum);
      const boundary = this.getShapeViewBoundary();
      // Without a view boundary there is no horizontal extent, so no points are given.
      if (!boundary) return undefined;
      const [left, right] = [boundary[0], boundary[1] - boundary[0]];
      const { y, rowHeight } = this._getBand(row);
      // The top corners come first and the bottom ones in reverse, so the outline does not cross
      // itself. A band at y 40 with a height of 30 reaches from 40 to 70.
      return `${left},${y} ${right},${y} ${right},${y + rowHeight} ${left},${y + rowHeight}`;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.ubc.UbcOverCapacityZonePolygon": UbcOverCapacityZonePolygon;
  }
}

export default UbcOverCapacityZonePolygon;
