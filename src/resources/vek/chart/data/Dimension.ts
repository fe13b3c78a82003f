import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import ChartUtils from "../utils/ChartUtils";

interface Dimension extends Declared<typeof Dimension> {}

/** A property that tells the records of a chart apart: a country, a product. */
const Dimension = defineClass("vek.chart.data.Dimension").extends(
  Element,
  {
    library: "vek.chart",
    properties: {
      /** Of the records' property. */
      name: { type: "string" },
      label: { type: "string" },
      /** Gets the value and, if there is a `textProperty`, the text; gives what is shown. */
      textFormatter: { type: "function" },
      /** The records' property that is shown in place of the value, while `displayText` is on. */
      textProperty: { type: "string" },
      displayText: { type: "boolean", defaultValue: true },
      /** "category", "category2" or "series". */
      role: { type: "string", defaultValue: "category" },
    },
  },
  {
    setLabel: ChartUtils.makeNotifyParentProperty("label"),
    setTextFormatter: ChartUtils.makeNotifyParentProperty<unknown>("textFormatter"),
    setTextProperty: ChartUtils.makeNotifyParentProperty("textProperty"),
    setDisplayText: ChartUtils.makeNotifyParentProperty<boolean>("displayText"),
    setRole: ChartUtils.makeRoleSetter("Dimension", ["category", "category2", "series"]),

    /** The `textProperty`, if it is to be shown. */
    _getShownText(): string | undefined {
      return (this.getDisplayText() && this.getTextProperty()) || undefined;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.chart.data.Dimension": Dimension;
  }
}

export default Dimension;
