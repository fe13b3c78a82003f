import type Context from "vek/ui/model/Context";
import findRepeated from "vek/ui/model/findRepeated";
import TickedRecords from "vek/ui/model/TickedRecords";
import type RowSource from "./RowSource";

/**
 * Selected rows that stay with their records, and all rows of a record together. It answers the calls with which a paged
 * tree keeps its own.
 */
export default class ListMarks {
  /** The record by its index; none for a row that is not read yet. */
  private records = new Map<number, unknown>();
  /** Selected records that have been read. Those without a row may be in one that has yet to be read, or in a closed branch. */
  private readonly ticked: TickedRecords;
  private repeated?: Map<unknown, number[]>;

  constructor(private readonly source: RowSource) {
    this.ticked = new TickedRecords(() => (source.tree ? undefined : source.binding));
  }

  getSelectedIndices(): number[] {
    return [...this.records.keys()].sort((a, b) => a - b);
  }

  /** The first row of each record. */
  getDistinctIndices(): number[] {
    const indices = this.getSelectedIndices();
    const others = new Set([...(this.repeated?.values() ?? [])].flatMap((rows) => rows.slice(1)));
    return others.size ? indices.filter((index) => !others.has(index)) : indices;
  }

  /** Whether the app can have the records of all selected rows. */
  get isRead(): boolean {
    for (const record of this.records.values()) if (!record) return false;
    return true;
  }

  contextAt(index: number): Context | undefined {
    return this.ticked.contextOf(this.records.get(index));
  }

  /** One for each selected record, whether it has a row at present or not. */
  getContexts(): Context[] {
    const records = new Set(this.getSelectedIndices().map((index) => this.records.get(index)));
    const shown = [...records].flatMap((record) => this.ticked.contextOf(record) ?? []);
    const others = this.ticked.listed.filter((context) => !records.has(this.source.recordOf(context)));
    // The row of a deleted record can stay until the list has been read anew.
    return [...shown.filter((context) => context.getObject() !== undefined), ...others];
  }

  /** The row of a selected record; -1 if it has none. */
  indexOf(record: unknown): number {
    for (const [index, other] of this.records) if (other === record) return index;
    return -1;
  }

  addSelectionInterval(from: number, to: number): void {
    const last = Math.min(Math.max(from, to), this.source.length - 1);
    for (let index = Math.max(Math.min(from, to), 0); index <= last; index++) {
      const record = this.recordAt(index);
      for (const row of this.rowsOf(record, index)) this.mark(this.records, row, record);
    }
  }

  removeSelectionInterval(from: number, to: number): void {
    const [first, last] = [Math.min(from, to), Math.max(from, to)];
    for (const [index, record] of this.records) {
      if (index < first || index > last) continue;
      for (const row of this.rowsOf(record, index)) this.records.delete(row);
      this.ticked.drop(record);
    }
    if (first <= 0 && last >= this.source.length - 1) this.ticked.clear();
  }

  setSelectedIndex(index: number): void {
    this.records.clear();
    this.ticked.clear();
    if (index >= 0) this.addSelectionInterval(index, index);
  }

  /** After a change of the list: the marks go where their records are now, or go with them. */
  followRecords(): void {
    this.repeated = undefined;
    const { ticked } = this;
    const { length, rows, tree } = this.source;
    ticked.takeRules(rows.shown);
    const kept = new Map<number, unknown>();
    const moved = new Map<unknown, number>();
    for (const record of ticked.records) moved.set(record, length);
    for (const [index, record] of this.records) {
      const present = this.recordAt(index);
      if (index < length && (!record || present === record)) {
        this.mark(kept, index, present ?? record);
        moved.delete(record);
      } else if (record) {
        moved.set(record, index);
      }
    }
    let isRead = true;
    for (let index = 0; index < length && moved.size; index++) {
      const record = this.recordAt(index);
      if (!record) isRead = false;
      else if (moved.delete(record)) this.mark(kept, index, record);
    }
    for (const [record, index] of moved) {
      if (ticked.contextOf(record)?.getObject() === undefined) ticked.drop(record);
      else if (index < length && !this.recordAt(index) && ticked.isListed(record)) kept.set(index, record);
    }
    for (const [index, record] of [...kept]) for (const row of this.rowsOf(record, index)) kept.set(row, record);
    this.records = kept;
    ticked.follow(new Set(kept.values()), isRead && !tree);
  }

  private rowsOf(record: unknown, index: number): number[] {
    this.repeated ??= this.findRepeated();
    return this.repeated.get(record) ?? [index];
  }

  private findRepeated(): Map<unknown, number[]> {
    return findRepeated(this.source.readIndices, (index) => this.recordAt(index));
  }

  private recordAt(index: number): unknown {
    const context = this.source.contextAt(index);
    return context && this.source.recordOf(context);
  }

  private mark(marks: Map<number, unknown>, index: number, record: unknown): void {
    marks.set(index, record);
    const context = this.source.contextAt(index);
    if (record && context) this.ticked.see(record, context);
  }
}
