import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import keys from "./keys";

interface ChartScheme extends Declared<typeof ChartScheme> {}

/** How a row is drawn: how high it is, and with which shapes. */
const ChartScheme = defineClass("vek.gantt.config.ChartScheme").extends(Element, {
  library: "vek.gantt",
  properties: {
    key: { type: "string", defaultValue: null },
    name: { type: "string", defaultValue: null },
    /** In base row heights. */
    rowSpan: { type: "int", defaultValue: 1 },
    icon: { type: "vek.ui.core.URI", defaultValue: null },
    /** The default key stands for the chart's mode. */
    modeKey: { type: "string", defaultValue: keys.DEFAULT_MODE_KEY },
    haveBackground: { type: "boolean", defaultValue: false },
    backgroundClass: { type: "string" },
    shapeKeys: { type: "string[]", defaultValue: [] },
  },
});

declare global {
  interface VekTypes {
    "vek.gantt.config.ChartScheme": ChartScheme;
  }
}

export default ChartScheme;
