import type { VekEvent } from "vek/ui/base/Event";
import type UploadCollection from "../UploadCollection";
import type UploadCollectionItem from "../UploadCollectionItem";
import FileRow from "./FileRow";

type Item = UploadCollectionItem;

const PLACES = ["vekMUCListSingleItem", "vekMUCListFirstItem", "vekMUCListLastItem", "vekMUCListItem"];

/** Keeps one row for each file of an upload collection, and their selection in step. */
const fileList = {
  _fillList(this: UploadCollection, files: Item[]): void {
    const shown = this._withoutDeleted(files).filter((item) => item !== this._oUploads.itemToReplace);
    // First, since a binding gives new files the ids of former ones.
    for (const item of this._oRows.keys()) if (!shown.includes(item)) this._dropRow(item);
    this._oList.removeAllAggregation("items", true);
    for (const [index, item] of shown.entries()) {
      const isAt = [shown.length === 1, index === 0, index === shown.length - 1, true];
      const row = this._mapItemToListItem(item).removeStyleClass(PLACES.join(" "));
      this._oList.addAggregation("items", row.addStyleClass(PLACES[isAt.indexOf(true)]), true);
    }
  },

  _mapItemToListItem(this: UploadCollection, item: Item): FileRow {
    item._status ??= "display";
    if (item._status === "uploading") item._percentUploaded ??= 0;
    let row = this._oRows.get(item);
    if (!row) {
      row = new FileRow(`${item.getId()}-cli`).addStyleClass("vekMUCItem");
      Object.assign(row, { _oCollection: this, _oUploadCollectionItem: item });
      this._oRows.set(item, row);
      item.attachEvent("selected", this._onItemSelected, this);
    }
    row._status = item._status;
    return row.setSelected(item.getSelected());
  },

  _dropRow(this: UploadCollection, item: Item): void {
    item.detachEvent("selected", this._onItemSelected, this);
    this._oRows.get(item)?.destroy("KeepDom");
    this._oRows.delete(item);
  },

  getSelectedItems(this: UploadCollection): Item[] {
    return this.getItems().filter((item) => item.getSelected());
  },

  _onItemSelected(this: UploadCollection, event: VekEvent): void {
    const item = event.getSource() as Item;
    this._oRows.get(item)?.setSelected(item.getSelected());
    followRows(this);
  },

  _onSelectionChange(this: UploadCollection, event: VekEvent): void {
    followRows(this);
    const item = (event.getParameter("listItem") as FileRow)._oUploadCollectionItem;
    this.fireSelectionChange({ item, selected: event.getParameter("selected") });
  },
};

function followRows(collection: UploadCollection): void {
  for (const [item, row] of collection._oRows) {
    if (!item.bIsDestroyed) item.setProperty("selected", row.getProperty("selected"), true);
  }
}

export default fileList;
