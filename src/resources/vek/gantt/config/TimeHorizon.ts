import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import Format from "../misc/Format";

interface TimeHorizon extends Declared<typeof TimeHorizon> {}

/** A range of time. It takes timestamps or dates, and keeps timestamps. */
const TimeHorizon = defineClass("vek.gantt.config.TimeHorizon").extends(
  Element,
  {
    library: "vek.gantt",
    properties: {
      startTime: { type: "string", _isPlain: true },
      endTime: { type: "string", _isPlain: true },
    },
  },
  {
    setStartTime(time?: string | Date | null) {
      return this.setProperty("startTime", Format.toTimestamp(time));
    },

    setEndTime(time?: string | Date | null) {
      return this.setProperty("endTime", Format.toTimestamp(time));
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.config.TimeHorizon": TimeHorizon;
  }
}

export default TimeHorizon;
