/*
 * Shades the area under a curve from the 100 percent line down to the row's bottom. It turns the
 * inherited rectangle upside down: `y` starts at the line where the base class ends, and the
 * height is what the base class leaves over. The curve's clip path then cuts it to shape.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../../../drawingRecords";
import attribute, { type Row } from "../../attribute";
import curves from "./curves";
import UlcRectangle from "./UlcRectangle";

interface UlcUnderClipRectangle extends Declared<typeof UlcUnderClipRectangle> {}

/** The area under a curve, up to 100 percent. */
const UlcUnderClipRectangle = defineClass("vek.gantt.shape.ext.ulc.UlcUnderClipRectangle").extends(
  UlcRectangle,
  {
    library: "vek.gantt",
  },
  {
    getFill: attribute.fixed("fill", "#F2F2F2"),
    getFillOpacity: attribute.fixed("fillOpacity", 0.3),
    getStrokeOpacity: attribute.fixed("strokeOpacity", 0.3),

    getY(datum?: Datum | null, row?: Row): number {
      if (this._isConfigured("y")) return this._configFirst("y", datum);
      return curves.yOf(this, datum, row, 100);
    },

    getHeight(datum?: Datum | null, row?: Row): number {
      if (this._isConfigured("height")) return this._configFirst("height", datum);
      // The remainder below the line: with a row height of 50 and the default headroom of 25, 50 -
      // 10 = 40.
      return this._getBand(row).rowHeight - curves.depthOf(this, datum, row, 100);
    },

    getClipPath(datum?: Datum | null, row?: Row): string {
      if (this._isConfigured("clipPath")) return this._configFirst("clipPath", datum);
      // Refers to the same clip path as `UlcOverClipRectangle` does for this datum and row.
      return `url(#${curves.clipId(this, datum, row)})`;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.ulc.UlcUnderClipRectangle": UlcUnderClipRectangle;
  }
}

export default UlcUnderClipRectangle;
