import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../../../drawingRecords";
import attribute, { type Row } from "../../attribute";
import Polygon from "../../Polygon";
import periods, { type Step } from "./periods";

interface UbcPolygon extends Declared<typeof UbcPolygon> {}

/** An area of a utilization bar chart. The scale ends `maxExceedCapacity` percent above the largest supply. */
const UbcPolygon = defineClass("vek.gantt.shape.ext.ubc.UbcPolygon").extends(
  Polygon,
  {
    library: "vek.gantt",
    abstract: true,
  },
  {
    getEnableSelection: attribute.fixed("enableSelection", false),

    /** The base line. */
    _getMaxY(_datum?: Datum | null, row?: Row): number {
      const { y, rowHeight } = this._getBand(row);
      return y + rowHeight - 1;
    },

    _getMaxTotal(datum?: Datum | null): number {
      return periods.largestSupply(datum);
    },

    _getmaxExceedCap(datum?: Datum | null, largestSupply?: number): number {
      const percent = this._isConfigured("maxExceedCapacity")
        ? Number(this._configFirst("maxExceedCapacity", datum))
        : 25;
      return ((largestSupply ?? this._getMaxTotal(datum)) * percent) / 100;
    },

    /** The top of the scale. */
    _getMaxTotalRevised(datum?: Datum | null): number {
      const largestSupply = this._getMaxTotal(datum);
      return largestSupply + this._getmaxExceedCap(datum, largestSupply);
    },

    /** Gives the y of a value; what exceeds the scale stays at the row's top. */
    _getScale(datum?: Datum | null, row?: Row): (value: number) => number {
      const baseline = this._getMaxY(datum, row);
      const top = this._getMaxTotalRevised(datum);
      const height = this._getBand(row).rowHeight - 1;
      return (value) => baseline - Math.min(value / top, 1) * height;
    },

    /** The area between the base line and each step's value. */
    _getStepPoints(datum: Datum | null | undefined, row: Row | undefined, valueOfStep: (step: Step) => number): string {
      const steps = periods.steps(this, datum);
      const last = steps.at(-1);
      if (!last) return "";
      const scale = this._getScale(datum, row);
      const level = (step: Step) => scale(valueOfStep(step)).toFixed(1);
      const baseline = this._getMaxY(datum, row);
      const tops = steps.map((step) => `${step.left},${level(step)} ${step.right},${level(step)} `);
      return `${steps[0].left},${baseline} ${tops.join("")}${last.left},${level(last)} ${last.left},${baseline} `;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.ubc.UbcPolygon": UbcPolygon;
  }
}

export default UbcPolygon;
