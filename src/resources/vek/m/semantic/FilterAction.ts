/*
 * Defines a SemanticButton that declares the IFilter interface, which is what DetailPage's filter
 * aggregation asks for; FilterSelect can stand there instead.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SemanticButton from "./SemanticButton";

interface FilterAction extends Declared<typeof FilterAction> {}

/** Opens the choice of filters. */
const FilterAction = defineClass("vek.m.semantic.FilterAction").extends(
  SemanticButton,
  { library: "vek.m", interfaces: ["vek.m.semantic.IFilter"] },
  { renderer: {} },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.FilterAction": FilterAction;
  }
}

export default FilterAction;
