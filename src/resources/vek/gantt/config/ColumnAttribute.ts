import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";

interface ColumnAttribute extends Declared<typeof ColumnAttribute> {}

/** The field that a column shows in the rows of one object type. */
const ColumnAttribute = defineClass("vek.gantt.config.ColumnAttribute").extends(Element, {
  library: "vek.gantt",
  properties: {
    objectTypeKey: { type: "string", defaultValue: null },
    attribute: { type: "string", defaultValue: null },
  },
});

declare global {
  interface VekTypes {
    "vek.gantt.config.ColumnAttribute": ColumnAttribute;
  }
}

export default ColumnAttribute;
