import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import findLayoutData from "./findLayoutData";
import ResponsiveFlowLayoutData from "./ResponsiveFlowLayoutData";

interface ResponsiveFlowLayout extends Declared<typeof ResponsiveFlowLayout> {}

/** Shares each line among its controls by weight, and wraps those that would get too narrow. */
const ResponsiveFlowLayout = defineClass("vek.ui.layout.ResponsiveFlowLayout").extends(
  Control,
  {
    library: "vek.ui.layout",
    defaultAggregation: "content",
    aggregations: { content: { singularName: "content" } },
  },
  {
    onLayoutDataChange(): void {
      if (this.getDomRef()) this.invalidate();
    },

    _getLayoutDataForControl(control: Control): ResponsiveFlowLayoutData | undefined {
      return findLayoutData(control, ResponsiveFlowLayoutData);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.layout.ResponsiveFlowLayout": ResponsiveFlowLayout;
  }
}

export default ResponsiveFlowLayout;
