/*
 * Defines a SemanticSelect that declares the IFilter interface, so that it fits DetailPage's
 * single filter place as an alternative to FilterAction.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SemanticSelect from "./SemanticSelect";

interface FilterSelect extends Declared<typeof FilterSelect> {}

/** A choice among a few filters. */
const FilterSelect = defineClass("vek.m.semantic.FilterSelect").extends(
  SemanticSelect,
  { library: "vek.m", interfaces: ["vek.m.semantic.IFilter"] },
  { renderer: {} },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.FilterSelect": FilterSelect;
  }
}

export default FilterSelect;
