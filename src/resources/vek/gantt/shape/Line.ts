/*
 * Draws a stroke along a row, from the start time of a datum to its end time. Both heights fall
 * back to the centre of the row, so the line is level unless one of them is configured. Each of
 * the four coordinates can be configured on its own, while the others are still computed.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../drawingRecords";
import getText from "../getText";
import type { Row } from "./attribute";
import Shape from "./Shape";

interface Line extends Declared<typeof Line> {}

/** A line from a datum's start to its end. */
const Line = defineClass("vek.gantt.shape.Line").extends(
  Shape,
  {
    library: "vek.gantt",
    properties: {
      tag: { type: "string", defaultValue: "line" },
      isDuration: { type: "boolean", defaultValue: true },
      stroke: { type: "string", defaultValue: "var(--vekTextMuted)" },
      strokeWidth: { type: "float", defaultValue: 1 },
      x1: { type: "number" },
      y1: { type: "number" },
      x2: { type: "number" },
      y2: { type: "number" },
    },
  },
  {
    init() {
      this.setAriaLabel(getText("ARIA_LINE"));
    },

    // This is the start time in both reading directions. On a right-to-left page it therefore lies
    // to the right of the second point, which a line, unlike a width, can bear.
    getX1(datum?: Datum | null, row?: Row): number {
      if (this._isConfigured("x1")) return this._configFirst("x1", datum);
      return this._timeToView(this.getTime(datum, row));
    },

    getY1(datum?: Datum | null, row?: Row): number {
      if (this._isConfigured("y1")) return this._configFirst("y1", datum, true);
      return this.getRowYCenter(datum, row);
    },

    getX2(datum?: Datum | null, row?: Row): number {
      if (this._isConfigured("x2")) return this._configFirst("x2", datum);
      return this._timeToView(this.getEndTime(datum, row));
    },

    getY2(datum?: Datum | null, row?: Row): number {
      if (this._isConfigured("y2")) return this._configFirst("y2", datum, true);
      return this.getRowYCenter(datum, row);
    },

    // The length is given as 0, so only the thickness of the stroke counts here.
    _getMarkSize(datum?: Datum | null, row?: Row): number[] {
      return [0, this.getStrokeWidth(datum, row)];
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.Line": Line;
  }
}

export default Line;
