import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";

interface ExpandChart extends Declared<typeof ExpandChart> {}

/** A button that opens or closes further charts under rows; the tooltip is the button's. */
const ExpandChart = defineClass("vek.gantt.config.ExpandChart").extends(Element, {
  library: "vek.gantt",
  properties: {
    icon: { type: "vek.ui.core.URI", defaultValue: null },
    isExpand: { type: "boolean", defaultValue: null },
    chartSchemeKeys: { type: "string[]", defaultValue: [] },
  },
});

declare global {
  interface VekTypes {
    "vek.gantt.config.ExpandChart": ExpandChart;
  }
}

export default ExpandChart;
