import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";

interface ToolbarScheme extends Declared<typeof ToolbarScheme> {}

/** What a toolbar holds. Of two groups at one position, the one declared later is shown. */
const ToolbarScheme = defineClass("vek.gantt.config.ToolbarScheme").extends(Element, {
  library: "vek.gantt",
  properties: {
    key: { type: "string", defaultValue: null },
    sourceSelect: { type: "vek.gantt.config.ToolbarGroup", defaultValue: null },
    layout: { type: "vek.gantt.config.LayoutGroup", defaultValue: null },
    customToolbarItems: { type: "vek.gantt.config.ToolbarGroup", defaultValue: null },
    expandChart: { type: "vek.gantt.config.ExpandChartGroup", defaultValue: null },
    expandTree: { type: "vek.gantt.config.ToolbarGroup", defaultValue: null },
    timeZoom: { type: "vek.gantt.config.ToolbarGroup", defaultValue: null },
    legend: { type: "vek.gantt.config.ToolbarGroup", defaultValue: null },
    settings: { type: "vek.gantt.config.SettingGroup", defaultValue: null },
    mode: { type: "vek.gantt.config.ModeGroup", defaultValue: null },
    toolbarDesign: { type: "string", defaultValue: "Auto" },
  },
});

declare global {
  interface VekTypes {
    "vek.gantt.config.ToolbarScheme": ToolbarScheme;
  }
}

export default ToolbarScheme;
