import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ChartUtils from "../utils/ChartUtils";
import Dimension from "./Dimension";

interface TimeDimension extends Declared<typeof TimeDimension> {}

/** A dimension whose values are days. Where the type of chart allows, it gets a time axis. */
const TimeDimension = defineClass("vek.chart.data.TimeDimension").extends(
  Dimension,
  {
    library: "vek.chart",
    properties: {
      /** A value of `vek.chart.TimeUnitType`. */
      timeUnit: { type: "string" },
    },
  },
  { setTimeUnit: ChartUtils.makeNotifyParentProperty("timeUnit") },
);

declare global {
  interface VekTypes {
    "vek.chart.data.TimeDimension": TimeDimension;
  }
}

export default TimeDimension;
