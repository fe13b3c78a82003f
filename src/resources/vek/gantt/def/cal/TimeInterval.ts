import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { ShapeOwner } from "../../drawingRecords";
import Format from "../../misc/Format";
import isRTL from "../../misc/isRTL";
import DefBase from "../DefBase";

export interface IntervalNode {
  x?: number;
  y: number;
  width?: number;
}

interface TimeInterval extends Declared<typeof TimeInterval> {}

/** A time of no work. It takes timestamps or dates, and keeps timestamps. */
const TimeInterval = defineClass("vek.gantt.def.cal.TimeInterval").extends(
  DefBase,
  {
    library: "vek.gantt",
    properties: {
      startTime: { type: "string", defaultValue: null, _isPlain: true },
      endTime: { type: "string", defaultValue: null, _isPlain: true },
    },
  },
  {
    setStartTime(time?: string | Date | null) {
      return this.setProperty("startTime", Format.toTimestamp(time));
    },

    setEndTime(time?: string | Date | null) {
      return this.setProperty("endTime", Format.toTimestamp(time));
    },

    getDefNode(): IntervalNode {
      const chart = this.getParent()?.getParent()?.getParent() as Partial<ShapeOwner> | null | undefined;
      const axis = chart?.getAxisTime?.();
      if (!axis) return { y: 0 };
      const ends = this._getDates().map((date) => axis.timeToView(date));
      const [left, right] = isRTL() ? ends.reverse() : ends;
      return { x: left, y: 0, width: Math.max(right - left, 0) };
    },

    _overlaps(from: number, to: number): boolean {
      const [start, end] = this._getDates();
      return start !== null && end !== null && start.getTime() < to && end.getTime() > from;
    },

    _getDates(): (Date | null)[] {
      return [this.getStartTime(), this.getEndTime()].map(Format.ketraTimestampToDate);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.def.cal.TimeInterval": TimeInterval;
  }
}

export default TimeInterval;
