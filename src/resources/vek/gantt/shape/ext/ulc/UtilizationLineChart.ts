import defineClass, { type Declared } from "vek/ui/base/defineClass";
import attribute from "../../attribute";
import Group from "../../Group";

interface UtilizationLineChart extends Declared<typeof UtilizationLineChart> {}

/** The utilization of a resource as curves of percentages. Its members draw them. */
const UtilizationLineChart = defineClass("vek.gantt.shape.ext.ulc.UtilizationLineChart").extends(
  Group,
  {
    library: "vek.gantt",
  },
  {
    getEnableSelection: attribute.fixed("enableSelection", false),
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.ulc.UtilizationLineChart": UtilizationLineChart;
  }
}

export default UtilizationLineChart;
