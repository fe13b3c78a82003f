import script from "vek.util.script";
import type { Value, Values } from "../types";

export interface Missing {
  record: unknown;
  /** Where it was. */
  index: number;
  /** False if a copy cannot be meant, since the list is another record's now. */
  hasCopies?: boolean;
}

export interface ChangedList {
  before: readonly unknown[];
  entries: readonly unknown[];
  /** The indexes of the entries that may be what is missing, in ascending order. */
  free: readonly number[];
  /** The value that names a record. An application declares it. */
  keyOf?(record: unknown): unknown;
  /** The members by which a copy can be known; nothing for what is never copied. */
  membersOf(record: unknown): Values | undefined;
}

type IsSame = (one: unknown, other: unknown) => boolean;

/** So many records tell what a list's members are like. */
const SAMPLE = 100;
const REPEATED = -1;

/**
 * Finds records in a changed list: the same objects, or else copies of them. A copy is known by the declared key and by
 * nothing else. Without one it has the same content, or the same value in a member that obviously is a key.
 * @returns For each record its index, or -1 if it is gone. A wrong guess would let users write to another record.
 */
export default function findRecords(missing: readonly Missing[], list: ChangedList): number[] {
  const { before, entries, free, keyOf, membersOf } = list;
  if (!free.length) return missing.map(() => -1);
  const search = new Search(missing, entries);
  search.match(free, (record) => record);
  search.leaveOut(({ hasCopies }) => hasCopies === false);
  if (search.isDone) return search.places;

  // Whoever was in the list before is another record, however alike they are.
  const known = new Set(before);
  let fresh = free.filter((index) => !known.has(entries[index]));
  if (keyOf) {
    const readKey = (record: unknown) => toValue(keyOf(record));
    search.match(fresh, readKey);
    search.leaveOut(({ record }) => readKey(record) !== undefined);
    if (search.isDone) return search.places;
    fresh = fresh.filter((index) => readKey(entries[index]) === undefined);
  }
  search.leaveOut(({ record }) => !membersOf(record));
  search.matchInPlace(fresh, script.equal);
  if (search.isDone) return search.places;

  const name = mostDistinct(search.open.map((record) => membersOf(record) as Values));
  search.match(fresh, (record) => toValue(membersOf(record)?.[name]) ?? null, script.equal);
  if (!keyOf && !search.isDone) search.matchEach(fresh, createGuess(search.open, list));
  return search.places;
}

class Search {
  readonly places: number[];
  private readonly taken = new Set<number>();
  /** The numbers of those that have not been found. */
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

  get open(): unknown[] {
    return this.rest.map((at) => this.missing[at].record);
  }

  leaveOut(isGone: (missing: Missing) => boolean): void {
    this.rest = this.rest.filter((at) => !isGone(this.missing[at]));
  }

  /** Gives each missing record the first of the entries that has the same value. */
  match(indexes: readonly number[], read: (record: unknown) => unknown, isSame: IsSame = () => true): void {
    const wanted = new Map<unknown, number[]>();
    for (const at of this.rest) {
      const value = read(this.missing[at].record);
      const group = wanted.get(value);
      if (group) group.push(at);
      else if (value !== undefined) wanted.set(value, [at]);
    }
    for (const index of indexes) {
      if (wanted.size === 0) break;
      if (this.taken.has(index)) continue;
      const entry = this.entries[index];
      const value = read(entry);
      const group = wanted.get(value);
      const position = group ? group.findIndex((at) => isSame(this.missing[at].record, entry)) : -1;
      if (!group || position < 0) continue;
      this.take(group.splice(position, 1)[0], index);
      if (!group.length) wanted.delete(value);
    }
    this.dropFound();
  }

  /** The same for a list in which little has moved. */
  matchInPlace(indexes: readonly number[], isSame: IsSame): void {
    const wanted = new Map(this.rest.map((at) => [this.missing[at].index, at]));
    for (const index of indexes) {
      if (wanted.size === 0) break;
      const at = wanted.get(index);
      if (at === undefined) continue;
      wanted.delete(index);
      if (!this.taken.has(index) && isSame(this.missing[at].record, this.entries[index])) this.take(at, index);
    }
    this.dropFound();
  }

  /** @param find Gives a record's index among the entries, if it knows. */
  matchEach(indexes: readonly number[], find: (record: unknown) => number | undefined): void {
    const free = new Set(indexes);
    for (const at of this.rest) {
      const index = find(this.missing[at].record);
      if (index !== undefined && free.has(index) && !this.taken.has(index)) this.take(at, index);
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
 * And most members of the record itself must be the same.
 */
function createGuess(lost: unknown[], { before, entries, membersOf }: ChangedList) {
  const former = before.map(membersOf);
  const present = entries.map(membersOf);
  const step = Math.ceil(before.length / SAMPLE);
  const sample = before.filter((_, index) => index % step === 0);
  const keys = Object.keys(membersOf(lost[0]) ?? {}).flatMap((name) => {
    const read = (record: unknown) => toValue(membersOf(record)?.[name]);
    const values = new Set([...sample, ...lost].map(read));
    if (2 * values.size <= sample.length) return [];
    const places = findUnique(values, name, former, present);
    const find = (record: unknown) => places.get(read(record));
    return 2 * sample.filter((record) => find(record) !== undefined).length > sample.length ? [find] : [];
  });
  const isEqual = (record: unknown) => script.equal(record, entries[keys[0](record) ?? -1]);
  const isSameList = keys.length > 1 || (keys.length > 0 && 2 * sample.filter(isEqual).length >= sample.length);
  return (record: unknown): number | undefined => {
    if (!isSameList) return undefined;
    const [index, ...others] = keys.map((find) => find(record));
    const isClear = index !== undefined && others.every((other) => other === undefined || other === index);
    return isClear && isAlike(membersOf(record), present[index]) ? index : undefined;
  };
}

function isAlike(one: Values = {}, other: Values = {}): boolean {
  const names = Object.keys(one);
  return 2 * names.filter((name) => script.equal(one[name], other[name])).length > names.length;
}

type Members = readonly (Values | undefined)[];

/** Where each of the values is in a member of the present records, if neither they nor the former ones repeat it. */
function findUnique(values: Set<unknown>, name: string, former: Members, present: Members): Map<unknown, number> {
  const places = new Map<unknown, number>();
  const seen = new Set<unknown>();
  for (let index = 0; index < present.length; index++) {
    const value = present[index]?.[name];
    if (values.has(value)) places.set(value, places.has(value) ? REPEATED : index);
  }
  for (const members of former) {
    const value = members?.[name];
    if (!places.has(value)) continue;
    if (seen.has(value)) places.set(value, REPEATED);
    seen.add(value);
  }
  for (const [value, index] of places) if (index === REPEATED || value === undefined) places.delete(value);
  return places;
}

function mostDistinct(records: Values[]): string {
  const countOf = (name: string) => new Set(records.map((record) => toValue(record[name]))).size;
  const counts = Object.keys(records[0]).map((name) => [name, countOf(name)] as const);
  return counts.sort(([, a], [, b]) => b - a)[0]?.[0] ?? "";
}

/** A plain value that says something; nothing otherwise. */
const toValue = (value: Value): Value =>
  value === null || value === "" || typeof value === "object" ? undefined : value;
