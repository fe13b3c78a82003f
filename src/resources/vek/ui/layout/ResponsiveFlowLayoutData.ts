import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import LayoutData from "vek/ui/core/LayoutData";

interface ResponsiveFlowLayoutData extends Declared<typeof ResponsiveFlowLayoutData> {}

/** Places a control in a `ResponsiveFlowLayout`. */
const ResponsiveFlowLayoutData = defineClass("vek.ui.layout.ResponsiveFlowLayoutData").extends(LayoutData, {
  library: "vek.ui.layout",
  properties: {
    /** In pixels. With less room than that the control goes to the next line. */
    minWidth: { type: "int", defaultValue: 100 },
    /** Its share of the line. */
    weight: { type: "int", defaultValue: 1 },
    linebreak: { type: "boolean", defaultValue: false },
    /** If not, the control stays beside the one before it. */
    linebreakable: { type: "boolean", defaultValue: true },
    margin: { type: "boolean", defaultValue: true },
  },
});

declare global {
  interface VekTypes {
    "vek.ui.layout.ResponsiveFlowLayoutData": ResponsiveFlowLayoutData;
  }
}

export default ResponsiveFlowLayoutData;
