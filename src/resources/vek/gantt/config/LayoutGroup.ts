import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ToolbarGroup from "./ToolbarGroup";

interface LayoutGroup extends Declared<typeof LayoutGroup> {}

/** The controls that add and remove charts, and turn their arrangement. */
const LayoutGroup = defineClass("vek.gantt.config.LayoutGroup").extends(ToolbarGroup, {
  library: "vek.gantt",
  properties: {
    /** Emphasizes the orientation button. */
    enableRichStyle: { type: "boolean", defaultValue: true },
  },
});

declare global {
  interface VekTypes {
    "vek.gantt.config.LayoutGroup": LayoutGroup;
  }
}

export default LayoutGroup;
