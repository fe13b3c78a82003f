import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ToolbarGroup from "./ToolbarGroup";

interface TimeZoomGroup extends Declared<typeof TimeZoomGroup> {}

/** The zoom slider and its buttons. */
const TimeZoomGroup = defineClass("vek.gantt.config.TimeZoomGroup").extends(ToolbarGroup, {
  library: "vek.gantt",
  properties: {
    showZoomSlider: { type: "boolean", defaultValue: true },
    showZoomButtons: { type: "boolean", defaultValue: true },
  },
});

declare global {
  interface VekTypes {
    "vek.gantt.config.TimeZoomGroup": TimeZoomGroup;
  }
}

export default TimeZoomGroup;
