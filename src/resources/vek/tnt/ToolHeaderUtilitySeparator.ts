/*
 * Defines a control whose render method writes nothing, so it can take a place among a header's
 * controls without adding an element to the page.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";

interface ToolHeaderUtilitySeparator extends Declared<typeof ToolHeaderUtilitySeparator> {}

/** Marks where a tool header's utilities begin. It has no markup. */
const ToolHeaderUtilitySeparator = defineClass("vek.tnt.ToolHeaderUtilitySeparator").extends(
  Control,
  { library: "vek.tnt" },
  { renderer: { render() {} } },
);

declare global {
  interface VekTypes {
    "vek.tnt.ToolHeaderUtilitySeparator": ToolHeaderUtilitySeparator;
  }
}

export default ToolHeaderUtilitySeparator;
