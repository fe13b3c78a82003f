/*
 * Fills the area under the supply, step by step, on the scale shared through UbcPolygon. The full
 * supply is drawn regardless of demand, so the unused part shows only where UbcUsedPolygon,
 * painted over it, leaves it uncovered.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../../../drawingRecords";
import attribute, { type Row } from "../../attribute";
import UbcPolygon from "./UbcPolygon";

interface UbcUnderCapacityZonePolygon extends Declared<typeof UbcUnderCapacityZonePolygon> {}

/** The supply. */
const UbcUnderCapacityZonePolygon = defineClass("vek.gantt.shape.ext.ubc.UbcUnderCapacityZonePolygon").extends(
  UbcPolygon,
  {
    library: "vek.gantt",
  },
  {
    getFill: attribute.fixed("fill", "#40d44c"),

    getPoints(datum?: Datum | null, row?: Row): string {
      if (this._isConfigured("points")) return this._configFirst("points", datum);
      return this._getStepPoints(datum, row, ({ supply }) => supply);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.ubc.UbcUnderCapacityZonePolygon": UbcUnderCapacityZonePolygon;
  }
}

export default UbcUnderCapacityZonePolygon;
