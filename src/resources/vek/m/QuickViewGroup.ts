/*
 * Holds a heading and its elements as plain data; the page reads them when it builds its form. The
 * element class is imported only for its effect, as the aggregation names it by a string.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import "./QuickViewGroupElement";

interface QuickViewGroup extends Declared<typeof QuickViewGroup> {}

/** Values of a quick view that stand under one heading. */
const QuickViewGroup = defineClass("vek.m.QuickViewGroup").extends(Element, {
  library: "vek.m",
  properties: { heading: { type: "string" }, visible: { type: "boolean", defaultValue: true } },
  defaultAggregation: "elements",
  aggregations: { elements: { type: "vek.m.QuickViewGroupElement", bindable: "bindable" } },
});

declare global {
  interface VekTypes {
    "vek.m.QuickViewGroup": QuickViewGroup;
  }
}

export default QuickViewGroup;
