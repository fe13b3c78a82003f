import script from "vek.util.script";
import type { Value, Values } from "../types";

export interface Missing {
  record: unknown;
  /** Where it was. */
  index: number;
}

export interface ChangedList {
  before: readonly unknown[];
  entries: readonly unknown[];
  /** The indexes of the entries that may be what is missing. */
  free: readonly number[];
  /** The value that names a record. An application declares it. */
  keyOf?(record: unknown): unknown;
  /** The members by which a copy can be known; nothing for what is never copied. */
  membersOf(record: unknown): Values | undefined;
}

/** So many records tell what a list's members are like. */
const SAMPLE = 100;

/**
 * Finds records in a changed list: the same objects, or else copies of them. A copy is known by the declared key and by
 * nothing else. Without one it has the same content, or the same value in a member that obviously is a key.
 * @returns For each record its index, or -1 if it is gone. A wrong guess would let users write to another record.
 */
export default function findRecords(missing: readonly Missing[], list: ChangedList): number[] {
  const { before, entries, free, keyOf, membersOf } = list;
  const search = new Search(missing, entries);
  search.match(free, (record) => record);
  if (search.isDone) return search.places;

  // Whoever was in the list before is another record, however alike they are.
  const known = new Set(before);
  const fresh = free.filter((index) => !known.has(entries[index]) && membersOf(entries[index]));
  if (!fresh.length) return search.places;
  const isKeyed = (record: unknown) => keyOf !== undefined && isValue(keyOf(record));
  if (keyOf) search.match(fresh, (record) => (isValue(keyOf(record)) ? keyOf(record) : undefined));
  search.leaveOut(({ record }) => !membersOf(record) || isKeyed(record));
  if (search.isDone) return search.places;

  const unkeyed = keyOf ? fresh.filter((index) => !isKeyed(entries[index])) : fresh;
  search.matchInPlace(new Set(unkeyed), script.equal);
  const name = mostDistinct(search.open.map(({ record }) => membersOf(record) as Values));
  const read = (record: unknown) => (name === undefined ? null : membersOf(record)?.[name]);
  search.match(unkeyed, (record) => (isValue(read(record)) ? read(record) : null), script.equal);
  if (!keyOf && !search.isDone) matchByObviousKey(search, list, unkeyed);
  return search.places;
}

class Search {
  readonly places: number[];
  private readonly taken = new Set<number>();
  private rest: number[];

  constructor(
    private readonly missing: readonly Missing[],
    private readonly entries: readonly unknown[],
  ) {
    this.places = missing.map(() => -1);
    this.rest = missing.map((_, at) => at);
  }

  get isDone(): boolean {
    return this.rest.length === 0;
  }

  get open(): Missing[] {
    return this.rest.map((at) => this.missing[at]);
  }

  leaveOut(isGone: (missing: Missing) => boolean): void {
    this.rest = this.rest.filter((at) => !isGone(this.missing[at]));
  }

  /** Gives each missing record the first of the entries that has the same value. */
  match(
    indexes: readonly number[],
    read: (record: unknown) => unknown,
    isSame: (one: unknown, other: unknown) => boolean = () => true,
  ): void {
    const wanted = new Map<unknown, number[]>();
    for (const at of this.rest) {
      const value = read(this.missing[at].record);
      const group = wanted.get(value);
      if (group) group.push(at);
      else if (value !== undefined) wanted.set(value, [at]);
    }
    let open = this.rest.length;
    for (const index of indexes) {
      if (open === 0) break;
      const entry = this.entries[index];
      const group = this.taken.has(index) ? undefined : wanted.get(read(entry));
      const position = group?.findIndex((at) => isSame(this.missing[at].record, entry)) ?? -1;
      if (!group || position < 0) continue;
      this.take(group.splice(position, 1)[0], index);
      open--;
    }
    this.dropFound();
  }

  /** The same for a list in which little has moved. */
  matchInPlace(indexes: ReadonlySet<number>, isSame: (one: unknown, other: unknown) => boolean): void {
    for (const at of this.rest) {
      const { record, index } = this.missing[at];
      if (indexes.has(index) && !this.taken.has(index) && isSame(record, this.entries[index])) this.take(at, index);
    }
    this.dropFound();
  }

  /** @param find Gives the record's index among the entries, or -1. */
  matchEach(indexes: ReadonlySet<number>, find: (record: unknown) => number): void {
    for (const at of this.rest) {
      const index = find(this.missing[at].record);
      if (indexes.has(index) && !this.taken.has(index)) this.take(at, index);
    }
    this.dropFound();
  }

  private take(at: number, index: number): void {
    this.places[at] = index;
    this.taken.add(index);
  }

  private dropFound(): void {
    this.rest = this.rest.filter((at) => this.places[at] < 0);
  }
}

/**
 * A member counts as a key if its values are unique and most of them have come back. It must be clear that this still is
 * the same list, not another one that is numbered alike: more than one such member says so, or most records are equal.
 */
function matchByObviousKey(search: Search, { before, entries, membersOf }: ChangedList, fresh: number[]): void {
  const step = Math.ceil(before.length / SAMPLE);
  const sample = before.filter((_, index) => index % step === 0);
  const lost = search.open.map(({ record }) => record);
  const names = Object.keys(membersOf(lost[0]) ?? {});
  const keys = names.flatMap((name) => {
    const read = (record: unknown) => membersOf(record)?.[name];
    const places = uniquePlaces([...sample, ...lost].map(read), before.map(read), entries.map(read));
    const find = (record: unknown) => places.get(read(record)) ?? -1;
    return 2 * sample.filter((record) => find(record) >= 0).length > sample.length ? [find] : [];
  });
  if (!keys.length) return;
  const equal = sample.filter((record) => script.equal(record, entries[keys[0](record)]));
  if (keys.length < 2 && 2 * equal.length < sample.length) return;
  search.matchEach(new Set(fresh), (record) => {
    const [index, ...others] = keys.map((find) => find(record));
    return others.every((other) => other < 0 || other === index) ? index : -1;
  });
}

/** Where each of the wanted values is in the second list, if it is once in either. */
function uniquePlaces(wanted: unknown[], before: unknown[], entries: unknown[]): Map<unknown, number> {
  const counts = new Map(wanted.filter(isValue).map((value) => [value, { before: 0, now: 0, index: -1 }]));
  for (const value of before) {
    const count = counts.get(value);
    if (count) count.before++;
  }
  for (const [index, value] of entries.entries()) {
    const count = counts.get(value);
    if (count) Object.assign(count, { now: count.now + 1, index });
  }
  return new Map(
    [...counts].flatMap(([value, { before, now, index }]) => (before === 1 && now === 1 ? [[value, index]] : [])),
  );
}

function mostDistinct(records: Values[]): string | undefined {
  const counts = Object.keys(records[0] ?? {}).map(
    (name) => [name, new Set(records.map((record) => record[name]).filter(isValue)).size] as const,
  );
  return counts.sort(([, a], [, b]) => b - a)[0]?.[0];
}

const isValue = (value: Value): boolean =>
  value !== undefined && value !== null && value !== "" && typeof value !== "object";
