/*
 * Prepares the data for a group of utilization shapes: it copies each datum and, for bulk drawing,
 * cuts the copy's period lists to the chart's time boundary. The boundary's two times are searched
 * in the period list, and the indexes found are then applied to the lists of the member shapes
 * too. These lists must therefore run parallel to the period list.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import script from "vek.util.script";
import type { Datum } from "../../../drawingRecords";
import attribute from "../../attribute";
import Group from "../../Group";
import periods from "./periods";

interface UtilizationBarChart extends Declared<typeof UtilizationBarChart> {}

/** Supply and demand of a resource, period by period. Its members draw them; it cuts their data to the drawn band. */
const UtilizationBarChart = defineClass("vek.gantt.shape.ext.ubc.UtilizationBarChart").extends(
  Group,
  {
    library: "vek.gantt",
  },
  {
    getEnableSelection: attribute.fixed("enableSelection", false),
    getIsBulk: attribute.fixed("isBulk", true),

    /** Copies of the data; the model's own stay as they are. */
    filterValidData(data?: Datum[] | null): Datum[] {
      return (data ?? []).map((datum) => {
        // The copy has to be deep, because cutting writes into a nested record.
        const copy = script.deepExtend({}, datum) as Datum;
        if (this.getIsBulk(datum)) this._cutToBand(copy);
        return copy;
      });
    },

    _cutToBand(datum: Datum): void {
      const listName = this.getArrayAttribute(datum);
      const startName = this.getTimeFilterAttribute(datum);
      const endName = this.getEndTimeFilterAttribute(datum);
      const times = this.mChartInstance?._oStatusSet?.aTimeBoundary;
      // Whenever the cut cannot be worked out, here or below, the copy keeps its full lists.
      if (!listName || !startName || !endName || !times || times[0] > times[1]) return;
      const record = Object.values(datum).find((value) => !Array.isArray(value) && isFilled(value?.[listName]));
      if (!record) return;

      const list: Datum[] = record[listName];
      const first = this._binarySearchElement(times[0], list, startName, endName);
      // The second search starts from the first hit, and is skipped if there was none.
      const last = first < 0 ? -1 : this._binarySearchElement(times[1], list, startName, endName, first);
      if (last < 0 || last < first) return;
      // One period before the first hit is kept if there is one. Hits at 3 and 5 give start 2, so
      // drawData holds periods 2 to 6 and the shapes' lists 2 to 5.
      const start = Math.max(first - 1, 0);
      // A step ends where the next period starts, so one more is needed.
      record.drawData = list.slice(start, last + 2);
      // The set matters: shapes may share a data name, and a second slice of the same list would
      // drop further periods.
      for (const name of new Set(this.getShapes().map((shape) => shape.mShapeConfig?.getShapeDataName()))) {
        if (name && isFilled(datum[name])) datum[name] = datum[name].slice(start, last + 1);
      }
    },

    _binarySearchElement: periods.search,
  },
);

/**
 * May stand below the class because it is read only when the methods run, after the module has
 * been evaluated.
 */
const isFilled = (list: unknown) => Array.isArray(list) && list.length > 0;

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.ubc.UtilizationBarChart": UtilizationBarChart;
  }
}

export default UtilizationBarChart;
