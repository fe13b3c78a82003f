/*
 * Supplies the dialog base with a plain List, created under the dialog's own id plus "-list";
 * searching, counting, confirming and cancelling are left to the base.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import List from "./List";
import SelectDialogBase from "./SelectDialogBase";

interface SelectDialog extends Declared<typeof SelectDialog> {}

/** Lets the user pick from a list. */
const SelectDialog = defineClass("vek.m.SelectDialog").extends(
  SelectDialogBase,
  { library: "vek.m" },
  {
    _createList(): List {
      return new List(`${this.getId()}-list`);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.SelectDialog": SelectDialog;
  }
}

export default SelectDialog;
