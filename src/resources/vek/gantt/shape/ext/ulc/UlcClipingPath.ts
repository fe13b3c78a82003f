/*
 * Supplies the path data that bounds the area under one curve, taken from the datum's `values`.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../../../drawingRecords";
import type { Row } from "../../attribute";
import Path from "../../Path";
import curves from "./curves";

interface UlcClipingPath extends Declared<typeof UlcClipingPath> {}

/** The outline of the area under a curve, as the path of a `UlcClipPath`. */
const UlcClipingPath = defineClass("vek.gantt.shape.ext.ulc.UlcClipingPath").extends(
  Path,
  {
    library: "vek.gantt",
  },
  {
    getD(datum?: Datum | null, row?: Row): string | undefined {
      // One slice from x 10 to 30, first and last, at 100 percent in a 50 high row at y 0 gives `M
      // 10 50 L 10 10 L 30 10 L 30 50`.
      return this._checkPath("UlcClipingPath", datum, () => curves.outline(this, datum, row));
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.ulc.UlcClipingPath": UlcClipingPath;
  }
}

export default UlcClipingPath;
