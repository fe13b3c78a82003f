import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";

interface ToolbarSeparator extends Declared<typeof ToolbarSeparator> {}

/** A line between groups of a toolbar's children. */
const ToolbarSeparator = defineClass("vek.m.ToolbarSeparator").extends(Control, { library: "vek.m" });

declare global {
  interface VekTypes {
    "vek.m.ToolbarSeparator": ToolbarSeparator;
  }
}

export default ToolbarSeparator;
