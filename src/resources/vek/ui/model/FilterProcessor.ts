// biome-ignore-all lint/suspicious/noDoubleEquals: a number equals the text that reads as that number.
import comparable from "vek/ui/core/format/comparable";
import log from "vek.util.log";
import type Filter from "./Filter";
import type { FilterTest } from "./Filter";
import type { EntryKey } from "./ListBinding";
import type { Value } from "./types";

export type ValueGetter<One> = (entry: One, path: EntryKey) => Value;

const COMPARISONS = new Map<string | undefined, (value: Value, first: Value, second: Value) => boolean>([
  ["EQ", (value, first) => value == first],
  ["NE", (value, first) => value != first],
  ["LT", (value, first) => value < first],
  ["LE", (value, first) => value <= first],
  ["GT", (value, first) => value > first],
  ["GE", (value, first) => value >= first],
  ["BT", (value, first, second) => value >= first && value <= second],
  ["Contains", (value, first) => isText(value, "Contains") && value.includes(first)],
  ["StartsWith", (value, first) => isText(value, "StartsWith") && value.startsWith(first)],
  ["EndsWith", (value, first) => isText(value, "EndsWith") && value.endsWith(first)],
]);

/** For values that only the filter's own comparator can order. */
const ORDERS = new Map<string | undefined, (toFirst: number, toSecond: number) => boolean>([
  ["EQ", (order) => order === 0],
  ["NE", (order) => order !== 0],
  ["LT", (order) => order < 0],
  ["LE", (order) => order <= 0],
  ["GT", (order) => order > 0],
  ["GE", (order) => order >= 0],
  ["BT", (toFirst, toSecond) => toFirst >= 0 && toSecond <= 0],
]);

/** Evaluates filters over data that the page holds. */
const FilterProcessor = {
  /** The entries that pass. Filters on one path are alternatives, and so are all filters without a path. */
  apply<One>(entries: readonly One[], filters: Filter[] | null | undefined, getValue: ValueGetter<One>): One[] {
    const byPath = new Map<string | undefined, Filter[]>();
    for (const filter of filters ?? []) byPath.set(filter.sPath, [...(byPath.get(filter.sPath) ?? []), filter]);
    const groups = [...byPath];

    return entries.filter((entry) =>
      groups.every(([path, group]) =>
        path === undefined
          ? group.some((filter) => FilterProcessor._resolveMultiFilter(filter, entry, getValue))
          : anyAccepts(group, entry, path, getValue),
      ),
    );
  },

  /** Each list of filters must hold by itself: what the app leaves out stays out, whatever the user filters by. */
  applyEach<One>(entries: readonly One[], lists: Filter[][], getValue: ValueGetter<One>): One[] {
    return lists.reduce((left, filters) => FilterProcessor.apply(left, filters, getValue), [...entries]);
  },

  /** Makes texts compare without regard to case and composition, and dates by their time. */
  normalizeFilterValue(value: Value): Value {
    if (typeof value === "string") return comparable(value);
    return value instanceof Date ? value.getTime() : value;
  },

  getFilterFunction(filter: Filter): FilterTest {
    if (filter.fnTest) return filter.fnTest;
    const first = FilterProcessor.normalizeFilterValue(filter.oValue1);
    const second = FilterProcessor.normalizeFilterValue(filter.oValue2);
    const compare = COMPARISONS.get(filter.sOperator);
    if (!compare) log.warning(`The filter on "${filter.sPath}" has no effect: unknown operator "${filter.sOperator}"`);
    filter.fnTest = ordering(filter) ?? (compare ? (value) => compare(value, first, second) : () => true);
    return filter.fnTest;
  },

  _resolveMultiFilter<One>(filter: Filter, entry: One, getValue: ValueGetter<One>): boolean {
    const passes = (member: Filter) =>
      member._bMultiFilter
        ? FilterProcessor._resolveMultiFilter(member, entry, getValue)
        : member.sPath !== undefined && anyAccepts([member], entry, member.sPath, getValue);
    const members = filter.aFilters ?? [];
    return filter.bAnd ? members.every(passes) : members.some(passes);
  },
};

function ordering({ sOperator, fnCompare, oValue1: first, oValue2: second }: Filter): FilterTest | undefined {
  const fits = ORDERS.get(sOperator);
  if (!fits || !fnCompare) return undefined;
  return (value) => {
    // No value is neither more nor less than any other.
    if (value == null || first == null) {
      const isSame = value == first;
      return sOperator === "EQ" ? isSame : sOperator === "NE" && !isSame;
    }
    return fits(fnCompare(value, first), second == null ? 1 : fnCompare(value, second));
  };
}

function anyAccepts<One>(filters: Filter[], entry: One, path: string, getValue: ValueGetter<One>): boolean {
  const value = getValue(entry, path);
  return (
    filters.some((filter) => accepts(filter, value)) ||
    filters.some((filter) => filter.oShown && accepts(filter, getValue(entry, filter.oShown.of)))
  );
}

function accepts(filter: Filter, value: Value): unknown {
  return value !== undefined && FilterProcessor.getFilterFunction(filter)(FilterProcessor.normalizeFilterValue(value));
}

function isText(value: Value, operator: string): boolean {
  if (value == null) return false;
  if (typeof value === "string") return true;
  throw new Error(`Only "String" values are supported for the FilterOperator: "${operator}".`);
}

export default FilterProcessor;
