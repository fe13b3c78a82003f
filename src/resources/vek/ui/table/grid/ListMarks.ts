import type RowSource from "./RowSource";

/** Selected rows that stay with their records. It answers the calls with which a paged tree keeps its own. */
export default class ListMarks {
  /** The record by its index; none for a row that is not read yet. */
  private records = new Map<number, unknown>();
  /** Selected records that have left their rows, and may be in one that has yet to be read. */
  private missing = new Set<unknown>();

  constructor(private readonly source: RowSource) {}

  getSelectedIndices(): number[] {
    return [...this.records.keys()].sort((a, b) => a - b);
  }

  addSelectionInterval(from: number, to: number): void {
    const last = Math.min(Math.max(from, to), this.source.length - 1);
    for (let index = Math.max(Math.min(from, to), 0); index <= last; index++) {
      this.records.set(index, this.recordAt(index));
    }
  }

  removeSelectionInterval(from: number, to: number): void {
    const [first, last] = [Math.min(from, to), Math.max(from, to)];
    for (const index of this.records.keys()) if (index >= first && index <= last) this.records.delete(index);
    if (first <= 0 && last >= this.source.length - 1) this.missing.clear();
  }

  setSelectedIndex(index: number): void {
    this.records.clear();
    this.missing.clear();
    if (index >= 0) this.addSelectionInterval(index, index);
  }

  /** After a change of the list: the marks go where their records are now, or go with them. */
  followRecords(): void {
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
    this.records = kept;
  }

  private recordAt(index: number): unknown {
    const context = this.source.contextAt(index);
    return context && this.source.recordOf(context);
  }
}
