/*
 * Places a picture on a datum's row so that its middle falls on a point in time. The corner is
 * derived from that centre and the picture's size, so the position getters call the size getters.
 * A configured corner is used as it is, without taking off half the size.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../drawingRecords";
import getText from "../getText";
import isRTL from "../misc/isRTL";
import attribute, { type Row } from "./attribute";
import Shape from "./Shape";

interface Image extends Declared<typeof Image> {}

/** A picture, centred on the left end of its datum. */
const Image = defineClass("vek.gantt.shape.Image").extends(
  Shape,
  {
    library: "vek.gantt",
    properties: {
      tag: { type: "string", defaultValue: "image" },
      image: { type: "string" },
      x: { type: "number" },
      y: { type: "number" },
      width: { type: "number", defaultValue: 20 },
      height: { type: "number", defaultValue: 20 },
    },
  },
  {
    getImage: attribute.plain<string>("image"),
    getWidth: attribute.size("width"),
    getHeight: attribute.size("height"),

    init() {
      this.setAriaLabel(getText("ARIA_IMAGE"));
    },

    getX(datum?: Datum | null, row?: Row): number {
      if (this._isConfigured("x")) return this._configFirst("x", datum);
      // The last argument asks for the centre at the end time. On a right-to-left page the end of
      // a duration is its left end.
      const [x] = this._getCenter(datum, row, isRTL() && this.getIsDuration(datum, row) === true);
      // A centre that is missing or NaN counts as 0, so a picture 20 wide would then start at -10.
      return (x || 0) - this.getWidth(datum, row) / 2;
    },

    getY(datum?: Datum | null, row?: Row): number {
      if (this._isConfigured("y")) return this._configFirst("y", datum);
      return this.getRowYCenter(datum, row) - this.getHeight(datum, row) / 2;
    },

    _getMarkSize(datum?: Datum | null, row?: Row): number[] {
      return [this.getWidth(datum, row), this.getHeight(datum, row)];
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.Image": Image;
  }
}

export default Image;
