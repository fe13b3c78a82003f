import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";

interface ToolbarSpacer extends Declared<typeof spacerClass> {}

const spacerClass = defineClass("vek.m.ToolbarSpacer").extends(Control, {
  library: "vek.m",
  properties: { width: { type: "vek.ui.core.CSSSize", group: "Appearance" } },
});

/** A gap in a toolbar. Without a width it takes the space that is free. */
const ToolbarSpacer = Object.assign(spacerClass, { flexClass: "vekMTBSpacerFlex" });

declare global {
  interface VekTypes {
    "vek.m.ToolbarSpacer": ToolbarSpacer;
  }
}

export default ToolbarSpacer;
