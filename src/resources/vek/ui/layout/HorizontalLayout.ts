import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";

interface HorizontalLayout extends Declared<typeof HorizontalLayout> {}

/** Puts controls side by side. */
const HorizontalLayout = defineClass("vek.ui.layout.HorizontalLayout").extends(Control, {
  library: "vek.ui.layout",
  designTime: true,
  properties: { allowWrapping: { type: "boolean", defaultValue: false } },
  defaultAggregation: "content",
  aggregations: { content: { singularName: "content" } },
});

declare global {
  interface VekTypes {
    "vek.ui.layout.HorizontalLayout": HorizontalLayout;
  }
}

export default HorizontalLayout;
