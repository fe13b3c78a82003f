/*
 * Defines a toolbar group that adds a list of expand buttons and two display flags to what it
 * inherits. At runtime the list is declared as plain objects; that they are ExpandChart elements
 * is known to the type checker only.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ExpandChart from "./ExpandChart";
import ToolbarGroup from "./ToolbarGroup";

interface ExpandChartGroup extends Declared<typeof ExpandChartGroup> {}

/** The buttons that open and close further charts under rows. */
const ExpandChartGroup = defineClass("vek.gantt.config.ExpandChartGroup").extends(ToolbarGroup, {
  library: "vek.gantt",
  properties: {
    expandCharts: { type: "object[]" as Holding<ExpandChart[]>, defaultValue: [] },
    /** Emphasizes the buttons that open. */
    enableRichType: { type: "boolean" },
    showArrowText: { type: "boolean" },
  },
});

declare global {
  interface VekTypes {
    "vek.gantt.config.ExpandChartGroup": ExpandChartGroup;
  }
}

export default ExpandChartGroup;
