/*
 * Fills the part of the row above 100 percent as a backdrop. Position and size are inherited from
 * `UlcRectangle`; only the fill and the stroke are settled here, and the default stroke width of 0
 * leaves the area without an edge.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../../../drawingRecords";
import attribute, { type Row } from "../../attribute";
import UlcRectangle from "./UlcRectangle";

interface UlcOverCapacityZoneRectangle extends Declared<typeof UlcOverCapacityZoneRectangle> {}

/** The background above 100 percent, in the configured pattern. */
const UlcOverCapacityZoneRectangle = defineClass("vek.gantt.shape.ext.ulc.UlcOverCapacityZoneRectangle").extends(
  UlcRectangle,
  {
    library: "vek.gantt",
  },
  {
    getStroke: attribute.fixed("stroke", "#CAC7BA"),
    getStrokeWidth: attribute.fixed("strokeWidth", 0),

    getFill(datum?: Datum | null, _row?: Row): string {
      if (this._isConfigured("fill")) return this._configFirst("fill", datum);
      // A configured `fill` wins over the pattern, and the plain grey serves where the datum has
      // no pattern.
      return this._getPatternFill(datum) ?? "#F6F6F6";
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.ulc.UlcOverCapacityZoneRectangle": UlcOverCapacityZoneRectangle;
  }
}

export default UlcOverCapacityZoneRectangle;
