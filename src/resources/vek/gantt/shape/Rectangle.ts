/*
 * Draws a datum as a bar from its start time to its end time, centred on its row by default.
 * Position and width both allow for the stroke, which SVG paints half inside and half outside the
 * outline, so the two must be changed together. The extent puts that stroke back on the left and
 * right to tell how far the visible bar reaches.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import log from "vek.util.log";
import type { Datum } from "../drawingRecords";
import getText from "../getText";
import isRTL from "../misc/isRTL";
import attribute, { type Row } from "./attribute";
import type { Extent } from "./Shape";
import Shape from "./Shape";

interface Rectangle extends Declared<typeof Rectangle> {}

/** A bar. With its stroke it ends one pixel before its end time, so that bars that meet in time stay apart. */
const Rectangle = defineClass("vek.gantt.shape.Rectangle").extends(
  Shape,
  {
    library: "vek.gantt",
    properties: {
      tag: { type: "string", defaultValue: "rect" },
      isDuration: { type: "boolean", defaultValue: true },
      x: { type: "number" },
      y: { type: "number" },
      width: { type: "number" },
      height: { type: "number", defaultValue: 15 },
      rx: { type: "string", defaultValue: "0" },
      ry: { type: "string", defaultValue: "0" },
    },
  },
  {
    getHeight: attribute.size("height"),
    getRx: attribute.plain<string>("rx"),
    getRy: attribute.plain<string>("ry"),

    init() {
      this.setAriaLabel(getText("ARIA_RECTANGLE"));
    },

    getX(datum?: Datum | null, row?: Row): number {
      if (this._isConfigured("x")) return this._configFirst("x", datum);
      // The left edge is the end time where time runs to the left.
      const x = this._timeToView(isRTL() ? this.getEndTime(datum, row) : this.getTime(datum, row));
      // Moved in by half the stroke, so that the stroke's outer edge falls on the time itself.
      if (!Number.isNaN(x)) return x + this._getStrokeSize(datum, row) / 2;
      log.warning(
        `Cannot get start time or end time from shape data: ${datum}, please check whether the attribute name`,
      );
      return 0;
    },

    getY(datum?: Datum | null, row?: Row): number {
      if (this._isConfigured("y")) return this._configFirst("y", datum, true);
      return this.getRowYCenter(datum, row) - this.getHeight(datum, row) / 2 - this._getStrokeSize(datum, row) / 2;
    },

    getWidth(datum?: Datum | null, row?: Row): number {
      if (this._isConfigured("width")) return this._configFirst("width", datum);
      const span = this._timeToView(this.getEndTime(datum, row)) - this._timeToView(this.getTime(datum, row));
      // A missing time gives no width at all, unlike a very short bar, which keeps one pixel.
      if (Number.isNaN(span)) return 0;
      // From 100 to 150 with a stroke of 2, the outline starts at 101 and is 47 wide, so the
      // painted bar covers 100 to 149.
      const width = (isRTL() ? -span : span) - this._getStrokeSize(datum, row) - 1;
      // Bars shorter than their stroke, or with the end before the start, still get one pixel.
      return width > 0 ? width : 1;
    },

    _getExtent(datum?: Datum | null, row?: Row): Extent {
      const stroke = this._getStrokeSize(datum, row);
      // Configured values may be texts, and adding those would join them instead of summing.
      const [x, width, height] = [this.getX(datum, row), this.getWidth(datum, row), this.getHeight(datum, row)].map(
        Number,
      );
      // A configured y is the top edge, so half the height leads to the middle, which the extent
      // gives.
      const y = this._isConfigured("y") ? this.getY(datum, row) + height / 2 : this.getRowYCenter(datum, row);
      return { left: x - stroke / 2, right: x + width + stroke / 2, y, height };
    },

    _getStrokeSize(datum?: Datum | null, row?: Row): number {
      // A stroke width that is not a number counts as 0, or it would turn position and width into
      // NaN.
      return Number(this.getStrokeWidth(datum, row)) || 0;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.Rectangle": Rectangle;
  }
}

export default Rectangle;
