import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import keys from "./keys";

interface GanttChartLayout extends Declared<typeof GanttChartLayout> {}

/** One chart of a container layout. */
const GanttChartLayout = defineClass("vek.gantt.config.GanttChartLayout").extends(Element, {
  library: "vek.gantt",
  properties: {
    ganttChartSize: { type: "vek.ui.core.CSSSize", defaultValue: null },
    activeModeKey: { type: "string", defaultValue: keys.DEFAULT_MODE_KEY },
    hierarchyKey: { type: "string", defaultValue: keys.DEFAULT_HIERARCHY_KEY },
  },
});

declare global {
  interface VekTypes {
    "vek.gantt.config.GanttChartLayout": GanttChartLayout;
  }
}

export default GanttChartLayout;
