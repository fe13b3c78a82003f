/*
 * Holds the settings of one item and draws nothing itself. FlexBoxRenderer makes classes of the
 * alignment, background and style class, while FlexBoxStylingHelper makes inline styles of the
 * order, factors and sizes.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import LayoutData from "vek/ui/core/LayoutData";

interface FlexItemData extends Declared<typeof FlexItemData> {}

/** How a flex box places one of its items. The item's wrapper carries the id of this object. */
const FlexItemData = defineClass("vek.m.FlexItemData").extends(LayoutData, {
  library: "vek.m",
  properties: {
    alignSelf: { type: "vek.m.FlexAlignSelf", defaultValue: "Auto" },
    order: { type: "int", defaultValue: 0 },
    growFactor: { type: "float", defaultValue: 0 },
    shrinkFactor: { type: "float", defaultValue: 1 },
    baseSize: { type: "vek.ui.core.CSSSize" },
    minHeight: { type: "vek.ui.core.CSSSize" },
    maxHeight: { type: "vek.ui.core.CSSSize" },
    minWidth: { type: "vek.ui.core.CSSSize" },
    maxWidth: { type: "vek.ui.core.CSSSize" },
    styleClass: { type: "string" },
    backgroundDesign: { type: "vek.m.BackgroundDesign", defaultValue: "Transparent" },
  },
});

declare global {
  // Makes the type available as VekTypes["vek.m.FlexItemData"] to code that does not import this
  // module.
  interface VekTypes {
    "vek.m.FlexItemData": FlexItemData;
  }
}

export default FlexItemData;
