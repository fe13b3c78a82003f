import type ManagedObject from "vek/ui/base/ManagedObject";
import Control from "vek/ui/core/Control";
import type Item from "vek/ui/core/Item";
import type SelectList from "../SelectList";

interface Owner extends Control {
  _oList: SelectList;
  getItems(): Item[];
  addItem(item: Item): unknown;
  getItemByKey(key: string): Item | null;
  getSelectedKey(): string;
  setSelectedKey(key: string): unknown;
  getSelectedItemId(): string;
  setSelectedItemId(id: string): unknown;
  getSelectedItem(): Item | null;
  setSelection(item?: Item | string | null): void;
  isSelectionSynchronized(): boolean;
  /** What the empty key stands for. */
  _getItemForEmptyKey(): Item | null;
  /** Shows a selection that the app has made. @param hadItem Whether an item was selected before. */
  _showSelection(hadItem: boolean): void;
}

const ownerOf = (control: unknown) => control as Owner;

/**
 * The members that keep `selectedKey`, `selectedItemId` and the selected item of a select or combo box in step.
 * A key or id whose item is not there is kept until the item comes.
 */
const singleSelectionMembers = {
  getSelectedItem(): Item | null {
    return ownerOf(this)._oList.getSelectedItem();
  },

  /** Changes the selection without showing it in the field. */
  setSelection(itemOrId?: Item | string | null): void {
    const owner = ownerOf(this);
    storeItem(owner, itemOrId);
    owner.setProperty("selectedKey", owner.getSelectedItem()?.getKey() ?? "", true);
  },

  setSelectedKey<This>(this: This, given?: string | number | null): This {
    const owner = ownerOf(this);
    const key: string = owner.validateProperty("selectedKey", given);
    if (key && key === owner.getSelectedKey() && owner.isSelectionSynchronized()) return this;
    const item = key ? owner.getItemByKey(key) : owner._getItemForEmptyKey();
    if (item || !key) select(owner, item);
    else awaitKey(owner.setProperty("selectedKey", key));
    return this;
  },

  setSelectedItemId<This>(this: This, id?: string | null): This {
    const owner = ownerOf(this);
    const item = owner._oList._findItem(id);
    if (item || !id) select(owner, item ?? owner._getItemForEmptyKey());
    else owner.setProperty("selectedItemId", id);
    return this;
  },

  setSelectedItem<This>(this: This, item?: Item | string | null): This {
    ownerOf(this).setSelectedItemId(typeof item === "string" ? item : (item?.getId() ?? ""));
    return this;
  },

  setSelectedIndex(index: number): void {
    const owner = ownerOf(this);
    const item = owner.getItems()[index];
    if (item) select(owner, item);
  },

  isSelectionSynchronized(): boolean {
    const owner = ownerOf(this);
    return (owner.getSelectedItem()?.getKey() ?? "") === owner.getSelectedKey();
  },

  /** Finds the selected item anew, after the items have changed. */
  _synchronizeSelection(): void {
    const owner = ownerOf(this);
    const key = owner.getSelectedKey();
    const selected = owner.getSelectedItem();
    const named = owner._oList._findItem(owner.getSelectedItemId());
    if (named && (named !== selected || named.getKey() === key)) select(owner, named);
    else if (!key) select(owner, selected ?? owner._getItemForEmptyKey());
    else if (owner.getItemByKey(key)) select(owner, owner.getItemByKey(key));
    else awaitKey(owner);
  },

  /** Selects an item as soon as it turns out to be the awaited one. */
  _selectIfAwaited(item?: Item): void {
    const owner = ownerOf(this);
    if (!item) return;
    if (item === owner.getSelectedItem()) {
      // A bound item may have come to stand for another entry.
      if (!owner.isSelectionSynchronized()) singleSelectionMembers._synchronizeSelection.call(owner);
      return;
    }
    const hasKey = item.getKey() !== "" && item.getKey() === owner.getSelectedKey();
    if (item.getId() === owner.getSelectedItemId() || (hasKey && !owner.isSelectionSynchronized())) select(owner, item);
  },

  clone<This extends ManagedObject>(this: This, ...args: Parameters<ManagedObject["clone"]>): This {
    const owner = ownerOf(this);
    const clone = Control.prototype.clone.apply(this, args) as Owner;
    const [suffix, localIds, options] = args;
    if (!owner.isBound("items") && (!options || options.cloneChildren)) {
      for (const item of owner.getItems()) clone.addItem(item.clone(suffix, localIds));
    }
    if (!owner.isBound("selectedKey")) {
      const twin = clone.getItems()[owner.getItems().indexOf(owner.getSelectedItem() as Item)];
      if (twin) select(clone, twin);
      else if (owner.getSelectedKey()) clone.setSelectedKey(owner.getSelectedKey());
    }
    return clone as unknown as This;
  },
};

function storeItem(owner: Owner, itemOrId?: Item | string | null): void {
  owner._oList.setSelection(itemOrId);
  const id = typeof itemOrId === "string" ? itemOrId : (itemOrId?.getId() ?? "");
  owner.setAssociation("selectedItem", id || null, true).setProperty("selectedItemId", id, true);
}

const hasItem = (owner: Owner) => Boolean(owner.getAssociation("selectedItem"));

function select(owner: Owner, item: Item | null): void {
  const hadItem = hasItem(owner);
  owner.setSelection(item);
  owner._showSelection(hadItem);
}

function awaitKey(owner: Owner): void {
  const hadItem = hasItem(owner);
  storeItem(owner, null);
  owner._showSelection(hadItem);
}

export default singleSelectionMembers;
