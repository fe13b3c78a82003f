/*
 * Draws a datum as an open, unfilled run of straight lines. Configured points are passed on as
 * they are; otherwise a fixed table of offsets is laid around the rotation centre. Only the
 * heights in that table follow the scale, while the widths are final.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../drawingRecords";
import getText from "../getText";
import type { Row } from "./attribute";
import Shape from "./Shape";

// biome-ignore format: a table
const ZIGZAG = [[-15, 0], [-10, 0], [-5, -1], [5, 1], [10, 0], [15, 0]];

interface Polyline extends Declared<typeof Polyline> {}

/** An open figure of straight lines; without points of its own, a zigzag at a point in time. */
const Polyline = defineClass("vek.gantt.shape.Polyline").extends(
  Shape,
  {
    library: "vek.gantt",
    properties: {
      tag: { type: "string", defaultValue: "polyline" },
      fill: { type: "string", defaultValue: "none" },
      stroke: { type: "string", defaultValue: "var(--vekTextMuted)" },
      strokeWidth: { type: "float", defaultValue: 1 },
      points: { type: "string" },
    },
  },
  {
    init() {
      this.setAriaLabel(getText("ARIA_POLYLINE"));
    },

    getPoints(datum?: Datum | null, row?: Row): string {
      if (this._isConfigured("points")) return this._configFirst("points", datum);
      const [x, y] = this.getRotationCenter(datum, row);
      // No centre gives an empty list of points rather than one with NaN in it.
      if (y === undefined) return "";
      const swing = this._scale(7.5);
      // With the centre at 100,20 and a swing of 7.5, the third point is 95,12.5 and the fourth
      // 105,27.5.
      return ZIGZAG.map(([across, down]) => `${x + across},${y + down * swing}`).join(" ");
    },

    _getMarkSize(_datum?: Datum | null, _row?: Row): number[] {
      // The table reaches 15 to either side, and the swing of 7.5 goes both up and down. Change
      // these with the table.
      return [30, this._scale(15)];
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.Polyline": Polyline;
  }
}

export default Polyline;
