import type { StoredBindingInfo } from "vek/ui/base/bindingInfo";
import shownRecords from "vek/ui/base/shownRecords";
import arrangement from "vek/ui/model/arrangement";
import ChangeReason from "vek/ui/model/ChangeReason";
import ClientListBinding from "vek/ui/model/ClientListBinding";
import ClientModel from "vek/ui/model/ClientModel";
import type { FlatTreeBinding } from "vek/ui/model/ClientTreeBindingAdapter";
import type Context from "vek/ui/model/Context";
import type ListBinding from "vek/ui/model/ListBinding";
import type { Rows } from "vek/ui/model/ListBinding";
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

type RowsBinding = ListBinding & { _bKeepsBranches?: boolean; bInitial?: boolean };

const STARTING_OVER: unknown[] = [ChangeReason.Sort, ChangeReason.Filter, ChangeReason.Context];

/** A list or tree binding as numbered rows, with their selection. Several tables can show one source. */
export default class RowSource {
  readonly readers = new Set<RowReader>();
  readonly selection = new RowSelection(this);
  private connected?: RowsBinding;
  /** After a failure the missing rows are asked for again when the user has moved on, or the data has changed. */
  private isHalted = false;
  /** The last read brought nothing, and the service doesn't tell how many rows there are above. */
  private endsAbove = false;
  /** How many rows there were when they were read last. */
  private formerLength = 0;
  private isOfOther = shownRecords.followOwner();
  private isRearranged = arrangement.follow();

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
    return !!this.binding?._oArrival?.isOpen;
  }

  /** Whether the last read brought nothing but an error. */
  get hasFailed(): boolean {
    return !!this.binding?._oArrival?.failure;
  }

  /** Whether rows may still come although there are none. */
  get isWaiting(): boolean {
    const { binding } = this;
    return this.isLoading || (!!binding && !this.hasFailed && !!binding.bInitial && binding.isResolved());
  }

  /** What the binding shows, and what it has been asked for since. */
  get rows(): Partial<Rows> {
    return this.binding?._getRows() ?? {};
  }

  /** Whether the rows on show are still those from before a sort or a filter. */
  get isOutdated(): boolean {
    return arrangement.isOutdated(this.rows);
  }

  get length(): number {
    const { binding, tree } = this;
    return (tree ? tree.getLength() : binding?._countShown()) ?? 0;
  }

  /** Whether there are just as many rows, and not perhaps more. */
  get isCounted(): boolean {
    const { binding, tree } = this;
    return (tree ? binding?.isLengthFinal?.() : binding?._isShownCounted()) !== false;
  }

  /** How many rows have gone since they were on show, where a service tells. */
  get lostCount(): number {
    return this.isCounted ? Math.max(this.formerLength - this.length, 0) : 0;
  }

  /** Nothing for a row that is not read yet. */
  contextAt(index: number): Context | undefined {
    const { binding, tree } = this;
    if (!binding || !(index >= 0)) return undefined;
    return tree ? tree.getContextByIndex(index) : binding._shownAt(index);
  }

  /** Those at hand, in ascending order: a service may have a million others. */
  get readIndices(): number[] {
    return this.tree ? [] : (this.binding?._listShownPlaces() ?? []);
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
    this.formerLength = this.length;
    return Array.from({ length: count }, (_, slot) => this.entryAt(first + slot, given[slot]));
  }

  /** The rows at hand that follow each other around a place, without a read; the first ones if they are more than `most`. */
  around(place: number, most: number): { first: number; entries: (RowContent | undefined)[] } {
    let first = Math.min(place, this.length);
    while (first > 0 && place - first < most / 2 && this.contextAt(first - 1)) first--;
    let end = first;
    while (end - first < most && this.contextAt(end)) end++;
    return { first, entries: Array.from({ length: end - first }, (_, slot) => this.entryAt(first + slot)) };
  }

  /** Whether the rows from one to the other are there. */
  areAtHand(from: number, to: number): boolean {
    for (let index = Math.min(from, to); index <= Math.max(from, to); index++) if (!this.contextAt(index)) return false;
    return true;
  }

  firstMissing(first: number, last: number): number | undefined {
    for (let index = first; index <= last; index++) if (!this.contextAt(index)) return index;
    return undefined;
  }

  /** Asks for rows that need not be in view. */
  fetch(first: number, last: number): void {
    this.binding?.getContexts(first, last + 1 - first, 0);
  }

  /** Asks again for what could not be read. */
  retry(): void {
    this.isHalted = false;
  }

  changed(reason?: string): void {
    const isOfOther = this.isOfOther(this.binding);
    const startsOver = isOfOther || STARTING_OVER.includes(reason);
    this.isHalted = false;
    if (reason === ChangeReason.Refresh) this.selection.awaited.askAgain();
    // A tree shows the first nodes of a new order before it tells. In a list, what is selected stays with rows that stay.
    const isRearranged = this.tree ? startsOver : this.isRearranged(this.rows.shown);
    // In another order, a service's records may be on pages that have not been read.
    const staysKnown = reason === ChangeReason.Sort && this.binding?.getModel() instanceof ClientModel;
    this.selection.rowsChanged(isOfOther || (isRearranged && !staysKnown));
    for (const reader of this.readers) reader.onRowsChange(startsOver);
  }

  private request(first: number, count: number, threshold: number): Context[] {
    const { binding } = this;
    // A tree reads whatever is missing at once, so it is asked for whole pages, and for one at a time.
    if (this.isHalted || (this.tree && this.isLoading)) return [];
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
    if (this.isCounted || !binding?.getLength() || this.contextAt(first)) return 0;
    let gap = 0;
    while (gap < Math.min(first, most) && !this.contextAt(first - gap - 1)) gap++;
    return gap;
  }

  private entryAt(index: number, context = this.contextAt(index)): RowContent | undefined {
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
    this.isHalted = this.endsAbove = false;
    this.formerLength = 0;
    this.isOfOther = shownRecords.followOwner(binding);
    this.isRearranged = arrangement.follow(binding?._getRows().shown);
    this.selection.rowsChanged(true);
    binding?.attachEvent("dataReceived", (event) => {
      if (binding !== this.connected) return;
      const isAnswered = !!event.getParameter("data");
      this.endsAbove = !this.tree && isAnswered && !binding.getLength() && !this.isCounted;
      this.changed();
      // An answer that nobody wants any more says nothing of the next read, which may have yet to begin.
      this.isHalted = !!event.getParameter("error");
      if (this.isHalted && this.length > 0) for (const reader of this.readers) reader.onReadFailure();
    });
  }
}
