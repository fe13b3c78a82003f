import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";

interface VerticalLayout extends Declared<typeof VerticalLayout> {}

/** Stacks controls one below the other. */
const VerticalLayout = defineClass("vek.ui.layout.VerticalLayout").extends(Control, {
  library: "vek.ui.layout",
  designTime: true,
  properties: { width: { type: "vek.ui.core.CSSSize" } },
  defaultAggregation: "content",
  aggregations: { content: { singularName: "content" } },
});

declare global {
  interface VekTypes {
    "vek.ui.layout.VerticalLayout": VerticalLayout;
  }
}

export default VerticalLayout;
