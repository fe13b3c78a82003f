import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";

interface FixFlex extends Declared<typeof FixFlex> {}

/** Fills its container with a part that is as large as its content, and one that takes the rest and scrolls. */
const FixFlex = defineClass("vek.ui.layout.FixFlex").extends(Control, {
  library: "vek.ui.layout",
  properties: {
    vertical: { type: "boolean", defaultValue: true },
    fixFirst: { type: "boolean", defaultValue: true },
    fixContentSize: { type: "vek.ui.core.CSSSize", defaultValue: "auto" },
    /** In pixels. With less room than that for the flexible part, both parts scroll together. */
    minFlexSize: { type: "int", defaultValue: 0 },
  },
  aggregations: { fixContent: { singularName: "fixContent" }, flexContent: { multiple: false } },
});

declare global {
  interface VekTypes {
    "vek.ui.layout.FixFlex": FixFlex;
  }
}

export default FixFlex;
