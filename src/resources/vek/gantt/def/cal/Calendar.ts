import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { ShapeOwner } from "../../drawingRecords";
import bindWhole from "../bindWhole";
import DefBase from "../DefBase";
import type { IntervalNode } from "./TimeInterval";

export interface CalendarNode {
  id: string;
  x: number;
  y: number;
  width: number;
  timeIntervals: (IntervalNode & { fill: string })[];
}

interface Calendar extends Declared<typeof Calendar> {}

/** Times of no work. The chart makes a pattern of them, which calendar shapes are filled with. */
const Calendar = defineClass("vek.gantt.def.cal.Calendar").extends(
  DefBase,
  {
    library: "vek.gantt",
    properties: {
      key: { type: "string", defaultValue: "calendar" },
      backgroundColor: { type: "vek.gantt.ValueSVGPaintServer", defaultValue: "#e5e5e5" },
    },
    defaultAggregation: "timeIntervals",
    aggregations: {
      timeIntervals: { type: "vek.gantt.def.cal.TimeInterval", singularName: "timeInterval", bindable: "bindable" },
    },
  },
  {
    _bindAggregation: bindWhole,

    generateRefId(): string {
      return `${this._getChart()?.getId() ?? ""}_${this.getKey()}`;
    },

    /** The intervals that reach into the drawn band. */
    getDefNode(): CalendarNode {
      const band = this._getChart()?._oStatusSet;
      const [left, right] = band?.aViewBoundary ?? [];
      const times = band?.aTimeBoundary?.map(Number);
      const fill = this.getBackgroundColor();
      const timeIntervals = this.getTimeIntervals()
        .filter((interval) => !times || interval._overlaps(Math.min(...times), Math.max(...times)))
        .map((interval) => ({ ...interval.getDefNode(), fill }));
      return {
        id: this.generateRefId(),
        x: 0,
        y: 0,
        width: right === undefined ? 1 : right - (left ?? 0),
        timeIntervals,
      };
    },

    _getChart(): ShapeOwner | undefined {
      return (this.getParent()?.getParent() ?? undefined) as ShapeOwner | undefined;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.def.cal.Calendar": Calendar;
  }
}

export default Calendar;
