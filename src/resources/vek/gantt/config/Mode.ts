import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";

interface Mode extends Declared<typeof Mode> {}

/** A way of looking at the chart, which decides what shapes are shown. */
const Mode = defineClass("vek.gantt.config.Mode").extends(Element, {
  library: "vek.gantt",
  properties: {
    key: { type: "string", defaultValue: null },
    text: { type: "string", defaultValue: null },
    icon: { type: "vek.ui.core.URI", defaultValue: null },
    activeIcon: { type: "vek.ui.core.URI" },
  },
});

declare global {
  interface VekTypes {
    "vek.gantt.config.Mode": Mode;
  }
}

export default Mode;
