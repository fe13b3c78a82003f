import type Binding from "./Binding";

/** Stands for the bindings that cannot say what they read. */
const EVERYTHING = Symbol();

/** A model's bindings. The lists it hands out never change, so who goes through one may add and remove bindings. */
export default class BindingRegistry {
  private readonly bindings = new Set<Binding>();
  private snapshot?: Binding[];
  private readers?: Map<unknown, Binding[]>;
  private removals = 0;

  add(binding: Binding): void {
    this.bindings.add(binding);
    this.snapshot = this.readers = undefined;
  }

  remove(binding: Binding): void {
    if (!this.bindings.delete(binding)) return;
    this.removals++;
    this.snapshot = this.readers = undefined;
  }

  list(): readonly Binding[] {
    this.snapshot ??= [...this.bindings];
    return this.snapshot;
  }

  /**
   * Asks all that are there now, or those given, but for those that are removed meanwhile, as with the rows of an emptied
   * list. One that fails, for a filter of the app's, say, is told of, and the others are asked.
   */
  askEach(ask: (binding: Binding) => void, among: Iterable<Binding> = this.list()): void {
    const before = this.removals;
    for (const binding of among) {
      if (this.removals !== before && !this.bindings.has(binding)) continue;
      try {
        ask(binding);
      } catch (error) {
        reportError(error);
      }
    }
  }

  /** The bindings that a new plain value in a record's member may concern; nothing if the record is not known. */
  readersOf(record: object, member: string): readonly Binding[] | undefined {
    this.readers ??= this.groupByWatched();
    const ofRecord = this.readers.get(record);
    const ofMember = this.readers.get(member);
    const ofAll = this.readers.get(EVERYTHING);
    return ofMember || ofAll ? ofRecord?.concat(ofMember ?? [], ofAll ?? []) : ofRecord;
  }

  /** The bindings that any change in these records may concern. */
  readersOfAll(records: readonly unknown[]): Iterable<Binding> {
    this.readers ??= this.groupByWatched();
    return new Set([...records, EVERYTHING].flatMap((record) => this.readers?.get(record) ?? []));
  }

  /** To be called when a binding watches other things than before. */
  forgetReaders(): void {
    this.readers = undefined;
  }

  private groupByWatched(): Map<unknown, Binding[]> {
    const readers = new Map<unknown, Binding[]>();
    for (const binding of this.bindings) {
      for (const watched of binding._getWatched?.() ?? [EVERYTHING]) {
        const group = readers.get(watched);
        if (group) group.push(binding);
        else readers.set(watched, [binding]);
      }
    }
    return readers;
  }
}
