import type { ChartTypeName } from "vek/viz/chartTypes";
import TimeDimension from "../data/TimeDimension";

const OVER_TIME = new Map<ChartTypeName, ChartTypeName>([
  ["line", "timeseries_line"],
  ["column", "timeseries_column"],
  ["scatter", "timeseries_scatter"],
  ["bubble", "timeseries_bubble"],
  ["combination", "timeseries_combination"],
  ["dual_combination", "dual_timeseries_combination"],
]);

const ChartTypeAdapterUtils = {
  /** The type's variant with a time axis, if it has one and a dimension can go there. */
  adaptChartType(type: ChartTypeName, dimensions: object[]): ChartTypeName {
    return (dimensions.some((dimension) => dimension instanceof TimeDimension) && OVER_TIME.get(type)) || type;
  },
};

export default ChartTypeAdapterUtils;
