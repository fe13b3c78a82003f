/*
 * Holds one exported value as a string property; ExportColumn takes a single cell as its template,
 * while ExportRow collects cells in an aggregation.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "../Element";

interface ExportCell extends Declared<typeof ExportCell> {}

/** One value of exported data. */
const ExportCell = defineClass("vek.ui.core.util.ExportCell").extends(Element, {
  library: "vek.ui.core",
  properties: { content: { type: "string" } },
});

declare global {
  interface VekTypes {
    "vek.ui.core.util.ExportCell": ExportCell;
  }
}

export default ExportCell;
