import ClientModel from "vek/ui/model/ClientModel";
import type Context from "vek/ui/model/Context";
import type Filter from "vek/ui/model/Filter";
import FilteredValues from "vek/ui/model/FilteredValues";
import findRepeated from "vek/ui/model/findRepeated";
import LeftRecords from "./LeftRecords";
import type RowSource from "./RowSource";

/**
 * Selected rows that stay with their records, and all rows of a record together. It answers the calls with which a paged
 * tree keeps its own.
 */
export default class ListMarks {
  /** The record by its index; none for a row that is not read yet. */
  private records = new Map<number, unknown>();
  /** Selected records that have left their rows, and may be in one that has yet to be read, or in a closed branch. */
  private missing = new Set<unknown>();
  /** Of the selected records: a list that is read anew has none at first for the rows that are out of view. */
  private readonly known = new Map<unknown, { context: Context; values: FilteredValues; refreshes: number }>();
  private repeated?: Map<unknown, number[]>;
  private readonly left: LeftRecords;

  constructor(private readonly source: RowSource) {
    this.left = new LeftRecords(source);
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
    return this.known.get(this.records.get(index))?.context;
  }

  /** One for each selected record, whether it has a row at present or not. */
  getContexts(): Context[] {
    const records = this.getSelectedIndices().map((index) => this.records.get(index));
    const missing = [...this.missing].filter((record) => !this.left.has(record) && this.mayBeListed(record));
    const contexts = [...new Set([...records, ...missing])].flatMap((record) => this.known.get(record)?.context ?? []);
    // The row of a deleted record can stay until the list has been read anew.
    return contexts.filter((context) => context.getObject() !== undefined);
  }

  /** The row of a selected record; -1 if it has none. */
  indexOf(record: unknown): number {
    for (const [index, other] of this.records) if (other === record) return index;
    return -1;
  }

  addSelectionInterval(from: number, to: number): void {
    this.left.begin();
    const last = Math.min(Math.max(from, to), this.source.length - 1);
    for (let index = Math.max(Math.min(from, to), 0); index <= last; index++) {
      const record = this.recordAt(index);
      for (const row of this.rowsOf(record, index)) this.mark(this.records, row, record);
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
    this.known.clear();
    if (index >= 0) this.addSelectionInterval(index, index);
  }

  /** After a change of the list: the marks go where their records are now, or go with them. */
  followRecords(): void {
    this.repeated = undefined;
    if (!this.records.size && !this.missing.size) {
      this.left.clear();
      return;
    }
    const { length } = this.source;
    const kept = new Map<number, unknown>();
    const moved = new Map<unknown, number>();
    for (const record of this.missing) moved.set(record, length);
    for (const [index, record] of this.records) {
      const present = this.recordAt(index);
      if (!present && record && !this.isThere(record)) continue;
      if (index < length && (!record || present === record)) this.mark(kept, index, present ?? record);
      else if (record) moved.set(record, index);
    }
    let isRead = true;
    for (let index = 0; index < length && moved.size; index++) {
      const record = this.recordAt(index);
      if (!record) isRead = false;
      else if (moved.delete(record)) this.mark(kept, index, record);
    }
    this.missing.clear();
    for (const [record, index] of moved) {
      if (index < length && !this.recordAt(index) && this.mayBeListed(record)) kept.set(index, record);
      else if ((!isRead || this.source.tree) && this.isThere(record)) this.missing.add(record);
    }
    for (const [index, record] of [...kept]) for (const row of this.rowsOf(record, index)) kept.set(row, record);
    this.records = kept;
    // What has another place in the order now can be on any page.
    const isInPlace = (record: unknown) => this.known.get(record)?.values.areStill(this.source.binding?.aSorters ?? []);
    this.left.follow(new Set([...this.missing].filter(isInPlace)));
    const selected = new Set([...kept.values(), ...this.missing]);
    for (const record of this.known.keys()) if (!selected.has(record)) this.known.delete(record);
  }

  /** Not deleted since. */
  private isThere(record: unknown): boolean {
    return Boolean(this.known.get(record)?.context.getObject());
  }

  /** Whether the list may still have a record that isn't among the rows at hand. */
  private mayBeListed(record: unknown): boolean {
    return Boolean(this.source.tree || this.known.get(record)?.values.areStill(this.filters));
  }

  private get filters(): Filter[] {
    const { aFilters = [], aApplicationFilters = [] } = this.source.binding ?? {};
    return [...aFilters, ...aApplicationFilters];
  }

  private rowsOf(record: unknown, index: number): number[] {
    this.repeated ??= this.findRepeated();
    return this.repeated.get(record) ?? [index];
  }

  private findRepeated(): Map<unknown, number[]> {
    // A client's model has each record once.
    const indices = this.source.binding?.getModel() instanceof ClientModel ? [] : this.source.readIndices;
    return findRepeated(indices, (index) => this.recordAt(index));
  }

  private recordAt(index: number): unknown {
    const context = this.source.contextAt(index);
    return context && this.source.recordOf(context);
  }

  private mark(marks: Map<number, unknown>, index: number, record: unknown): void {
    marks.set(index, record);
    const context = this.source.contextAt(index);
    if (!record || !context) return;
    const { refreshes, binding } = this.source;
    const { values = new FilteredValues(context), refreshes: former } = this.known.get(record) ?? {};
    const rules = [...this.filters, ...(binding?.aSorters ?? [])];
    if (former === refreshes) values.note(rules);
    else values.confirm(rules);
    this.known.set(record, { context, values, refreshes });
  }
}
