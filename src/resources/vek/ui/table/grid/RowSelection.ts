import type Context from "vek/ui/model/Context";
import AwaitedPick from "./AwaitedPick";
import ListMarks from "./ListMarks";
import type RowSource from "./RowSource";

export interface SelectionChange {
  /** The row selected last, or -1. */
  rowIndex: number;
  /** The rows that have changed. */
  rowIndices: number[];
  userInteraction: boolean;
}

type Marks = Pick<
  ListMarks,
  "getSelectedIndices" | "addSelectionInterval" | "removeSelectionInterval" | "setSelectedIndex"
> & { selectAll?(): void; _getSelectedContexts?(): Context[] };

/** Which rows are selected. Every change is told to the tables, also one that comes from the data. */
export default class RowSelection {
  readonly awaited: AwaitedPick;
  private readonly list: ListMarks;
  private selected = new Set<number>();
  /** The row selected last, and its record: others may have come before it since. */
  private leadIndex = -1;
  private leadRecord: unknown;
  private isStale = false;
  private isByUser = false;
  /** The rows that have dropped out with the data, and that the tables have not heard of. */
  private untold: number[] = [];

  constructor(private readonly source: RowSource) {
    this.list = new ListMarks(source);
    this.awaited = new AwaitedPick(source, this);
  }

  /** In ascending order. */
  get indices(): ReadonlySet<number> {
    this.catchUp();
    return this.selected;
  }

  /** Whether the user sees selected rows: those that drop out with the data are on show until the next drawing. */
  get isSeen(): boolean {
    return this.indices.size > 0 || this.untold.length > 0;
  }

  /** Whether all rows are selected, and those that work with the selection can have their records. */
  get isWhole(): boolean {
    const { indices, list, source } = this;
    // A list that can't tell its end has more rows than those that could be selected.
    if (indices.size < source.length || !source.isCounted) return false;
    return this.marks === list ? list.isRead : [...indices].every((index) => source.contextAt(index));
  }

  /** One row for each record, for who does something with these. */
  get distinct(): number[] {
    const { indices, list } = this;
    if (this.marks === list) return list.getDistinctIndices();
    const rows = new Map<unknown, number>();
    for (const index of indices) {
      const record = this.recordAt(index);
      if (!rows.has(record)) rows.set(record, index);
    }
    return [...rows.values()];
  }

  /** One for each selected record that has been read, also where it has no row at present. */
  get contexts(): Context[] {
    this.catchUp();
    return this.marks._getSelectedContexts?.() ?? this.list.getContexts();
  }

  /** That of a selected row, also while it is read anew. */
  contextAt(index: number): Context | undefined {
    return this.indices.has(index) ? this.list.contextAt(index) : undefined;
  }

  /** The row selected last; another one if that is gone, and -1 if none is selected. */
  get lead(): number {
    return this.rangeStart ?? this.indices.values().next().value ?? -1;
  }

  /** Where a range begins: at the row selected last, unless that is gone. */
  get rangeStart(): number | undefined {
    return this.indices.has(this.leadIndex) ? this.leadIndex : undefined;
  }

  selectOnly(index: number): void {
    this.awaited.giveUp();
    this.change(index, (marks) => marks.setSelectedIndex(index));
  }

  add(from: number, to: number): void {
    this.change(to, (marks) => marks.addSelectionInterval(from, to));
  }

  /** Those rows of a list that have been read, but for some records. */
  addRead(from: number, to: number, leftOut: ReadonlySet<unknown>): void {
    const [first, last] = [Math.min(from, to), Math.max(from, to)];
    this.change(to, (marks) => {
      for (let index = first; index <= last; index++) {
        const isMeant = this.source.contextAt(index) && !leftOut.has(this.recordAt(index));
        if (isMeant) marks.addSelectionInterval(index, index);
      }
    });
  }

  remove(from: number, to: number): void {
    this.awaited.leaveOut(from, to);
    this.change(undefined, (marks) => marks.removeSelectionInterval(from, to));
  }

  selectAll(): void {
    this.change(0, (marks) => (marks.selectAll ? marks.selectAll() : marks.addSelectionInterval(0, Infinity)));
  }

  /** The changes that the function makes are told as the user's. */
  byUser(change: () => void): void {
    this.isByUser = true;
    try {
      change();
    } finally {
      this.isByUser = false;
    }
  }

  rowsChanged(startsOver: boolean): void {
    this.isStale = true;
    if (!startsOver) return;
    this.awaited.giveUp();
    this.marks.setSelectedIndex(-1);
    this.readMarks();
  }

  /** Tells of rows that a change of the data has taken out of the selection, or brought into it. */
  settle(): void {
    this.catchUp();
    this.tell(this.untold.splice(0));
    this.awaited.goOn();
  }

  /** A tree that is read page by page keeps its own, since only it knows which of its rows are still to come. */
  private get marks(): Marks {
    const { tree } = this.source;
    return tree && "selectAll" in tree ? (tree as Marks) : this.list;
  }

  private catchUp(): void {
    if (this.isStale) this.readMarks();
  }

  private readMarks(): void {
    const { selected: before } = this;
    this.isStale = false;
    this.list.followRecords();
    this.takeMarked();
    this.followLead();
    if (this.selected.size !== before.size) this.untold = difference(before, this.selected);
  }

  /** The same set for as long as it holds the same rows. */
  private takeMarked(): void {
    const { selected: before } = this;
    const selected = new Set(this.marks.getSelectedIndices());
    if (selected.size !== before.size || [...selected].some((index) => !before.has(index))) this.selected = selected;
  }

  private followLead(): void {
    const present = this.recordAt(this.leadIndex);
    this.leadRecord ??= present;
    if (!this.leadRecord || present === this.leadRecord) return;
    const isLead = (index: number) => this.recordAt(index) === this.leadRecord;
    // A row that is read anew is still marked as that of its record.
    this.leadIndex =
      this.marks === this.list ? this.list.indexOf(this.leadRecord) : ([...this.selected].find(isLead) ?? -1);
  }

  private recordAt(index: number): unknown {
    const context = this.source.contextAt(index);
    return context && this.source.recordOf(context);
  }

  private change(lead: number | undefined, apply: (marks: Marks) => void): void {
    const before = this.indices;
    apply(this.marks);
    if (lead !== undefined) [this.leadIndex, this.leadRecord] = [lead, this.recordAt(lead)];
    this.takeMarked();
    this.tell(difference(before, this.selected));
  }

  private tell(rowIndices: number[]): void {
    if (!rowIndices.length) return;
    const change = { rowIndex: this.lead, rowIndices, userInteraction: this.isByUser };
    // What a listener changes in turn is its own doing.
    this.isByUser = false;
    for (const reader of this.source.readers) reader.onSelectionChange(change);
  }
}

function difference(one: ReadonlySet<number>, other: ReadonlySet<number>): number[] {
  return [...one, ...other].filter((index) => one.has(index) !== other.has(index)).sort((a, b) => a - b);
}
