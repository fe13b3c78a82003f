/*
 * Keeps one chosen item and moves the choice when a row is tapped or selected by key. The handlers
 * look up the item of the row, and _activateItem stores it through setSelection between its two
 * events. The choice is held in _oSelectedItem, but getSelectedItem checks it for membership on
 * each call. Each drawing sets up or removes the arrow-key navigation to suit the mode and the
 * enabled state.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Control from "vek/ui/core/Control";
import ItemNavigation from "vek/ui/core/delegate/ItemNavigation";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type Item from "vek/ui/core/Item";
import type { ControlEvent } from "vek.util.events";
import "./library";
import itemSteps from "./select/itemSteps";

interface SelectList extends Declared<typeof SelectList> {
  _oSelectedItem: Item | null;
  _oItemNavigation?: ItemNavigation;
}

/** A plain list of items of which one is chosen: the content of selects and combo boxes. */
const SelectList = defineClass("vek.m.SelectList").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      enabled: { type: "boolean", defaultValue: true },
      width: { type: "vek.ui.core.CSSSize", defaultValue: "auto" },
      maxWidth: { type: "vek.ui.core.CSSSize", defaultValue: "100%" },
      /** Shows each item's additional text in a second column. */
      showSecondaryValues: { type: "boolean", defaultValue: false },
      /** "None" leaves the arrow keys to the field that keeps the focus. */
      keyboardNavigationMode: { type: "vek.m.SelectListKeyboardNavigationMode", defaultValue: "Delimited" },
    },
    defaultAggregation: "items",
    aggregations: { items: { type: "vek.ui.core.Item", singularName: "item", bindable: "bindable" } },
    associations: { ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" } },
    events: {
      itemPress: { parameters: { item: { type: "vek.ui.core.Item" } } },
      selectionChange: { parameters: { selectedItem: { type: "vek.ui.core.Item" } } },
    },
  },
  {
    init() {
      this._oSelectedItem = null;
    },

    /** Items that come, go or change are reported to the field that keeps them here, by the event "_itemsChange". */
    invalidate(origin?: ManagedObject): void {
      Control.prototype.invalidate.call(this, origin);
      if (origin?.sParentAggregationName === "items") this.fireEvent("_itemsChange", { item: origin });
    },

    invalidateAggregation(name: string, child?: ManagedObject): void {
      Control.prototype.invalidateAggregation.call(this, name, child);
      // Without a child the event carries no `item`, so its listeners must cope with a change to
      // the aggregation as a whole.
      if (name === "items" && !child) this.fireEvent("_itemsChange");
    },

    onAfterRendering() {
      // Checked after each drawing, so that disabling the list or switching to "None" also takes
      // away a navigation attached earlier.
      if (this.getKeyboardNavigationMode() === "None" || !this.getEnabled()) {
        this._endNavigation();
        return;
      }
      if (!this._oItemNavigation) {
        this._oItemNavigation = new ItemNavigation().setCycling(false).setPageSize(itemSteps.PAGE_SIZE);
        this.addDelegate(this._oItemNavigation);
      }
      // Indexes count only the items that pass the filter: if the second of four is left out, a
      // selected third item has index 1. Without a selection the index is -1.
      const items = this.getItems().filter(itemSteps.isEnabled);
      this._oItemNavigation
        .setRootDomRef(this.getDomRef())
        .setItemDomRefs(items.map((item) => item.getDomRef()))
        .setSelectedIndex(items.indexOf(this._oSelectedItem as Item));
    },

    // An item that has left the list since it was chosen gives null, although the field still
    // refers to it.
    getSelectedItem(): Item | null {
      return this._findItem(this._oSelectedItem);
    },

    /** @param item An item of this list or its id; anything else clears the selection. */
    setSelection(item?: Item | string | null): void {
      // Reads the field when called, so the same function unmarks the old row before the
      // assignment and marks the new one after it. The drawn rows are changed in place; an item
      // without a row is passed over.
      const mark = (isSelected: boolean) => {
        const row = this._oSelectedItem?.getDomRef();
        row?.classList.toggle("vekMSelectListItemBaseSelected", isSelected);
        row?.setAttribute("aria-selected", String(isSelected));
      };
      mark(false);
      this._oSelectedItem = this._findItem(item);
      mark(true);
    },

    // The registry may return an element from anywhere, so an item counts only if this list is its
    // parent and it sits in "items".
    _findItem(itemOrId?: Item | string | null): Item | null {
      const item = typeof itemOrId === "string" ? ElementRegistry.byId(itemOrId) : itemOrId;
      return item?.getParent() === this && item.sParentAggregationName === "items" ? (item as Item) : null;
    },

    ontap(event: ControlEvent) {
      // The tap may land on a cell inside the row, so the nearest li supplies the id.
      const item = this._findItem(event.target.closest("li")?.id);
      if (!item || !this.getEnabled()) return;
      event.setMarked();
      this._activateItem(item);
    },

    onvekselect(event: ControlEvent) {
      event.preventDefault();
      this.ontap(event);
    },

    // The choice is stored before selectionChange, whose listeners thus read the new item, and
    // after itemPress, whose listeners still read the old one. Picking the selected item again
    // fires both events again.
    _activateItem(item?: Item | null): void {
      if (!item || !itemSteps.isEnabled(item)) return;
      this.fireItemPress({ item });
      this.setSelection(item);
      this.fireSelectionChange({ selectedItem: item });
    },

    _endNavigation(): void {
      this.removeDelegate(this._oItemNavigation);
      this._oItemNavigation?.destroy();
      // Emptied so that a later drawing creates a new navigation instead of using the destroyed
      // one.
      this._oItemNavigation = undefined;
    },

    exit() {
      this._endNavigation();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.SelectList": SelectList;
  }
}

export default SelectList;
