import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import ChartUtils from "../utils/ChartUtils";

interface Measure extends Declared<typeof Measure> {}

/** A number of each record of a chart. */
const Measure = defineClass("vek.chart.data.Measure").extends(
  Element,
  {
    library: "vek.chart",
    properties: {
      /** Of the records' property. */
      name: { type: "string" },
      label: { type: "string" },
      /** The name of the chart's dimension that holds the unit. */
      unitBinding: { type: "string" },
      /** The format string of its labels and tooltips. */
      valueFormat: { type: "string", defaultValue: null },
      /** "axis1" to "axis4". */
      role: { type: "string", defaultValue: "axis1" },
    },
  },
  {
    setLabel: ChartUtils.makeNotifyParentProperty("label"),
    setUnitBinding: ChartUtils.makeNotifyParentProperty("unitBinding"),
    setValueFormat: ChartUtils.makeNotifyParentProperty("valueFormat"),
    setRole: ChartUtils.makeRoleSetter("Measure", ["axis1", "axis2", "axis3", "axis4"]),
  },
);

declare global {
  interface VekTypes {
    "vek.chart.data.Measure": Measure;
  }
}

export default Measure;
