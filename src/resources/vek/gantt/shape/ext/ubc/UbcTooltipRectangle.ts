/*
 * Covers one period with a fully transparent rectangle whose title compares supply and demand.
 * Opacity plays no part in SVG hit testing, so the rectangle can react to the pointer while
 * unseen. Each of the getters written out here prefers a configured value.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../../../drawingRecords";
import getText from "../../../getText";
import isRTL from "../../../misc/isRTL";
import acrossBand from "../../acrossBand";
import attribute, { type Row } from "../../attribute";
import Rectangle from "../../Rectangle";
import periods from "./periods";

interface UbcTooltipRectangle extends Declared<typeof UbcTooltipRectangle> {}

/** Lies unseen over one period, and carries its tooltip. */
const UbcTooltipRectangle = defineClass("vek.gantt.shape.ext.ubc.UbcTooltipRectangle").extends(
  Rectangle,
  {
    library: "vek.gantt",
  },
  {
    getEnableSelection: attribute.fixed("enableSelection", false),
    getFillOpacity: attribute.fixed("fillOpacity", 0),
    getStrokeOpacity: attribute.fixed("strokeOpacity", 0),
    getY: acrossBand.top(),

    getX(datum?: Datum | null, _row?: Row): number | string {
      if (this._isConfigured("x")) return this._configFirst("x", datum);
      // The left edge is the start date, or from right to left the end date, with the start date
      // as fallback.
      return periods.position(this, isRTL() ? (datum?.end_date ?? datum?.start_date) : datum?.start_date);
    },

    getWidth(datum?: Datum | null, _row?: Row): number {
      if (this._isConfigured("width")) return this._configFirst("width", datum);
      // From right to left the end has the smaller coordinate, hence the absolute value. A
      // difference of 0 or NaN becomes 1, so that the period still has some width.
      return Math.abs(this._timeToView(datum?.end_date) - this._timeToView(datum?.start_date)) || 1;
    },

    getHeight(datum?: Datum | null, row?: Row): number {
      if (this._isConfigured("height")) return this._configFirst("height", datum);
      return this._getBand(row).rowHeight - 1;
    },

    getTitle(datum?: Datum | null, _row?: Row): string {
      if (this._isConfigured("title")) return this._configFirst("title", datum);
      // Missing or non-numeric values count as 0.
      const [supply, demand] = [Number(datum?.supply) || 0, Number(datum?.demand) || 0];
      // Rounding keeps 0.3 - 0.1 from showing as 0.19999999999999998.
      const excess = Number((demand - supply).toPrecision(12));
      // Supply 10 and demand 12 add the second text with an excess of 2. With demand 8 the excess
      // is -2 and only the first text appears.
      return getText("TLTP_CAPACITY", [supply, demand]) + (excess > 0 ? getText("TLTP_OVER_CAPACITY", [excess]) : "");
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.ubc.UbcTooltipRectangle": UbcTooltipRectangle;
  }
}

export default UbcTooltipRectangle;
