import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import "./ExportCell";

interface ExportColumn extends Declared<typeof ExportColumn> {}

/** A column of exported data: its heading, and the cell that is cloned for each row. */
const ExportColumn = defineClass("vek.ui.core.util.ExportColumn").extends(ManagedObject, {
  library: "vek.ui.core",
  properties: { name: { type: "string" } },
  aggregations: { template: { type: "vek.ui.core.util.ExportCell", multiple: false } },
});

declare global {
  interface VekTypes {
    "vek.ui.core.util.ExportColumn": ExportColumn;
  }
}

export default ExportColumn;
