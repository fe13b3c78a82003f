/*
 * Draws a round mark for a datum, centred on its point in time and its row. Each centre coordinate
 * is taken from the configuration where it is set there, and otherwise from the position that the
 * base shape computes. The two are decided separately, so a fixed height can go with a computed
 * time.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../drawingRecords";
import getText from "../getText";
import attribute, { type Row } from "./attribute";
import Shape from "./Shape";

interface Circle extends Declared<typeof Circle> {}

/** A dot at a point in time. */
const Circle = defineClass("vek.gantt.shape.Circle").extends(
  Shape,
  {
    library: "vek.gantt",
    properties: {
      tag: { type: "string", defaultValue: "circle" },
      cx: { type: "number" },
      cy: { type: "number" },
      r: { type: "number", defaultValue: 5 },
    },
  },
  {
    getR: attribute.size("r"),

    init() {
      this.setAriaLabel(getText("ARIA_CIRCLE"));
    },

    getCx(datum?: Datum | null, row?: Row): number {
      if (this._isConfigured("cx")) return this._configFirst("cx", datum);
      return this.getRotationCenter(datum, row)[0];
    },

    getCy(datum?: Datum | null, row?: Row): number {
      if (this._isConfigured("cy")) return this._configFirst("cy", datum);
      return this.getRowYCenter(datum, row);
    },

    // The diameter both ways, stroke left out: a radius of 5 gives 10 by 10.
    _getMarkSize(datum?: Datum | null, row?: Row): number[] {
      return [2 * this.getR(datum, row), 2 * this.getR(datum, row)];
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.Circle": Circle;
  }
}

export default Circle;
