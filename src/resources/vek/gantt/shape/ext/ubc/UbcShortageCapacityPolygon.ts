/*
 * Draws an area as high as the whole demand for each step that is over capacity, and flat on the
 * base line elsewhere. It therefore depends on UbcUsedPolygon being painted over it.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../../../drawingRecords";
import attribute, { type Row } from "../../attribute";
import UbcPolygon from "./UbcPolygon";

interface UbcShortageCapacityPolygon extends Declared<typeof UbcShortageCapacityPolygon> {}

/** The demand, where it exceeds the supply. Drawn below the used part, only the excess shows. */
const UbcShortageCapacityPolygon = defineClass("vek.gantt.shape.ext.ubc.UbcShortageCapacityPolygon").extends(
  UbcPolygon,
  {
    library: "vek.gantt",
  },
  {
    getFill: attribute.fixed("fill", "#FF0000"),
    getStroke: attribute.fixed("stroke", "#CAC7BA"),
    getStrokeWidth: attribute.fixed("strokeWidth", 0.3),

    getPoints(datum?: Datum | null, row?: Row): string {
      if (this._isConfigured("points")) return this._configFirst("points", datum);
      // Supply 8 and demand 10 give 10, not 2; equal values give 0. The scale caps demand above
      // its top at the row's top.
      return this._getStepPoints(datum, row, ({ supply, demand }) => (demand > supply ? demand : 0));
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.ubc.UbcShortageCapacityPolygon": UbcShortageCapacityPolygon;
  }
}

export default UbcShortageCapacityPolygon;
