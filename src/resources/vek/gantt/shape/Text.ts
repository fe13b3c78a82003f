/*
 * Places a text in the chart by its start time and its row. The horizontal position comes from the
 * time axis and the vertical one from the row's centre line and the font size, unless `x` or `y`
 * is configured. The other getters hand out the configured value or the property, and only the
 * font size is scaled with the density.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../drawingRecords";
import attribute, { type Row } from "./attribute";
import Shape from "./Shape";

interface Text extends Declared<typeof Text> {}

/** A text that begins at a point in time. */
const Text = defineClass("vek.gantt.shape.Text").extends(
  Shape,
  {
    library: "vek.gantt",
    properties: {
      tag: { type: "string", defaultValue: "text" },
      fill: { type: "string", defaultValue: "var(--vekText)" },
      text: { type: "string" },
      x: { type: "number" },
      y: { type: "number" },
      fontSize: { type: "number", defaultValue: 10 },
      textAnchor: { type: "string", defaultValue: "start" },
      fontFamily: { type: "string" },
      wrapWidth: { type: "number", defaultValue: -1 },
      wrapDy: { type: "number", defaultValue: 20 },
      /** A longer text is cut; -1 lets it run on. */
      truncateWidth: { type: "number", defaultValue: -1 },
      ellipsisWidth: { type: "number", defaultValue: 12 },
    },
  },
  {
    getText: attribute.plain<string | undefined>("text"),
    getFontFamily: attribute.plain<string | undefined>("fontFamily"),
    getTextAnchor: attribute.plain<string>("textAnchor"),
    getFontSize: attribute.size("fontSize"),
    getWrapWidth: attribute.plain<number>("wrapWidth"),
    getWrapDy: attribute.plain<number>("wrapDy"),
    getTruncateWidth: attribute.plain<number>("truncateWidth"),
    getEllipsisWidth: attribute.plain<number>("ellipsisWidth"),

    getX(datum?: Datum | null, row?: Row): number | string {
      if (this._isConfigured("x")) return this._configFirst("x", datum);
      const x = this._timeToView(this.getTime(datum, row));
      // A datum without a usable time is put where the axis places the epoch, so `x` does not
      // become NaN while there is an axis. This branch returns a text with one decimal, not a
      // number.
      return Number.isNaN(x) ? this._timeToView(new Date(0)).toFixed(1) : x;
    },

    getY(datum?: Datum | null, row?: Row): number {
      if (this._isConfigured("y")) return this._configFirst("y", datum);
      // SVG puts the baseline at `y`, so half the font size moves the letters down to the middle:
      // centre 16 and size 10 give 21.
      return this.getRowYCenter(datum, row) + this.getFontSize(datum, row) / 2;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.Text": Text;
  }
}

export default Text;
