import equal from "vek/ui/util/equal";

type Fields = Record<string, unknown>;

const isRecord = (value: unknown): value is Fields =>
  typeof value === "object" && value !== null && !Array.isArray(value);

/** What names an entry of a list. */
const nameOf = (entry: unknown) => (isRecord(entry) ? (entry.id ?? entry.PropertyName) : entry);

const isNamed = (list: unknown): list is unknown[] => Array.isArray(list) && !list.map(nameOf).includes(undefined);

/** Two states that both come from a former one, with the changes of both. Where they collide, one's own counts. */
export default function mergeContent(former: unknown, own: unknown, theirs: unknown): unknown {
  if (equal(own, former)) return theirs;
  if (equal(theirs, former)) return own;
  if (isRecord(own) && isRecord(theirs)) return mergeRecords(isRecord(former) ? former : {}, own, theirs);
  return isNamed(own) && isNamed(theirs) ? mergeLists(isNamed(former) ? former : [], own, theirs) : own;
}

function mergeRecords(former: Fields, own: Fields, theirs: Fields): Fields {
  const names = new Set([...Object.keys(theirs), ...Object.keys(own)]);
  const merged = [...names].map((name) => [name, mergeContent(former[name], own[name], theirs[name])] as const);
  return Object.fromEntries(merged.filter(([, value]) => value !== undefined));
}

function mergeLists(former: unknown[], own: unknown[], theirs: unknown[]): unknown[] {
  const [before, mine, other] = [former, own, theirs].map((list) => new Map(list.map((one) => [nameOf(one), one])));
  // Whoever has moved something among what both know decides on the order.
  const common = (list: Map<unknown, unknown>) => [...list.keys()].filter((name) => before.has(name) && mine.has(name));
  const [first, second] = equal(common(mine), common(before)) ? [other, mine] : [mine, other];
  return [...new Set([...first.keys(), ...second.keys()])]
    .map((name) => mergeContent(before.get(name), mine.get(name), other.get(name)))
    .filter((entry) => entry !== undefined);
}
