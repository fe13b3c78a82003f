import ClientListBinding from "vek/ui/model/ClientListBinding";
import ClientModel from "vek/ui/model/ClientModel";
import type Context from "vek/ui/model/Context";
import findRepeated from "vek/ui/model/findRepeated";
import type ListBinding from "vek/ui/model/ListBinding";
import TickedRecords from "vek/ui/model/TickedRecords";
import type ListBase from "../ListBase";
import type ListItemBase from "../ListItemBase";
import modes from "./modes";

/** A list's selection. Each row knows whether it is selected; this keeps the rows in step with mode and entries. */
export default class ListSelection {
  /** What is selected and has, or had, a row. */
  private readonly ticked: TickedRecords;
  private isUpdating = false;
  private repeated?: Map<unknown, ListItemBase[]>;

  constructor(private readonly list: ListBase) {
    this.ticked = new TickedRecords(() => (list.isTreeBinding("items") ? undefined : list.getBinding("items")));
  }

  items(): ListItemBase[] {
    return this.list.getItems().filter((item) => item.getSelected());
  }

  contexts(all?: boolean): Context[] {
    if (all) this.confirmUnshown();
    const shown = this.items().flatMap((item) => this.contextOf(item) ?? []);
    const byRecord = new Map<unknown, Context>();
    // The row of a deleted record can stay until the list has been read anew.
    for (const context of [...(all ? this.ticked.listed : []), ...shown.filter(isThere)]) {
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
    if (!selected) this.ticked.dropUnread();
    this.report(this.setAll(selected, rows), selected);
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
    this.ticked.drop(record);
    if (selected) this.remember(item);
    if (this.isUpdating || this.list.getMode() !== "MultiSelect") return;
    this.repeated ??= findRepeated(this.list.getItems(), (other) => this.ownRecordOf(other));
    for (const other of this.repeated.get(record) ?? []) if (other !== item) other._showSelected(selected);
  }

  forget(): void {
    this.ticked.clear();
  }

  /** @returns Brings the present selection back, also of records whose rows have gone or changed meanwhile. */
  save(): () => void {
    const items = new Set(this.items());
    const records = new Set([...items].map((item) => this.recordOf(item)));
    const restore = this.ticked.save();
    return () => {
      this.forget();
      restore();
      for (const item of this.list.getItems()) {
        const record = this.recordOf(item);
        item.setSelected(record === undefined ? items.has(item) : records.has(record) || this.ticked.has(record));
      }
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
    const before = new Map<ListItemBase, unknown>();
    for (const item of this.items()) if (!item.isBound("selected")) before.set(item, this.recordOf(item));
    const binding = this.list.getBinding<ListBinding>("items");
    const isAtHand = binding?.getModel() instanceof ClientModel;
    const shown = new Set(before.values());
    this.confirmUnshown();
    // What is at hand is filtered again with each change of it.
    if (isOfOthers && isAtHand) this.ticked.confirm(shown);
    if (isOfOthers) this.ticked.dropLeft(shown);
    this.isUpdating = true;
    this.repeated = undefined;
    try {
      update();
    } finally {
      this.isUpdating = false;
    }
    this.ticked.takeRules(binding?._getRows().shown);
    if (before.size + this.ticked.size > 0) this.tickRows(before, rowsFollowEntries);
    // In a tree, a branch that is closed takes its rows along.
    if (!this.list.isTreeBinding("items")) this.followRows();
  }

  /** A client's data tell what has been changed behind the last row, and is in the list still. */
  private confirmUnshown(): void {
    const { list, ticked } = this;
    const binding = list.getBinding("items");
    if (!(binding instanceof ClientListBinding)) return;
    const isFound = (context?: Context) => !!context && binding._indexOf(context) >= 0;
    const doubtful = ticked.records.filter((record) => !ticked.isListed(record));
    ticked.confirm(doubtful.filter((record) => isFound(ticked.contextOf(record))));
  }

  private tickRows(before: ReadonlyMap<ListItemBase, unknown>, rowsFollowEntries: boolean): void {
    const selected = new Set(before.values());
    for (const item of this.list.getItems()) {
      const record = this.ownRecordOf(item);
      if (!record) continue;
      const isKept = rowsFollowEntries && before.has(item);
      if (isKept || selected.has(record) || this.ticked.has(record)) {
        if (item.isSelectable()) item._showSelected(true);
        this.remember(item);
      } else if (before.has(item)) {
        item._showSelected(false);
      }
    }
  }

  private followRows(): void {
    const { hasMore } = this.list._oUpdates;
    const { actual, total } = this.list._oUpdates.count();
    const shown = this.ticked.size ? this.records() : [];
    this.ticked.follow(new Set(shown), !hasMore && actual >= total);
  }

  private records(): unknown[] {
    return this.list.getItems().flatMap((item) => this.ownRecordOf(item) ?? []);
  }

  private remember(item: ListItemBase): void {
    const context = this.contextOf(item);
    if (!context || item.isBound("selected") || !this.list.getRememberSelections()) return;
    this.ticked.see(this.recordOf(item), context);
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
