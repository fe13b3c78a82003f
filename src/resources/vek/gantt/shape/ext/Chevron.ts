/*
 * Draws a bar with a notched tail and a pointed head between a datum's start and end. `getD`
 * gathers positions and scaled sizes and passes them to `getDString`, which turns them into a
 * closed path of relative steps. The reading direction, stored by `init`, decides which way the
 * head points.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../../drawingRecords";
import getText from "../../getText";
import isRTL from "../../misc/isRTL";
import attribute, { type Row } from "../attribute";
import Path from "../Path";

/**
 * Positions are in view pixels, and the start is the larger x when time runs to the left. Lengths
 * are unsigned; `getDString` gives them their direction.
 */
type ChevronMeasures = Record<
  "nStartOriginalX" | "nEndOriginalX" | "nTailLength" | "nHeadLength" | "nHeight" | "nRowYCenter",
  number
>;

interface Chevron extends Declared<typeof Chevron> {
  _isRTL: boolean;
}

/** A bar that points in the direction of time. */
const Chevron = defineClass("vek.gantt.shape.ext.Chevron").extends(
  Path,
  {
    library: "vek.gantt",
    properties: {
      isClosed: { type: "boolean", defaultValue: true },
      isDuration: { type: "boolean", defaultValue: true },
      headLength: { type: "number", defaultValue: 5 },
      tailLength: { type: "number", defaultValue: 5 },
      height: { type: "number", defaultValue: 15 },
    },
  },
  {
    getHeadLength: attribute.size("headLength"),
    getTailLength: attribute.size("tailLength"),
    getHeight: attribute.size("height"),

    init() {
      this.setAriaLabel(getText("ARIA_CHEVRON"));
      this._isRTL = isRTL();
    },

    getD(datum?: Datum | null, row?: Row): string | undefined {
      return this._checkPath("Chevron", datum, () => {
        return this.getDString({
          nStartOriginalX: this._timeToView(this.getTime(datum, row)),
          nEndOriginalX: this._timeToView(this.getEndTime(datum, row)),
          nTailLength: this.getTailLength(datum, row),
          nHeadLength: this.getHeadLength(datum, row),
          nHeight: this.getHeight(datum, row),
          nRowYCenter: this.getRowYCenter(datum, row),
        });
      });
    },

    // Start 100, end 200, head and tail 5, height 15 and centre 50 give a body of 95. The path
    // runs from the notch (105, 50) over (100, 42.5), (195, 42.5), the tip (200, 50), (195, 57.5)
    // and (100, 57.5).
    getDString(measures: ChevronMeasures): string {
      const { nStartOriginalX: start, nEndOriginalX: end, nTailLength, nHeadLength, nHeight, nRowYCenter } = measures;
      const ahead = this._isRTL ? -1 : 1;
      const room = ahead * (end - start) - nHeadLength;
      // A span no longer than the head keeps a body of 1, as a negative length would make the
      // outline cross itself.
      const length = room <= 0 ? 1 : room;
      const notch = start + ahead * (length === 1 ? 1 : nTailLength);
      const [tail, body, head, half] = [ahead * nTailLength, ahead * length, ahead * nHeadLength, nHeight / 2];
      return `m ${notch} ${nRowYCenter} l ${-tail} ${-half} l ${body} 0 l ${head} ${half} l ${-head} ${half} l ${-body} 0 z`;
    },

    // The width can be 0 because `_getExtent` takes both ends of a duration from its times; only
    // the height is used there.
    _getMarkSize(datum?: Datum | null, row?: Row): number[] {
      return [0, this.getHeight(datum, row)];
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.Chevron": Chevron;
  }
}

export default Chevron;
