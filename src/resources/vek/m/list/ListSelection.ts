import type Context from "vek/ui/model/Context";
import type Filter from "vek/ui/model/Filter";
import FilteredValues from "vek/ui/model/FilteredValues";
import findRepeated from "vek/ui/model/findRepeated";
import type ListBinding from "vek/ui/model/ListBinding";
import type Sorter from "vek/ui/model/Sorter";
import script from "vek.util.script";
import type ListBase from "../ListBase";
import type ListItemBase from "../ListItemBase";
import modes from "./modes";

/** How a record was shown last. */
interface Sight {
  context: Context;
  filters: Filter[];
  values: FilteredValues;
}

/** A list's selection. Each row knows whether it is selected; this keeps the rows in step with mode and entries. */
export default class ListSelection {
  /** By record, what was selected and had a row. */
  private readonly remembered = new Map<unknown, Sight>();
  /** Of these, what has left the list by itself, as when another user has closed it. If it comes back, it is selected. */
  private readonly left = new Set<unknown>();
  /** Those that the rows have come through. */
  private filters: Filter[] = [];
  private sorters: Sorter[] = [];
  private isUpdating = false;
  private repeated?: Map<unknown, ListItemBase[]>;

  constructor(private readonly list: ListBase) {}

  items(): ListItemBase[] {
    return this.list.getItems().filter((item) => item.getSelected());
  }

  contexts(all?: boolean): Context[] {
    const shown = this.items().flatMap((item) => this.contextOf(item) ?? []);
    const isKept = ([record, { values }]: [unknown, Sight]) => !this.left.has(record) && values.areStill(this.filters);
    const remembered = all ? [...this.remembered].filter(isKept).map(([, { context }]) => context) : [];
    const byRecord = new Map<unknown, Context>();
    // The row of a deleted record can stay until the list has been read anew.
    for (const context of [...remembered, ...shown].filter(isThere)) {
      const record = context.getModel().keyOf(context);
      if (!byRecord.has(record)) byRecord.set(record, context);
    }
    return [...byRecord.values()];
  }

  /** Whether all entries are selected, and not only those that have a row so far. */
  isComplete(): boolean {
    return this.coversRows() && !this.list._oUpdates.hasMore;
  }

  /** For the box that selects all. */
  share(): boolean | "mixed" {
    if (this.isComplete()) return true;
    const items = this.list.getItems();
    // From both ends, since this is asked after each row, too.
    const isTicked = (item: ListItemBase) => item.getSelected() && canBeSelected(item);
    const isAny = items.slice(0, 1).some(isTicked) || items.findLast(isTicked);
    return this.list.getMode() === "MultiSelect" && isAny ? "mixed" : false;
  }

  private coversRows(): boolean {
    if (this.list.getMode() !== "MultiSelect") return false;
    // From the end, since this is asked after each row while they are all being selected from the top.
    const open = this.list.getItems().findLast((item) => canBeSelected(item) && !item.getSelected());
    return !open && this.list.getItems().some(canBeSelected);
  }

  /** @returns The rows that it has changed. */
  setAll(selected: boolean, rows = this.list.getItems()): ListItemBase[] {
    const items = rows.filter((item) => !selected || canBeSelected(item));
    const changed = items.filter((item) => item.getProperty("selected") !== selected);
    for (const item of changed) item.setSelected(selected);
    return changed;
  }

  /** What "select all" does for the user, with the rows that can be seen. Who has just asked for others doesn't mean the rows that are still there. */
  toggleAll(): void {
    if (this.list._oUpdates.isOutdated) return;
    const selected = !this.coversRows();
    const rows = this.list.getItems().filter((item) => item.getVisible());
    if (!selected) this.forgetUnread();
    this.report(this.setAll(selected, rows), selected);
  }

  /** What else is ticked, and no search hides, is on a page that is yet to be read. The user means that, too. */
  private forgetUnread(): void {
    for (const [record, sight] of this.remembered) if (!this.mayHide(sight)) this.remembered.delete(record);
  }

  /** Whether the list is narrowed down by more than what a record has come through. Filters on one path are alternatives. */
  private mayHide(sight: Sight): boolean {
    const [then, now] = [sight.filters, this.filters];
    const on = (path?: string) => (filter: Filter) => filter.sPath === path;
    return now.some(({ sPath }) => !script.equal(then.filter(on(sPath)), now.filter(on(sPath))));
  }

  report(listItems: ListItemBase[], selected: boolean): void {
    if (listItems.length === 0) return;
    const parameters = { listItem: listItems[0], listItems, selected };
    this.list.fireSelectionChange(parameters).fireSelect(parameters);
  }

  adopt(item?: ListItemBase | null): void {
    if (item?.mProperties.selected) this.note(item, true);
  }

  note(item: ListItemBase, selected: boolean): void {
    // Halfway through an update, the other rows would write into entries that are no longer theirs.
    if (this.isUpdating && item.isBound("selected")) return;
    if (selected && modes.selectsOne(this.list.getMode()) && item.isSelectable()) {
      for (const other of this.items()) if (other !== item) other.setSelected(false);
      this.forget();
    }
    const record = this.recordOf(item);
    this.remembered.delete(record);
    if (selected) this.remember(item);
    if (this.isUpdating || this.list.getMode() !== "MultiSelect") return;
    this.repeated ??= findRepeated(this.list.getItems(), (other) => this.ownRecordOf(other));
    for (const other of this.repeated.get(record) ?? []) if (other !== item) other._showSelected(selected);
  }

  forget(): void {
    this.remembered.clear();
    this.left.clear();
  }

  /** @returns Brings the present selection back, also of records whose rows have gone or changed meanwhile. */
  save(): () => void {
    const items = new Set(this.items());
    const records = new Set([...items].map((item) => this.recordOf(item)));
    const remembered = new Map(this.remembered);
    return () => {
      this.forget();
      for (const item of this.list.getItems()) {
        const record = this.recordOf(item);
        item.setSelected(record === undefined ? items.has(item) : records.has(record) || remembered.has(record));
      }
      for (const [record, sight] of remembered) this.remembered.set(record, sight);
    };
  }

  fitMode(): void {
    if (modes.selectsOne(this.list.getMode())) {
      const [first] = this.items();
      if (first) this.note(first, true);
    }
  }

  /**
   * Keeps the selection with the records while the rows are brought up to date.
   * @param rowsFollowEntries Otherwise a row may stand for another record afterwards.
   * @param isOfOthers The user has asked for other entries, or for another order.
   */
  keepAcross(update: () => void, rowsFollowEntries: boolean, isOfOthers: boolean): void {
    const former = isOfOthers || !this.remembered.size ? [] : this.records();
    const before = new Map<ListItemBase, unknown>();
    for (const item of this.items()) if (!item.isBound("selected")) before.set(item, this.recordOf(item));
    const selected = new Set(before.values());
    if (isOfOthers) this.forgetLeft(selected);
    this.isUpdating = true;
    this.repeated = undefined;
    try {
      update();
    } finally {
      this.isUpdating = false;
    }
    const { aFilters = [], aApplicationFilters = [], aSorters = [] } = this.list.getBinding<ListBinding>("items") ?? {};
    this.filters = [...aFilters, ...aApplicationFilters];
    this.sorters = aSorters;
    if (isOfOthers) for (const { values } of this.remembered.values()) values.note([...this.filters, ...aSorters]);
    if (before.size + this.remembered.size === 0) return;
    for (const item of this.list.getItems()) {
      const record = this.ownRecordOf(item);
      if (!record) continue;
      const isKept = rowsFollowEntries && before.has(item);
      if (isKept || selected.has(record) || this.remembered.has(record)) {
        if (item.isSelectable()) item._showSelected(true);
        this.remember(item);
      } else if (before.has(item)) {
        item._showSelected(false);
      }
    }
    this.findLeft(former);
  }

  /** While there are further pages, a row can only have moved to one of these if the one before it is the last one now. */
  private findLeft(former: unknown[]): void {
    // A branch that is closed takes its rows along.
    if (this.list.isTreeBinding("items")) return;
    const places = new Map(this.records().map((record, place) => [record, place]));
    const { hasMore } = this.list._oUpdates;
    const { actual, total } = this.list._oUpdates.count();
    const isWhole = !hasMore && actual >= total;
    for (const [record, sight] of this.remembered) {
      if (isWhole && !places.has(record) && !this.mayHide(sight)) this.left.add(record);
    }
    let before = -1;
    for (const record of former) {
      before = places.get(record) ?? before;
      // What has another place in the order now can be on any page.
      const isInPlace = this.remembered.get(record)?.values.areStill(this.sorters);
      if (!places.has(record) && isInPlace && before < places.size - 1) this.left.add(record);
    }
  }

  /** What users have released, say, and no longer see, isn't to come back selected with another filter. */
  private forgetLeft(shown: ReadonlySet<unknown>): void {
    for (const [record, { values }] of this.remembered) {
      const hasLeft = this.left.has(record) || !values.areStill(this.filters);
      if (hasLeft && !shown.has(record)) this.remembered.delete(record);
    }
    this.left.clear();
  }

  private records(): unknown[] {
    return this.list.getItems().flatMap((item) => this.ownRecordOf(item) ?? []);
  }

  private remember(item: ListItemBase): void {
    const context = this.contextOf(item);
    if (!context || item.isBound("selected") || !this.list.getRememberSelections()) return;
    const record = this.recordOf(item);
    const values = this.remembered.get(record)?.values ?? new FilteredValues(context);
    const rules = [...this.filters, ...this.sorters];
    if (this.list._oUpdates.isAddingPage) values.note(rules);
    else values.confirm(rules);
    this.remembered.set(record, { context, filters: this.filters, values });
    this.left.delete(record);
  }

  /** None where the selection is kept in the entry itself. */
  private ownRecordOf(item: ListItemBase): unknown {
    return item.isBound("selected") ? undefined : this.recordOf(item);
  }

  private recordOf(item: ListItemBase): unknown {
    const context = this.contextOf(item);
    return context?.getModel().keyOf(context);
  }

  private contextOf(item: ListItemBase): Context | undefined {
    const info = this.list.getBindingInfo("items");
    return (info && item.getBindingContext(info.model)) || undefined;
  }
}

const canBeSelected = (item: ListItemBase) => item.getVisible() && item.isSelectable();

/** Not deleted since. */
const isThere = (context: Context) => context.getObject() !== undefined;
