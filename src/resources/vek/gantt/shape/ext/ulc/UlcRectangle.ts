/*
 * Abstract base of the chart's rectangles. Left edge, top and width follow the drawn band, while
 * the height ends at the 100 percent line; subclasses replace what differs for them.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../../../drawingRecords";
import acrossBand from "../../acrossBand";
import type { Row } from "../../attribute";
import Rectangle from "../../Rectangle";
import curves from "./curves";

interface UlcRectangle extends Declared<typeof UlcRectangle> {}

/** The part of the row above 100 percent, across the drawn band. */
const UlcRectangle = defineClass("vek.gantt.shape.ext.ulc.UlcRectangle").extends(
  Rectangle,
  {
    library: "vek.gantt",
    abstract: true,
  },
  {
    getX: acrossBand.left("x"),
    getY: acrossBand.top(),
    getWidth: acrossBand.width(),

    getHeight(datum?: Datum | null, row?: Row): number {
      if (this._isConfigured("height")) return this._configFirst("height", datum);
      // With a row height of 50 and the default headroom of 25, this is 50 * 25 / 125 = 10.
      return curves.depthOf(this, datum, row, 100);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.ulc.UlcRectangle": UlcRectangle;
  }
}

export default UlcRectangle;
