/*
 * Computes the SVG path that frames a selected datum by questioning the shape it hangs under.
 * Times, transform and stroke width come from that parent, while tag, colours and the interaction
 * flags are fixed here. `getD` asks `_getOutline`, which picks a form by the parent's tag and
 * falls back on a box over the time span.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import log from "vek.util.log";
import type { Datum } from "../drawingRecords";
import isRTL from "../misc/isRTL";
import type { Getter } from "./attribute";
import attribute, { type Row } from "./attribute";
import type ClipPath from "./ClipPath";
import outlines from "./outlines";
import Path from "./Path";
import type Polygon from "./Polygon";
import type { default as Shape, Time } from "./Shape";

interface SelectedShape extends Declared<typeof SelectedShape> {}

/** The outline of a selected datum. It shares the configuration of the shape that holds it. */
const SelectedShape = defineClass("vek.gantt.shape.SelectedShape").extends(
  Path,
  {
    library: "vek.gantt",
    properties: {
      fill: { type: "string", defaultValue: "none" },
      fillOpacity: { type: "float", defaultValue: 0 },
      strokeOpacity: { type: "float", defaultValue: 0 },
      height: { type: "int", defaultValue: 15 },
    },
  },
  {
    getHeight: attribute.size("height"),

    // What the shared configuration says of these is meant for the outlined shape.
    getTag: (() => "path") as Getter<string>,
    getIsClosed: (() => false) as Getter<boolean>,
    getStroke: (() => "red") as Getter<string>,
    getFill: (() => "none") as Getter<string>,
    getEnableDnD: (() => false) as Getter<boolean>,
    getEnableSelection: (() => false) as Getter<boolean>,

    // The configuration is shared, so a value there holds for both shapes. Without one the parent
    // answers, because its class may have another default than this one.
    getIsDuration(datum?: Datum | null, _row?: Row): boolean {
      if (this._isConfigured("isDuration")) return this._configFirst("isDuration", datum);
      return this._getOutlined().getIsDuration();
    },

    getTime(datum?: Datum | null, row?: Row, ...axes: unknown[]): Time {
      return this._getOutlined().getTime(datum, row, ...axes);
    },

    getEndTime(datum?: Datum | null, row?: Row, ...axes: unknown[]): Time {
      return this._getOutlined().getEndTime(datum, row, ...axes);
    },

    getStrokeWidth(datum?: Datum | null, row?: Row): number {
      // A parent width of 0, null or NaN becomes 2, so that shapes without a stroke still get a
      // frame with some width.
      return Number(this._getOutlined().getStrokeWidth(datum, row)) || 2;
    },

    getTransform(datum?: Datum | null, row?: Row): string | null {
      return this._getOutlined().getTransform(datum, row);
    },

    getD(datum?: Datum | null, row?: Row): string | undefined {
      const path = this._getOutline(datum, row);
      if (this.isValid(path)) return path;
      log.warning(`SelectedShape generated invalid d: ${path} from the given data: ${datum}`);
      return undefined;
    },

    _getOutline(datum?: Datum | null, row?: Row): string | undefined {
      const shape = this._getOutlined();
      const stroke = this.getStrokeWidth(datum, row);
      // Calls the parent's getters by name. A null or missing result has to become NaN, since
      // `Number(null)` is 0 and would pass for a real coordinate.
      const measure = (...names: string[]) =>
        names.map((name) => Number(Reflect.get(shape, `get${name}`).call(shape, datum, row) ?? Number.NaN));
      switch (shape.getTag()) {
        case "rect":
        case "image": {
          const [x, y, width, height] = measure("X", "Y", "Width", "Height");
          // Half a stroke is added on each side: x 10, y 20, width 100, height 15 and stroke 2
          // give a box from (9, 19) to (111, 36).
          const [left, top] = [x - stroke / 2, y - stroke / 2];
          return outlines.box(left, top, left + width + stroke, top + height + stroke);
        }
        case "line": {
          const [x1, y1, x2, y2] = measure("X1", "Y1", "X2", "Y2");
          return outlines.box(Math.min(x1, x2) - stroke / 2, y1 - stroke / 2, Math.max(x1, x2) + stroke, y2 + stroke);
        }
        case "circle": {
          const [x, y, radius] = measure("Cx", "Cy", "R");
          return outlines.circle(x, y, radius);
        }
        case "path":
          return (shape as Path).getD(datum, row);
        case "clippath":
          // Only the first path is outlined; without paths the result is undefined.
          return (shape as ClipPath).getPaths()[0]?.getD(datum, row);
        case "polygon":
          return outlines.through((shape as Polygon).getPoints(datum, row), " z");
        case "polyline":
          return outlines.through((shape as Polygon).getPoints(datum, row), "");
        case "text":
          return "";
        default:
          return this._getTimeSpanBox(datum, row);
      }
    },

    _getTimeSpanBox(datum?: Datum | null, row?: Row): string {
      const shape = this._getOutlined();
      const stroke = this.getStrokeWidth(datum, row);
      const ends = [shape.getTime(datum, row), shape.getEndTime(datum, row)].map((time) => shape._timeToView(time));
      // From right to left a later time has the smaller x, so the ends swap to keep `left` on the
      // left.
      const [left, right] = isRTL() ? ends.reverse() : ends;
      // Gives undefined only for a name that is not configured, which lets `??` choose the
      // computed value. A configured null turns into 0 and is kept.
      const configured = (name: string) =>
        shape._isConfigured(name) ? Number(shape._configFirst(name, datum)) : undefined;
      const height = this.getHeight(datum, row) + stroke;
      const top = (configured("y") ?? shape.getRowYCenter(datum, row) - height / 2) - stroke / 2;
      // A span from 100 to 200, parent stroke 0 and frame stroke 2 give 100 - 0 - 1 + 2 = 101.
      const width = (configured("width") ?? right - left - shape.getStrokeWidth(datum, row) - 1) + stroke;
      // A width that is zero, negative or NaN is replaced by 2, so an end before the start cannot
      // turn the box around.
      return outlines.box(left, top, left + (width > 0 ? width : 2), top + height);
    },

    // The cast checks nothing at run time: this shape must already hang under the one it outlines
    // when a getter is called.
    _getOutlined(): Shape {
      return this.getParent() as unknown as Shape;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.SelectedShape": SelectedShape;
  }
}

export default SelectedShape;
