import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ToolbarGroup from "./ToolbarGroup";

interface ModeGroup extends Declared<typeof ModeGroup> {}

/** The buttons that choose the mode. */
const ModeGroup = defineClass("vek.gantt.config.ModeGroup").extends(ToolbarGroup, {
  library: "vek.gantt",
  properties: {
    modeKeys: { type: "string[]", defaultValue: [] },
  },
});

declare global {
  interface VekTypes {
    "vek.gantt.config.ModeGroup": ModeGroup;
  }
}

export default ModeGroup;
