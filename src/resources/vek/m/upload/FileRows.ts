/*
 * Keeps a map from files to their rows, fills the collection's list from it and carries the
 * selection between the two. `fill` drops the rows of files that are gone and adds the others in
 * order, while `provide` makes a row once and refreshes it afterwards.
 */
import type { VekEvent } from "vek/ui/base/Event";
import type UploadCollection from "../UploadCollection";
import type UploadCollectionItem from "../UploadCollectionItem";
import FileRow from "./FileRow";

type Item = UploadCollectionItem;

const PLACES = ["vekMUCListSingleItem", "vekMUCListFirstItem", "vekMUCListLastItem", "vekMUCListItem"];

/** One row for each file that an upload collection shows, with the selection of both in step. */
export default class FileRows {
  private readonly rows = new Map<Item, FileRow>();

  constructor(private readonly collection: UploadCollection) {}

  /** The files that are shown, in no order. */
  get items(): Item[] {
    return [...this.rows.keys()];
  }

  of(item?: Item): FileRow | undefined {
    return item && this.rows.get(item);
  }

  fill(files: Item[]): void {
    const { collection } = this;
    const list = collection._oList;
    const shown = collection._oUploads.withoutReplaced(collection._oDeletion.withoutDeleted(files));
    // First, since a binding gives new files the ids of former ones.
    for (const item of this.rows.keys()) if (!shown.includes(item)) this.drop(item);
    list.removeAllAggregation("items", true);
    for (const [index, item] of shown.entries()) {
      // The first true entry picks the class, so a lone file is "single" although it is also first
      // and last. Of three files, the indexes 0, 1 and 2 give first, plain and last.
      const isAt = [shown.length === 1, index === 0, index === shown.length - 1, true];
      // A row that is used again may still carry the class of its former place.
      const row = collection._mapItemToListItem(item).removeStyleClass(PLACES.join(" "));
      list.addAggregation("items", row.addStyleClass(PLACES[isAt.indexOf(true)]), true);
    }
  }

  provide(item: Item): FileRow {
    item._status ??= "display";
    if (item._status === "uploading") item._percentUploaded ??= 0;
    let row = this.rows.get(item);
    if (!row) {
      row = new FileRow(`${item.getId()}-cli`).addStyleClass("vekMUCItem");
      Object.assign(row, { _oCollection: this.collection, _oUploadCollectionItem: item });
      this.rows.set(item, row);
      // Attached only when the row is made, so that one change is handled once; `drop` detaches
      // it.
      item.attachEvent("selected", this.onItemSelected, this);
    }
    row._status = item._status;
    return row.setSelected(item.getSelected());
  }

  /**
   * Ends the row but leaves the item itself alone.
   */
  private drop(item: Item): void {
    item.detachEvent("selected", this.onItemSelected, this);
    this.rows.get(item)?.destroy("KeepDom");
    this.rows.delete(item);
  }

  private onItemSelected(event: VekEvent): void {
    const item = event.getSource() as Item;
    this.rows.get(item)?.setSelected(item.getSelected());
    // Goes through all rows, since selecting one may have deselected another.
    this.passSelectionOn();
  }

  onSelectionChange(event: VekEvent): void {
    // Comes before the event, so that its listeners find the items up to date.
    this.passSelectionOn();
    const item = (event.getParameter("listItem") as FileRow)._oUploadCollectionItem;
    this.collection.fireSelectionChange({ item, selected: event.getParameter("selected") });
  }

  private passSelectionOn(): void {
    for (const [item, row] of this.rows) {
      // A destroyed item can stay in the map until the next `fill`.
      if (!item.bIsDestroyed) item.setProperty("selected", row.getProperty("selected"), true);
    }
  }

  destroy(): void {
    for (const item of this.rows.keys()) this.drop(item);
  }
}
