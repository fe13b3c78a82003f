/*
 * Provides the tooltip for one slice of time. The datum's `from` and `to` set its horizontal
 * extent, and the title is put together from the configured curves, each of which names the
 * datum's field with its value.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../../../drawingRecords";
import isRTL from "../../../misc/isRTL";
import acrossBand from "../../acrossBand";
import attribute, { type Row } from "../../attribute";
import curves from "./curves";
import UlcRectangle from "./UlcRectangle";

interface UlcTooltipRectangle extends Declared<typeof UlcTooltipRectangle> {}

/** Lies unseen over one slice of time; its tooltip lists every curve's value. */
const UlcTooltipRectangle = defineClass("vek.gantt.shape.ext.ulc.UlcTooltipRectangle").extends(
  UlcRectangle,
  {
    library: "vek.gantt",
  },
  {
    getFillOpacity: attribute.fixed("fillOpacity", 0),
    getStrokeOpacity: attribute.fixed("strokeOpacity", 0),
    getHeight: acrossBand.height(),

    getX(datum?: Datum | null, _row?: Row): number {
      if (this._isConfigured("x")) return this._configFirst("x", datum);
      // From right to left, the later time lies further left, so `to` marks the left edge. A
      // position that is NaN becomes 0.
      return this._timeToView(isRTL() ? datum?.to : datum?.from) || 0;
    },

    getWidth(datum?: Datum | null, _row?: Row): number {
      if (this._isConfigured("width")) return this._configFirst("width", datum);
      // The difference is negative from right to left, hence the absolute value.
      return Math.abs(this._timeToView(datum?.to) - this._timeToView(datum?.from)) || 0;
    },

    getTitle(datum?: Datum | null, _row?: Row): string {
      if (this._isConfigured("title")) return this._configFirst("title", datum);
      const lines = Object.values(curves.configured(this)).map((curve) => {
        const ratio = curve && datum?.[curve.ratioAttribute];
        // Tests for missing values only, so a ratio of 0 is still listed.
        if (!curve || ratio === undefined || ratio === null) return "";
        // A ratio may be a plain number, an object with `value`, or a pair: `{ previous: 80, next:
        // 120 }` reads `80-120%`.
        const value = ratio.previous === undefined ? (ratio.value ?? ratio) : `${ratio.previous}-${ratio.next}`;
        // An object without a usable `value` is left out rather than printed as `[object Object]`.
        return typeof value === "object" ? "" : `${curve.name}\t${value}%\n`;
      });
      return lines.join("");
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.ulc.UlcTooltipRectangle": UlcTooltipRectangle;
  }
}

export default UlcTooltipRectangle;
