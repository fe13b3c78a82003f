import shownRecords from "vek/ui/base/shownRecords";
import type UploadCollection from "../UploadCollection";
import type UploadCollectionItem from "../UploadCollectionItem";
import rememberRecord from "./rememberRecord";

type Item = UploadCollectionItem;

/** The files that the user has chosen, until the app lists them. Each is shown with its own record only. */
export default class OwnFiles {
  /** Instant uploads, and the files that wait for `upload` with another record. */
  private apart: Item[] = [];
  /** Of each file that is apart, or was: whether its record is the one that is shown. */
  private readonly records = new WeakMap<Item, ReturnType<typeof rememberRecord>>();
  /** The names that the app has listed when a file arrived. */
  private readonly listed = new WeakMap<Item, string[]>();

  constructor(private readonly collection: UploadCollection) {}

  /** Those that are on their way, of all records. */
  get underWay(): Item[] {
    return [...this.apart, ...this.collection.getItems()].filter(({ _oUpload }) => _oUpload);
  }

  /** Instant uploads of the shown record that have not arrived. */
  get failed(): Item[] {
    return this.apart.filter((item) => item._oUpload?.hasFailed && this.isOfShownRecord(item));
  }

  isOfShownRecord(item: Item): boolean {
    return this.records.get(item)?.isShown() ?? true;
  }

  /** @param record For which they have been chosen; by default that which is shown. */
  add(items: Item[], record?: ReturnType<typeof rememberRecord>): void {
    this.putApart(items);
    if (record) for (const item of items) this.records.set(item, record);
    this.show();
  }

  private putApart(items: Item[]): void {
    this.apart.unshift(...items.map((item) => item.setParent(this.collection, null, true)));
  }

  /** @param update Reads the list anew, or has it show another record's files. */
  keepDuring(update: () => void): void {
    const { collection } = this;
    const waiting = collection.getItems().filter(({ _oUpload }) => _oUpload);
    for (const item of waiting) collection.removeAggregation("items", item, true);
    this.putApart(waiting);
    update();
    if (this.apart.length > 0) this.show();
  }

  private show(): void {
    const { collection } = this;
    const shown = this.apart.filter((item) => this.isOfShownRecord(item));
    // Each time, since a record that was still being read is known by more now.
    for (const item of shown) {
      // The next record may be on its way.
      if (this.records.get(item)?.isCertain() === false) continue;
      shownRecords.hold(item, collection);
      this.records.set(item, rememberRecord(collection));
    }
    if (!collection.getInstantUpload()) {
      this.apart = this.apart.filter((item) => !shown.includes(item));
      // What has arrived meanwhile is among the files that the list reads.
      for (const item of shown) if (!item._oUpload) item.destroy();
      const waiting = shown.filter((item) => item._oUpload);
      for (const [index, item] of waiting.entries()) collection.insertItem(item, index);
    }
    collection.invalidate();
  }

  noteArrival(item: Item): void {
    this.listed.set(item, this.namesListed);
  }

  private get namesListed(): string[] {
    return this.collection.getItems().map((item) => item.getFileName());
  }

  /** What the list shows before its `items`. An upload that has arrived stays until the app lists it. */
  takeStock(): Item[] {
    const { collection } = this;
    // The app may have taken one into its `items`.
    this.apart = this.apart.filter((item) => collection._isOwnItem(item));
    for (const item of this.apart.toReversed()) if (this.isOver(item)) item.destroy();
    this.apart = this.apart.filter((item) => !item.bIsDestroyed);
    return this.apart.filter((item) => this.isOfShownRecord(item));
  }

  private isOver(item: Item): boolean {
    if (item._oUpload) return false;
    if (item._percentUploaded !== 100 || !this.isOfShownRecord(item)) return true;
    const [name, before, now] = [item.getFileName(), this.listed.get(item) ?? [], this.namesListed];
    const count = (names: string[]) => names.filter((one) => one === name).length;
    if (count(now) > count(before)) {
      // A phone calls all its photos the same, and each entry stands for one.
      for (const other of this.apart) if (other !== item) this.listed.get(other)?.push(name);
      return true;
    }
    // The service may have given it another name. While others are on their way, the new ones may be theirs.
    return this.underWay.length === 0 && now.some((one) => !before.includes(one));
  }

  destroy(): void {
    for (const item of this.apart) if (this.collection._isOwnItem(item)) item.destroy();
  }
}
