import type Control from "vek/ui/core/Control";
import type Toolbar from "./control/Toolbar";

type Owner = Control & { _oToolbar: Toolbar };

/** Lets the aggregation `customToolbarItems` of a class keep its controls in the class's Gantt toolbar. */
export default function forwardCustomItems(prototype: Owner): void {
  const members: ThisType<Owner> = {
    getCustomToolbarItems() {
      return this._oToolbar.getCustomToolbarItems();
    },

    indexOfCustomToolbarItem(item: Control) {
      return this._oToolbar.getCustomToolbarItems().indexOf(item);
    },

    addCustomToolbarItem(item: Control) {
      this._oToolbar.addCustomToolbarItem(item);
      return this;
    },

    insertCustomToolbarItem(item: Control, index: number) {
      this._oToolbar.insertCustomToolbarItem(item, index);
      return this;
    },

    removeCustomToolbarItem(which: Control | number) {
      return this._oToolbar.removeCustomToolbarItem(which)[0] ?? null;
    },

    removeAllCustomToolbarItems() {
      return this._oToolbar.removeAllCustomToolbarItems();
    },

    destroyCustomToolbarItems() {
      this._oToolbar.destroyCustomToolbarItems();
      return this;
    },
  };
  Object.assign(prototype, members);
}
