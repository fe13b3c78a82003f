/*
 * Paints the part of the row above 100 percent red, cut by the curve's clip path. The rectangle
 * itself spans the whole band, so without the clip the entire strip would be red, not just the
 * peaks.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../../../drawingRecords";
import attribute, { type Row } from "../../attribute";
import curves from "./curves";
import UlcRectangle from "./UlcRectangle";

interface UlcOverClipRectangle extends Declared<typeof UlcOverClipRectangle> {}

/** Where a curve exceeds 100 percent. */
const UlcOverClipRectangle = defineClass("vek.gantt.shape.ext.ulc.UlcOverClipRectangle").extends(
  UlcRectangle,
  {
    library: "vek.gantt",
  },
  {
    getFill: attribute.fixed("fill", "#FF0000"),

    getClipPath(datum?: Datum | null, row?: Row): string {
      if (this._isConfigured("clipPath")) return this._configFirst("clipPath", datum);
      // Has to be built by the same `clipId` as the name of the `UlcClipPath`.
      return `url(#${curves.clipId(this, datum, row)})`;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.ulc.UlcOverClipRectangle": UlcOverClipRectangle;
  }
}

export default UlcOverClipRectangle;
