import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import type Chart from "../Chart";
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
      /** The name of the chart's dimension that holds the unit; without it, an analytical query gives that by itself. */
      unitBinding: { type: "string" },
      /** The format string of its labels and tooltips. */
      valueFormat: { type: "string", defaultValue: null },
      /** "axis1" to "axis4". */
      role: { type: "string", defaultValue: "axis1" },
    },
  },
  {
    /** Where the app names none, the query says which property has the unit. Without it, pounds and euros would be added up. */
    _getUnitName(): string | undefined {
      return this.getUnitBinding() || (this.getParent() as Chart | null)?._getUnitInQuery?.(this.getName());
    },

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
