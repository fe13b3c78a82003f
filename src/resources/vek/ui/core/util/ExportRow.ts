/*
 * Groups ExportCell elements under one parent; the import without a name loads the cell class,
 * which the aggregation refers to only by a string.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import "./ExportCell";

interface ExportRow extends Declared<typeof ExportRow> {}

/** A row of exported data. */
const ExportRow = defineClass("vek.ui.core.util.ExportRow").extends(ManagedObject, {
  library: "vek.ui.core",
  aggregations: { cells: { type: "vek.ui.core.util.ExportCell" } },
});

declare global {
  interface VekTypes {
    "vek.ui.core.util.ExportRow": ExportRow;
  }
}

export default ExportRow;
