import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import StashedControlSupport from "vek/ui/core/StashedControlSupport";

interface ObjectPageLazyLoader extends Declared<typeof ObjectPageLazyLoader> {}

/** Wraps blocks in a view. With stashed="true" they are created only when their subsection is connected. */
const ObjectPageLazyLoader = defineClass("vek.uxap.ObjectPageLazyLoader").extends(Element, {
  library: "vek.uxap",
  defaultAggregation: "content",
  aggregations: { content: { type: "vek.ui.core.Control", singularName: "content" } },
});

StashedControlSupport.mixInto(ObjectPageLazyLoader);

declare global {
  interface VekTypes {
    "vek.uxap.ObjectPageLazyLoader": ObjectPageLazyLoader;
  }
}

export default ObjectPageLazyLoader;
