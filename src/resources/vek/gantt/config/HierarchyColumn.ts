import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import type ColumnAttribute from "./ColumnAttribute";

interface HierarchyColumn extends Declared<typeof HierarchyColumn> {}

/** A column of the table beside the chart. */
const HierarchyColumn = defineClass("vek.gantt.config.HierarchyColumn").extends(Element, {
  library: "vek.gantt",
  properties: {
    key: { type: "string", defaultValue: null },
    title: { type: "string", defaultValue: null },
    contentType: { type: "string", defaultValue: null },
    sortAttribute: { type: "string", defaultValue: null },
    filterAttribute: { type: "string", defaultValue: null },
    attribute: { type: "string", defaultValue: null },
    /** Unless it is empty, this takes the place of `attribute` in every row. */
    attributes: { type: "object[]" as Holding<ColumnAttribute[]>, defaultValue: [] },
    width: { type: "vek.ui.core.CSSSize" },
  },
});

declare global {
  interface VekTypes {
    "vek.gantt.config.HierarchyColumn": HierarchyColumn;
  }
}

export default HierarchyColumn;
