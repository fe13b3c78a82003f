import type Binding from "./Binding";

/** Stands for the bindings that cannot say what they read. */
const EVERYTHING = Symbol();

/** A model's bindings. The lists it hands out never change, so who goes through one may add and remove bindings. */
export default class BindingRegistry {
  private readonly bindings = new Set<Binding>();
  private snapshot?: Binding[];
  /** By what they watch. Those that have gone, or watch something else now, stay there for a while. */
  private readers?: Map<unknown, Binding[]>;
  /** Those that have yet to be put there. */
  private readonly newReaders = new Set<Binding>();
  private departures = 0;
  private removals = 0;

  add(binding: Binding): void {
    this.bindings.add(binding);
    this.snapshot = undefined;
    if (this.readers) this.newReaders.add(binding);
  }

  remove(binding: Binding): void {
    if (!this.bindings.delete(binding)) return;
    this.removals++;
    this.snapshot = undefined;
    this.noteDeparture();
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
    const ofRecord = this.readersOfOne(record);
    if (ofRecord.length === 0) return undefined;
    const [ofMember, ofAll] = [this.readersOfOne(member), this.readersOfOne(EVERYTHING)];
    return ofMember.length + ofAll.length > 0 ? ofRecord.concat(ofMember, ofAll) : ofRecord;
  }

  /** The bindings that any change in these records may concern. */
  readersOfAll(records: readonly unknown[]): Iterable<Binding> {
    return new Set([...records, EVERYTHING].flatMap((record) => this.readersOfOne(record)));
  }

  /** To be called when a binding watches other things than before. */
  regroup(binding: Binding): void {
    if (!this.readers || !this.bindings.has(binding)) return;
    this.newReaders.add(binding);
    this.noteDeparture();
  }

  /** To be called when any binding may do so. */
  forgetReaders(): void {
    this.readers = undefined;
    this.newReaders.clear();
    this.departures = 0;
  }

  private noteDeparture(): void {
    if (this.readers && ++this.departures > this.bindings.size) this.forgetReaders();
  }

  private readersOfOne(watched: unknown): readonly Binding[] {
    const group = this.groupByWatched().get(watched) ?? NONE;
    if (this.departures === 0) return group;
    return group.filter((binding) => this.bindings.has(binding) && watchedBy(binding).includes(watched));
  }

  /** Once all are there, a change costs no more than the bindings that it brings. */
  private groupByWatched(): Map<unknown, Binding[]> {
    if (this.readers && this.newReaders.size === 0) return this.readers;
    const bindings = this.readers ? this.newReaders : this.bindings;
    this.readers ??= new Map();
    for (const binding of bindings) {
      for (const watched of watchedBy(binding)) {
        const group = this.readers.get(watched);
        if (group) group.push(binding);
        else this.readers.set(watched, [binding]);
      }
    }
    this.newReaders.clear();
    return this.readers;
  }
}

const NONE: readonly Binding[] = Object.freeze([]);

const watchedBy = (binding: Binding): readonly unknown[] => binding._getWatched?.() ?? [EVERYTHING];
