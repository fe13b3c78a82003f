import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Control from "vek/ui/core/Control";
import LayoutData from "vek/ui/core/LayoutData";

interface ToolbarLayoutData extends Declared<typeof ToolbarLayoutData> {}

/** Whether and how far a child of a toolbar changes its width. */
const ToolbarLayoutData = defineClass("vek.m.ToolbarLayoutData").extends(
  LayoutData,
  {
    library: "vek.m",
    properties: {
      shrinkable: { type: "boolean", defaultValue: false },
      minWidth: { type: "vek.ui.core.CSSSize" },
      maxWidth: { type: "vek.ui.core.CSSSize" },
    },
  },
  {
    applyTo(child: Control): void {
      Object.assign(child.getDomRef()?.style ?? {}, { minWidth: this.getMinWidth(), maxWidth: this.getMaxWidth() });
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.ToolbarLayoutData": ToolbarLayoutData;
  }
}

export default ToolbarLayoutData;
