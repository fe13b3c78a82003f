/*
 * Carries settings and no behaviour of its own. The header content looks this data up for a
 * control, and its renderer turns it into an inline width, hiding classes and separator elements.
 * With the defaults, a control is shown at all three sizes without separators, yet still gets a
 * wrapper.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import LayoutData from "vek/ui/core/LayoutData";

interface ObjectPageHeaderLayoutData extends Declared<typeof ObjectPageHeaderLayoutData> {}

/** How a control stands in the header content. S, M and L are phones, tablets and desktops. */
const ObjectPageHeaderLayoutData = defineClass("vek.uxap.ObjectPageHeaderLayoutData").extends(LayoutData, {
  library: "vek.uxap",
  properties: {
    width: { type: "vek.ui.core.CSSSize", defaultValue: "auto" },
    visibleS: { type: "boolean", defaultValue: true },
    visibleM: { type: "boolean", defaultValue: true },
    visibleL: { type: "boolean", defaultValue: true },
    showSeparatorBefore: { type: "boolean", defaultValue: false },
    showSeparatorAfter: { type: "boolean", defaultValue: false },
  },
});

declare global {
  interface VekTypes {
    "vek.uxap.ObjectPageHeaderLayoutData": ObjectPageHeaderLayoutData;
  }
}

export default ObjectPageHeaderLayoutData;
