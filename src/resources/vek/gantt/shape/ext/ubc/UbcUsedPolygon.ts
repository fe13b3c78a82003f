/*
 * Fills the area under the smaller of supply and demand on the shared scale.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../../../drawingRecords";
import attribute, { type Row } from "../../attribute";
import UbcPolygon from "./UbcPolygon";

interface UbcUsedPolygon extends Declared<typeof UbcUsedPolygon> {}

/** The part of the supply that is used. */
const UbcUsedPolygon = defineClass("vek.gantt.shape.ext.ubc.UbcUsedPolygon").extends(
  UbcPolygon,
  {
    library: "vek.gantt",
  },
  {
    getFill: attribute.fixed("fill", "#CAC7BA"),

    getPoints(datum?: Datum | null, row?: Row): string {
      if (this._isConfigured("points")) return this._configFirst("points", datum);
      // Supply 10 and demand 8 give 8, which leaves supply visible above. Supply 8 and demand 10
      // give 8 too, which leaves the excess to UbcShortageCapacityPolygon.
      return this._getStepPoints(datum, row, ({ supply, demand }) => Math.min(supply, demand));
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.ubc.UbcUsedPolygon": UbcUsedPolygon;
  }
}

export default UbcUsedPolygon;
