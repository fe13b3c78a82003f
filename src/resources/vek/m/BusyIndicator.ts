/*
 * Declares an indicator with text, text direction and dot size as plain settings, and adds no
 * behaviour of its own: the members object is empty. Labels can be tied to it by ariaLabelledBy;
 * the look is left to its renderer.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import "./library";

interface BusyIndicator extends Declared<typeof BusyIndicator> {}

/** Shows that something is under way, and blocks nothing. */
const BusyIndicator = defineClass("vek.m.BusyIndicator").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      text: { type: "string" },
      textDirection: { type: "vek.ui.core.TextDirection", defaultValue: "Inherit" },
      /** Of one dot. */
      size: { type: "vek.ui.core.CSSSize" },
    },
    associations: { ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" } },
  },
  {},
);

declare global {
  interface VekTypes {
    "vek.m.BusyIndicator": BusyIndicator;
  }
}

export default BusyIndicator;
