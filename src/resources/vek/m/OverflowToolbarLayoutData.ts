import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ToolbarLayoutData from "./ToolbarLayoutData";

interface OverflowToolbarLayoutData extends Declared<typeof OverflowToolbarLayoutData> {}

/** When a child of an overflow toolbar moves into the popover. */
const OverflowToolbarLayoutData = defineClass("vek.m.OverflowToolbarLayoutData").extends(ToolbarLayoutData, {
  library: "vek.m",
  properties: {
    priority: { type: "vek.m.OverflowToolbarPriority", defaultValue: "High" },
    /** Children with the same number other than 0 move together. */
    group: { type: "int", defaultValue: 0 },
    closeOverflowOnInteraction: { type: "boolean", defaultValue: true },
    /** False means the priority NeverOverflow. */
    moveToOverflow: { type: "boolean", defaultValue: true, deprecated: true },
    /** True means the priority AlwaysOverflow. */
    stayInOverflow: { type: "boolean", defaultValue: false, deprecated: true },
  },
});

declare global {
  interface VekTypes {
    "vek.m.OverflowToolbarLayoutData": OverflowToolbarLayoutData;
  }
}

export default OverflowToolbarLayoutData;
