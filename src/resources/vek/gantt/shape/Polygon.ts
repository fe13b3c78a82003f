/*
 * Outlines a datum with a closed figure whose corners are given as one text of points. Configured
 * points are passed on as they are; otherwise a table of unit offsets is scaled and laid around
 * the rotation centre.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../drawingRecords";
import getText from "../getText";
import type { Row } from "./attribute";
import Shape from "./Shape";

/**
 * Half the hexagon's width before scaling. The table holds multiples of it, across and down.
 */
const RADIUS = 8;
// biome-ignore format: a table
const HEXAGON = [[-1, 0], [-0.5, -0.875], [0.5, -0.875], [1, 0], [0.5, 0.875], [-0.5, 0.875]];

interface Polygon extends Declared<typeof Polygon> {}

/** A closed figure of straight lines; without points of its own, a hexagon at a point in time. */
const Polygon = defineClass("vek.gantt.shape.Polygon").extends(
  Shape,
  {
    library: "vek.gantt",
    properties: {
      tag: { type: "string", defaultValue: "polygon" },
      points: { type: "string" },
    },
  },
  {
    init() {
      this.setAriaLabel(getText("ARIA_POLYGON"));
    },

    getPoints(datum?: Datum | null, row?: Row): string | undefined {
      if (this._isConfigured("points")) return this._configFirst("points", datum);
      const [x, y] = this.getRotationCenter(datum, row);
      // Without a centre there is nothing to lay the corners around, and the text stays free of
      // NaN.
      if (y === undefined) return "";
      const radius = this._scale(RADIUS);
      // With the centre at 100,20 and a radius of 8, the first two corners are 92,20 and 96,13.
      return HEXAGON.map(([across, down]) => `${x + across * radius},${y + down * radius}`).join(" ");
    },

    _getMarkSize(_datum?: Datum | null, _row?: Row): number[] {
      // The height is twice 0.875 of the radius, so the unscaled box is 16 by 14.
      return [this._scale(2 * RADIUS), this._scale(1.75 * RADIUS)];
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.Polygon": Polygon;
  }
}

export default Polygon;
