/*
 * Declares an abstract control with one string property, text, which is empty by default. Its
 * renderer is null, so the drawing is left to subclasses.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "./Control";

interface TooltipBase extends Declared<typeof TooltipBase> {}

/** Base class of tooltips that are more than a text. */
const TooltipBase = defineClass("vek.ui.core.TooltipBase").extends(
  Control,
  {
    library: "vek.ui.core",
    abstract: true,
    properties: { text: { type: "string", defaultValue: "" } },
  },
  {
    renderer: null,
  },
);

declare global {
  interface VekTypes {
    "vek.ui.core.TooltipBase": TooltipBase;
  }
}

export default TooltipBase;
