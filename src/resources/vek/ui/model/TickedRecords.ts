import script from "vek.util.script";
import type { Arrangement } from "./arrangement";
import type Context from "./Context";
import type Filter from "./Filter";
import FilteredValues from "./FilteredValues";
import type ListBinding from "./ListBinding";
import type Sorter from "./Sorter";

/** How a record was shown last. */
interface Sight {
  context: Context;
  filters: Filter[];
  values: FilteredValues;
  reading: unknown;
}

/**
 * What users have ticked in a list, also where it has no row at present: on a page that is yet to be read, in a closed branch,
 * or hidden by a search. It tells these from what has left the list, since somebody has released or closed it: that isn't
 * handed to the next action. If it is back at once, it is ticked: a list that is read in pages can lose a row for a moment.
 */
export default class TickedRecords {
  private readonly sights = new Map<unknown, Sight>();
  /** With the reading that has shown it. */
  private readonly left = new Map<unknown, unknown>();
  /** By place, as the rows were read last. */
  private readonly seen = new Map<number, unknown>();
  /** Those that the rows have come through. */
  private filters: Filter[] = [];
  private sorters: Sorter[] = [];
  private reading: unknown;
  /** Of the whole list, if that is known. */
  private length?: number;
  /** Whether all rows have been read. */
  private isWhole = false;

  /** @param findList None for a tree: its pages don't tell what has left it. */
  constructor(private readonly findList: () => ListBinding | undefined) {}

  get size(): number {
    return this.sights.size;
  }

  get records(): unknown[] {
    return [...this.sights.keys()];
  }

  has(record: unknown): boolean {
    return this.sights.has(record);
  }

  contextOf(record: unknown): Context | undefined {
    return this.sights.get(record)?.context;
  }

  /** Those that the list may still have. */
  get listed(): Context[] {
    return [...this.sights].flatMap(([record, { context }]) => (this.isListed(record) ? context : []));
  }

  /** Whether the list may still have it, among the rows at hand or not. */
  isListed(record: unknown): boolean {
    const sight = this.sights.get(record);
    return !!sight && !this.hasLeft(record) && isThere(sight) && sight.values.areStill(this.filters);
  }

  /** What has got another place in the order meanwhile can be behind the rows that have been read. */
  private hasLeft(record: unknown): boolean {
    return this.left.has(record) && (this.isWhole || !!this.sights.get(record)?.values.areStill(this.sorters));
  }

  /** A row has it. */
  see(record: unknown, context: Context): void {
    if (!this.sights.size) {
      this.seen.clear();
      this.look();
    }
    const { reading } = this;
    const former = this.sights.get(record);
    const values = former?.values ?? new FilteredValues(context);
    const rules = [...this.filters, ...this.sorters];
    if (former && former.reading === reading) values.note(rules);
    else values.confirm(rules);
    this.sights.set(record, { context, filters: this.filters, values, reading });
    this.left.delete(record);
  }

  drop(record: unknown): void {
    this.sights.delete(record);
    this.left.delete(record);
  }

  clear(): void {
    this.sights.clear();
    this.left.clear();
    this.seen.clear();
  }

  /** @returns Brings back what is ticked now. */
  save(): () => void {
    const [sights, left] = [new Map(this.sights), new Map(this.left)];
    return () => {
      for (const [record, sight] of sights) this.sights.set(record, sight);
      for (const [record, reading] of left) this.left.set(record, reading);
    };
  }

  /** What the user doesn't see, though no search hides it, is on a page that is yet to be read. */
  dropUnread(): void {
    for (const [record, sight] of this.sights) if (!this.mayHide(sight)) this.drop(record);
  }

  /** What these hold now has come through the filters. */
  confirm(records: Iterable<unknown>): void {
    for (const record of records) this.sights.get(record)?.values.confirm([...this.filters, ...this.sorters]);
  }

  /** The user has asked for other rows, or another order. What he has released, say, isn't to come back ticked with these. */
  dropLeft(shown: ReadonlySet<unknown>): void {
    for (const record of this.records) if (!this.isListed(record) && !shown.has(record)) this.drop(record);
    this.left.clear();
    this.seen.clear();
  }

  /**
   * The rows have come through these filters and sorters.
   * @param shown Another one if all have come anew. Only then does a row say that its record is still in the list.
   */
  takeRules(shown?: Arrangement): void {
    const { aFilters = [], aApplicationFilters = [], aSorters = [] } = shown ?? {};
    this.reading = shown;
    this.filters = [...aFilters, ...aApplicationFilters];
    this.sorters = aSorters;
    for (const { values } of this.sights.values()) values.note([...this.filters, ...aSorters]);
  }

  /**
   * The rows have changed: finds out what has left them.
   * @param shown The ticked records that have a row.
   * @param isWhole Whether all rows have been read.
   */
  follow(shown: ReadonlySet<unknown>, isWhole: boolean): void {
    const { length: formerLength } = this;
    const list = this.findList();
    const length = list?._isShownCounted() ? list._countShown() : undefined;
    this.length = length;
    for (const [record, reading] of this.left) {
      if (reading === this.reading || shown.has(record)) continue;
      if (this.hasLeft(record)) this.drop(record);
      else this.left.delete(record);
    }
    this.isWhole = isWhole;
    if (!this.sights.size) return;
    const missing = new Map([...this.sights].filter(([record]) => !shown.has(record)));
    const leaves = (record: unknown) => this.left.has(record) || this.left.set(record, this.reading);
    if (isWhole) for (const [record, sight] of missing) if (!this.mayHide(sight)) leaves(record);
    const former = missing.size > this.left.size ? [...this.seen].sort(([a], [b]) => a - b) : [];
    const rows = this.look();
    const gone = findGone(former, rows, (record) => {
      // What has another place in the order now can be on any page.
      return !this.left.has(record) && !!missing.get(record)?.values.areStill(this.sorters);
    });
    if (!gone.size || hasUnreadGrown(without(gone, [...former, [formerLength, END]]), [...rows, [length, END]])) return;
    for (const [record, isLast] of gone) {
      // Without a count, only the record itself tells whether it is behind the last row that was read: sorted there, or pushed by
      // new ones.
      if (length === undefined && this.isListed(record)) list?._readApart?.((missing.get(record) as Sight).context);
      if (length !== undefined || !isLast) leaves(record);
    }
  }

  private look(): ReadonlyMap<number, unknown> {
    const list = this.findList();
    const rows = new Map<number, unknown>();
    for (const place of list?._listShownPlaces() ?? []) {
      const context = list?._shownAt(place);
      if (context) rows.set(place, context.getModel().keyOf(context));
    }
    for (const [place, record] of rows) this.seen.set(place, record);
    return rows;
  }

  /** Whether the list is narrowed down by more than what a record has come through. Filters on one path are alternatives. */
  private mayHide(sight: Sight): boolean {
    const [then, now] = [sight.filters, this.filters];
    const on = (path?: string) => (filter: Filter) => filter.sPath === path;
    return now.some(({ sPath }) => !script.equal(then.filter(on(sPath)), now.filter(on(sPath))));
  }
}

/** Not deleted since. */
const isThere = ({ context }: Sight) => context.getObject() !== undefined;

/** What stands where, in that order, and behind it the end of the list, if its place is known. */
type Places = [place: number | undefined, record: unknown][];
const END = {};

/**
 * Those that were between two rows which are still in that order, and no row there has yet to be read.
 * @returns Of each, whether it was behind all rows that are still there.
 */
function findGone(former: Places, rows: ReadonlyMap<number, unknown>, isMeant: (record: unknown) => boolean) {
  const places = new Map([...rows].map(([place, record]) => [record, place]));
  const gone = new Map<unknown, boolean>();
  let between: unknown[] = [];
  let before = -1;
  for (const [, record] of former) {
    const place = places.get(record);
    if (place === undefined) {
      if (isMeant(record)) between.push(record);
      continue;
    }
    if (between.length && place > before && isFilled(rows, before + 1, place))
      for (const one of between) gone.set(one, false);
    between = [];
    before = place;
  }
  if (rows.has(before + 1)) for (const one of between) gone.set(one, true);
  return gone;
}

/** What was behind these records moves up. */
function without(gone: ReadonlyMap<unknown, unknown>, places: Places): Places {
  let count = 0;
  return places.flatMap(([place, record]): Places => {
    if (!gone.has(record)) return [[place && place - count, record]];
    count++;
    return [];
  });
}

/** Whether a part of the list that has yet to be read has more rows than it had. What is missing may have been sorted into it. */
function hasUnreadGrown(former: Places, present: Places): boolean {
  const formerPlaces = new Map(former.map(([place, record]) => [record, place]));
  const rows = new Map(present);
  let [last, formerLast] = [-1, -1];
  for (const [place, record] of present) {
    const formerPlace = formerPlaces.get(record);
    if (place === undefined || formerPlace === undefined) continue;
    if (place - last > formerPlace - formerLast && !isFilled(rows, last + 1, place - 1)) return true;
    [last, formerLast] = [place, formerPlace];
  }
  return false;
}

function isFilled(rows: ReadonlyMap<number | undefined, unknown>, from: number, to: number): boolean {
  for (let place = from; place <= to; place++) if (!rows.has(place)) return false;
  return true;
}
