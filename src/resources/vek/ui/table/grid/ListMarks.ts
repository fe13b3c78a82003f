import ClientModel from "vek/ui/model/ClientModel";
import type RowSource from "./RowSource";

/**
 * Selected rows that stay with their records, and all rows of a record together. It answers the calls with which a paged
 * tree keeps its own.
 */
export default class ListMarks {
  /** The record by its index; none for a row that is not read yet. */
  private records = new Map<number, unknown>();
  /** Selected records that have left their rows, and may be in one that has yet to be read. */
  private missing = new Set<unknown>();
  /** The rows of the records that have several, as happens where others insert some while pages are read. */
  private repeated?: Map<unknown, number[]>;

  constructor(private readonly source: RowSource) {}

  getSelectedIndices(): number[] {
    return [...this.records.keys()].sort((a, b) => a - b);
  }

  /** The first row of each record. */
  getDistinctIndices(): number[] {
    const indices = this.getSelectedIndices();
    const others = new Set([...(this.repeated?.values() ?? [])].flatMap((rows) => rows.slice(1)));
    return others.size ? indices.filter((index) => !others.has(index)) : indices;
  }

  addSelectionInterval(from: number, to: number): void {
    const last = Math.min(Math.max(from, to), this.source.length - 1);
    for (let index = Math.max(Math.min(from, to), 0); index <= last; index++) {
      const record = this.recordAt(index);
      for (const row of this.rowsOf(record, index)) this.records.set(row, record);
    }
  }

  removeSelectionInterval(from: number, to: number): void {
    const [first, last] = [Math.min(from, to), Math.max(from, to)];
    for (const [index, record] of this.records) {
      if (index >= first && index <= last) for (const row of this.rowsOf(record, index)) this.records.delete(row);
    }
    if (first <= 0 && last >= this.source.length - 1) this.missing.clear();
  }

  setSelectedIndex(index: number): void {
    this.records.clear();
    this.missing.clear();
    if (index >= 0) this.addSelectionInterval(index, index);
  }

  /** After a change of the list: the marks go where their records are now, or go with them. */
  followRecords(): void {
    this.repeated = undefined;
    if (!this.records.size && !this.missing.size) return;
    const { length } = this.source;
    const kept = new Map<number, unknown>();
    const moved = new Map<unknown, number>();
    for (const record of this.missing) moved.set(record, length);
    for (const [index, record] of this.records) {
      const present = this.recordAt(index);
      if (index < length && (!record || present === record)) kept.set(index, present ?? record);
      else if (record) moved.set(record, index);
    }
    let isRead = true;
    for (let index = 0; index < length && moved.size; index++) {
      const record = this.recordAt(index);
      if (!record) isRead = false;
      else if (moved.delete(record)) kept.set(index, record);
    }
    this.missing.clear();
    for (const [record, index] of moved) {
      if (index < length && !this.recordAt(index)) kept.set(index, record);
      else if (!isRead) this.missing.add(record);
    }
    for (const [index, record] of [...kept]) for (const row of this.rowsOf(record, index)) kept.set(row, record);
    this.records = kept;
  }

  private rowsOf(record: unknown, index: number): number[] {
    this.repeated ??= this.findRepeated();
    return this.repeated.get(record) ?? [index];
  }

  private findRepeated(): Map<unknown, number[]> {
    const rows = new Map<unknown, number[]>();
    // A client's model has each record once.
    const indices = this.source.binding?.getModel() instanceof ClientModel ? [] : this.source.readIndices;
    for (const index of indices) {
      const record = this.recordAt(index);
      const known = record ? rows.get(record) : undefined;
      if (known) known.push(index);
      else if (record) rows.set(record, [index]);
    }
    return new Map([...rows].filter(([, indices]) => indices.length > 1));
  }

  private recordAt(index: number): unknown {
    const context = this.source.contextAt(index);
    return context && this.source.recordOf(context);
  }
}
