import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import handOverAggregation from "vek/ui/core/util/handOverAggregation";
import SelectDialogBase from "./SelectDialogBase";
import Table from "./Table";

interface TableSelectDialog extends Declared<typeof TableSelectDialog> {}

/** Lets the user pick from a table. */
const TableSelectDialog = defineClass("vek.m.TableSelectDialog").extends(
  SelectDialogBase,
  {
    library: "vek.m",
    aggregations: { columns: { type: "vek.m.Column", singularName: "column", bindable: "bindable" } },
  },
  {
    _createList(): Table {
      return new Table(`${this.getId()}-table`);
    },
  },
);

handOverAggregation(TableSelectDialog.prototype, "columns", (owner) => owner._oList);

declare global {
  interface VekTypes {
    "vek.m.TableSelectDialog": TableSelectDialog;
  }
}

export default TableSelectDialog;
