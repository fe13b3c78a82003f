/*
 * Names the clip path of one curve, so that the rectangles which colour the areas under and over
 * 100 percent can refer to it.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../../../drawingRecords";
import type { Row } from "../../attribute";
import ClipPath from "../../ClipPath";
import curves from "./curves";

interface UlcClipPath extends Declared<typeof UlcClipPath> {}

/** Cuts the two clip rectangles to the area under their curve. */
const UlcClipPath = defineClass("vek.gantt.shape.ext.ulc.UlcClipPath").extends(
  ClipPath,
  {
    library: "vek.gantt",
  },
  {
    getHtmlClass(datum?: Datum | null, row?: Row): string {
      if (this._isConfigured("htmlClass")) return this._configFirst("htmlClass", datum);
      // Both clip rectangles put this same text into their `url(#…)`. A configured `htmlClass`
      // replaces it here but not in them.
      return curves.clipId(this, datum, row);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.ulc.UlcClipPath": UlcClipPath;
  }
}

export default UlcClipPath;
