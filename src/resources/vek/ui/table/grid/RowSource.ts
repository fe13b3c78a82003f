import type { StoredBindingInfo } from "vek/ui/base/bindingInfo";
import shownRecords, { type ShownRecord } from "vek/ui/base/shownRecords";
import type Binding from "vek/ui/model/Binding";
import ChangeReason from "vek/ui/model/ChangeReason";
import ClientListBinding from "vek/ui/model/ClientListBinding";
import ClientModel from "vek/ui/model/ClientModel";
import type { FlatTreeBinding } from "vek/ui/model/ClientTreeBindingAdapter";
import type Context from "vek/ui/model/Context";
import hasReadFailed from "vek/ui/model/hasReadFailed";
import type ListBinding from "vek/ui/model/ListBinding";
import readAsRows from "vek/ui/model/readAsRows";
import TreeBinding from "vek/ui/model/TreeBinding";
import RowSelection, { type SelectionChange } from "./RowSelection";

/** What one row shows. */
export interface RowContent {
  context: Context;
  /** Two entries with the same one show the same record. */
  record: unknown;
  node?: { level: number; isLeaf: boolean; isExpanded: boolean };
}

/** A table that shows the rows. */
export interface RowReader {
  /** @param startsOver The rows are others, or in another order. */
  onRowsChange(startsOver: boolean): void;
  onSelectionChange(change: SelectionChange): void;
  /** The rows that are there stay. */
  onReadFailure(): void;
}

type RowsBinding = Binding &
  Pick<ListBinding, "sort" | "filter" | "aSorters" | "aFilters" | "aApplicationFilters" | "_isOutdated"> & {
    _bKeepsBranches?: boolean;
    isInitial?(): boolean;
    getLength(): number;
    getContexts(start: number, length: number, threshold?: number): Context[];
    isLengthFinal?(): boolean;
    /** What is at hand of a list, without a read. */
    _getContexts?(start: number, length: number): Context[];
    aContexts?: Context[];
    /** By position, where the model keeps its contexts itself. */
    aKeys?: string[];
  };

const NOTHING_SHOWN = { length: 0, first: 0, entries: [] as (RowContent | undefined)[] };
const STARTING_OVER: unknown[] = [ChangeReason.Sort, ChangeReason.Filter, ChangeReason.Context];

/** A list or tree binding as numbered rows, with their selection. Several tables can show one source. */
export default class RowSource {
  readonly readers = new Set<RowReader>();
  readonly selection = new RowSelection(this);
  private connected?: RowsBinding;
  private openReads = 0;
  private readFailed = false;
  /** After a failure the missing rows are asked for again when the user has moved on, or the data has changed. */
  private isHalted = false;
  /** The binding has dropped its reads, which may still report their end as a failure. */
  private isRenewed = false;
  /** The rows are the same in number, but none has come in the new order yet. */
  private awaitsOrder = false;
  /** The user has asked for others, or for another order. */
  private awaitsOthers = false;
  /** The last read brought nothing, and the service doesn't tell how many rows there are above. */
  private endsAbove = false;
  /**
   * How often everything has been read anew, as a client's data is with each change. Only then does a row say that its record
   * is still in the list.
   */
  refreshes = 0;
  private awaitsRefresh = false;
  /** What was read last. It stays on show while the binding reads everything anew. */
  private shown = NOTHING_SHOWN;
  /** That of which the rows are parts. */
  private owner?: ShownRecord;

  constructor(readonly getInfo: () => StoredBindingInfo | undefined) {}

  get binding(): RowsBinding | undefined {
    const binding = this.getInfo()?.binding;
    if (binding !== this.connected) this.connect(binding);
    return binding;
  }

  get tree(): FlatTreeBinding | undefined {
    const binding: unknown = this.binding;
    return binding instanceof TreeBinding ? (binding as FlatTreeBinding) : undefined;
  }

  get isLoading(): boolean {
    return !!this.binding && this.openReads > 0;
  }

  /** Whether the last read brought nothing but an error. */
  get hasFailed(): boolean {
    return !!this.binding && this.readFailed;
  }

  /** Whether rows may still come although there are none. */
  get isWaiting(): boolean {
    const { binding } = this;
    // A list of V4 can't tell, but claims some rows until it knows.
    if (this.isLoading) return true;
    return !!binding && !this.readFailed && !binding.aContexts && !!binding.isInitial?.() && !!binding.isResolved();
  }

  /** Whether there are no rows only because all of them are read anew. */
  get isRenewing(): boolean {
    const { binding } = this;
    if (!binding) return false;
    if (this.awaitsOrder && this.isLoading) return true;
    // A service may have counted the rows before the first one comes.
    const hasNone = binding.aKeys ? !binding.aKeys.length : !binding.getLength();
    return hasNone && (this.isLoading || binding.isLengthFinal?.() === false);
  }

  /** Whether the rows on show are still those from before a sort, a filter or the step to another record. */
  get isOutdated(): boolean {
    const { awaitsOthers, binding, isLoading, isRenewing, tree } = this;
    return awaitsOthers && (tree ? isLoading : isRenewing || !!binding?._isOutdated?.());
  }

  get length(): number {
    if (this.isRenewing) return this.shown.length;
    const hasNone = this.readFailed && this.binding?.aContexts?.length === 0;
    return hasNone ? 0 : (this.binding?.getLength() ?? 0);
  }

  /** How many rows have gone since they were on show, where a service tells. */
  get lostCount(): number {
    return this.binding?.isLengthFinal?.() === false ? 0 : Math.max(this.shown.length - this.length, 0);
  }

  /** Nothing for a row that is not read yet. While everything is read anew, it is that of the row on show. */
  contextAt(index: number): Context | undefined {
    const { shown } = this;
    return this.isRenewing && !this.tree ? shown.entries[index - shown.first]?.context : this.readContext(index);
  }

  private readContext(index: number): Context | undefined {
    const { binding, tree } = this;
    if (!binding || !(index >= 0)) return undefined;
    if (tree) return tree.getContextByIndex(index);
    return binding._getContexts ? binding._getContexts(index, 1)[0] : binding.aContexts?.[index];
  }

  /** Those at hand, in ascending order: a service may have a million others. */
  get readIndices(): number[] {
    const { binding, shown } = this;
    if (this.isRenewing) return shown.entries.map((_, slot) => shown.first + slot);
    return Object.keys(binding?.aKeys ?? binding?.aContexts ?? []).map(Number);
  }

  /** Where the entry is now, as far as that is known without a read; -1 if it isn't among the rows. */
  indexOf(context: Context): number {
    const { binding, tree } = this;
    if (binding instanceof ClientListBinding) return binding._indexOf(context);
    const indices = tree ? Array.from({ length: tree.getLength() }, (_, index) => index) : this.readIndices;
    const isRecord = (index: number) => {
      const other = this.contextAt(index);
      return other && this.recordOf(other) === this.recordOf(context);
    };
    return indices.find((index) => this.contextAt(index) === context) ?? indices.find(isRecord) ?? -1;
  }

  recordOf(context: Context): unknown {
    return context.getModel().keyOf(context);
  }

  /** What is at hand of a range; the rest, and `threshold` rows more, are asked for. */
  read(first: number, count: number, threshold: number): (RowContent | undefined)[] {
    const given = this.request(first, count, threshold);
    const { shown } = this;
    this.awaitsOrder &&= this.isLoading;
    this.awaitsOthers &&= this.isLoading || !!this.binding?._isOutdated?.();
    if (this.isRenewing) {
      return Array.from({ length: count }, (_, slot) => shown.entries[first + slot - shown.first]);
    }
    const entries = Array.from({ length: count }, (_, slot) => this.entryAt(first + slot, given[slot]));
    this.shown = {
      length: this.binding?.getLength() ?? 0,
      first,
      entries: [...entries, ...this.readBelow(first, count)],
    };
    return entries;
  }

  /** Version 2 drops all rows to read them anew, as after a save. Who fills in a column goes on to the next ones meanwhile. */
  private readBelow(first: number, count: number): (RowContent | undefined)[] {
    if (!this.binding?.aKeys) return [];
    return Array.from({ length: count }, (_, slot) => this.entryAt(first + count + slot));
  }

  /** The rows at hand that follow each other around a place, without a read; the first ones if they are more than `most`. */
  around(place: number, most: number): { first: number; entries: (RowContent | undefined)[] } {
    if (this.isRenewing) return this.shown;
    let first = Math.min(place, this.length);
    while (first > 0 && place - first < most / 2 && this.readContext(first - 1)) first--;
    let end = first;
    while (end - first < most && this.readContext(end)) end++;
    return { first, entries: Array.from({ length: end - first }, (_, slot) => this.entryAt(first + slot)) };
  }

  /** Whether the rows from one to the other are there, or still on show. */
  areAtHand(from: number, to: number): boolean {
    for (let index = Math.min(from, to); index <= Math.max(from, to); index++) if (!this.contextAt(index)) return false;
    return true;
  }

  firstMissing(first: number, last: number): number | undefined {
    for (let index = first; index <= last; index++) if (!this.readContext(index)) return index;
    return undefined;
  }

  /** Asks for rows that need not be in view. */
  fetch(first: number, last: number): void {
    this.isRenewed = false;
    this.binding?.getContexts(first, last + 1 - first, 0);
  }

  /** Asks again for what could not be read. */
  retry(): void {
    this.isHalted = false;
  }

  changed(reason?: string): void {
    const isOfOther = this.followOwner();
    const startsOver = isOfOther || STARTING_OVER.includes(reason);
    this.isHalted = false;
    // A tree keeps its former rows by itself.
    this.awaitsOrder ||= reason === ChangeReason.Sort && !this.tree;
    this.awaitsOthers ||= startsOver;
    this.isRenewed ||= startsOver || reason === ChangeReason.Refresh;
    if (reason === ChangeReason.Refresh) {
      this.awaitsRefresh = true;
      this.selection.awaited.askAgain();
    }
    const isAtHand = this.binding?.getModel() instanceof ClientModel;
    if (isAtHand) this.refreshes++;
    // In another order, a service's records may be on pages that have not been read.
    const staysKnown = reason === ChangeReason.Sort && isAtHand;
    this.selection.rowsChanged(startsOver && !staysKnown);
    if (this.isRenewing) this.dropGone();
    for (const reader of this.readers) reader.onRowsChange(startsOver);
  }

  /** The next record must neither seem to have the former one's rows, nor get what is typed there. */
  private followOwner(): boolean {
    const { binding, owner: former } = this;
    this.owner = binding && shownRecords.ownerOf(binding);
    const isOfOther = !!former?.key && !!this.owner && !shownRecords.isStill(former, this.owner);
    if (isOfOther) this.shown = NOTHING_SHOWN;
    return isOfOther;
  }

  /** What has been deleted doesn't wait for the answer. */
  private dropGone(): void {
    const { shown } = this;
    const entries = shown.entries.filter((entry) => !entry || entry.context.getObject() !== undefined);
    if (entries.length === shown.entries.length) return;
    this.shown = { ...shown, length: shown.length - shown.entries.length + entries.length, entries };
    this.selection.rowsLeft();
  }

  private request(first: number, count: number, threshold: number): Context[] {
    const { binding } = this;
    // A tree reads whatever is missing at once, so it is asked for whole pages, and for one at a time.
    if (this.isHalted || (this.tree && this.isLoading)) return [];
    this.isRenewed = false;
    if (this.endsAbove) {
      binding?.getContexts(0, count, threshold);
      return [];
    }
    if (!this.tree) {
      const gap = this.gapBefore(first, Math.max(threshold, count, 10));
      return binding?.getContexts(first - gap, count + gap, threshold).slice(gap) ?? [];
    }
    const page = Math.max(threshold, count);
    const start = first - (first % page);
    binding?.getContexts(start, Math.ceil((first + 2 * count) / page) * page - start);
    return [];
  }

  /** Where the length is a guess, reading goes on from the last known row: behind the real end it would never be found. */
  private gapBefore(first: number, most: number): number {
    const { binding } = this;
    if (binding?.isLengthFinal?.() !== false || !binding.getLength() || this.readContext(first)) return 0;
    let gap = 0;
    while (gap < Math.min(first, most) && !this.readContext(first - gap - 1)) gap++;
    return gap;
  }

  private entryAt(index: number, context = this.readContext(index)): RowContent | undefined {
    if (!context) return undefined;
    const node = this.tree?.findNode(index);
    return {
      context,
      record: this.recordOf(context),
      node: node && { level: node.level, isLeaf: node.isLeaf, isExpanded: node.nodeState.expanded },
    };
  }

  private connect(binding: RowsBinding | undefined): void {
    if (binding instanceof TreeBinding) {
      binding._bKeepsBranches = true;
      readAsRows(binding);
    }
    this.connected = binding;
    this.openReads = 0;
    this.readFailed = this.isHalted = this.awaitsOrder = this.awaitsOthers = this.endsAbove = false;
    this.shown = NOTHING_SHOWN;
    this.owner = binding && shownRecords.ownerOf(binding);
    this.selection.rowsChanged(true);
    binding?.attachEvent("dataRequested", () => {
      if (binding === this.connected) this.openReads++;
    });
    binding?.attachEvent("dataReceived", (event) => {
      if (binding !== this.connected) return;
      this.openReads = Math.max(this.openReads - 1, 0);
      this.awaitsOrder &&= this.openReads > 0;
      this.readFailed = hasReadFailed(event);
      // Version 2 tells neither data nor an error of a read that was given up. Another one is about to begin.
      const isAnswered = !this.readFailed && (!binding.aKeys || !!event.getParameter("data"));
      this.endsAbove = !this.tree && isAnswered && !binding.getLength() && binding.isLengthFinal?.() === false;
      if (this.awaitsRefresh && !this.isLoading && isAnswered) {
        this.awaitsRefresh = false;
        this.refreshes++;
      }
      this.changed();
      this.isHalted = this.readFailed && !this.isRenewed;
      if (this.readFailed && this.length > 0) for (const reader of this.readers) reader.onReadFailure();
    });
  }
}
