import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import "vek/m/library";

interface ToolbarGroup extends Declared<typeof ToolbarGroup> {}

/** A run of controls in a toolbar. */
const ToolbarGroup = defineClass("vek.gantt.config.ToolbarGroup").extends(Element, {
  library: "vek.gantt",
  properties: {
    /** The side and the number on it, counted from the outer edge: "L1", "R2". */
    position: { type: "string", defaultValue: null },
    overflowPriority: { type: "vek.m.OverflowToolbarPriority", defaultValue: "Low" },
  },
});

declare global {
  interface VekTypes {
    "vek.gantt.config.ToolbarGroup": ToolbarGroup;
  }
}

export default ToolbarGroup;
