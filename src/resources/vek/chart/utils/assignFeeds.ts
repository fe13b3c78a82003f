import type { Binding } from "vek/viz/chartTypes";
import RoleMapper from "./RoleMapper";

/** A dimension or a measure. */
export interface Field {
  getName(): string;
  getRole(): string;
}

export interface Assignment {
  /** The names in each binding of the type. */
  feeds: Map<Binding, string[]>;
  /** The dimensions that no feed shows. */
  contexts: string[];
  /** Whether the roles could not be followed. */
  needFix: boolean;
  /** What even then is lacking; nothing for a valid assignment. */
  missing?: { dim: number; msr: number; time: number };
}

const MEASURE_NAMES = "MND";

/** Feeds the fields to a type's bindings by their roles and, where that gives no chart, by their order. */
function assignFeeds(bindings: Binding[], dimensions: Field[], measures: Field[], seriesFeed: string): Assignment {
  const feeds = new Map(bindings.map((binding): [Binding, string[]] => [binding, []]));
  const [forDimensions, forMeasures] = ["Dimension", "Measure"].map((kind) =>
    bindings.filter(({ type }) => type === kind),
  );
  const contexts: string[] = [];

  const mappers = mappersFor(forDimensions, seriesFeed);
  for (const dimension of dimensions) {
    const id = (mappers.get(dimension.getRole()) ?? mappers.get("category"))?.toFeedingId(dimension);
    const binding = forDimensions.find((one) => one.id === id);
    ((binding && feeds.get(binding)) ?? contexts).push(dimension.getName());
  }
  for (const measure of measures) {
    const axis = Number(/^axis([1-4])$/.exec(measure.getRole())?.[1] ?? 1);
    feeds.get(forMeasures[Math.min(axis, forMeasures.length) - 1])?.push(measure.getName());
  }

  const countOf = (binding: Binding) => feeds.get(binding)?.length ?? 0;
  const isBroken = (binding: Binding) => countOf(binding) < binding.min || countOf(binding) > binding.max;
  const needFix = bindings.some(isBroken);
  for (const binding of forDimensions) {
    if (binding.allowMND && countOf(binding) === binding.min - 1) feeds.get(binding)?.push(MEASURE_NAMES);
  }
  const namesOf = (fields: Field[]) =>
    fields.map((field) => field.getName()).filter((name) => !contexts.includes(name));
  // A time axis takes no dimension that its role has not sent there.
  const open = forDimensions.filter(({ id }) => id !== "timeAxis");
  if (open.some(isBroken)) fillInOrder(feeds, open, namesOf(dimensions));
  if (forMeasures.some(isBroken)) fillInOrder(feeds, forMeasures, namesOf(measures));
  if (bindings.length && !bindings.some(isBroken)) return { feeds, contexts, needFix };

  const missing = { dim: 0, msr: 0, time: 0 };
  for (const binding of bindings) {
    const kind = binding.type === "Measure" ? "msr" : binding.id === "timeAxis" ? "time" : "dim";
    missing[kind] += Math.max(0, binding.min - countOf(binding));
  }
  return { feeds, contexts, needFix, missing };
}

/** Each role goes to the first of its feeds that the type has. A scatter chart's categories are its points. */
function mappersFor(bindings: Binding[], seriesFeed: string): Map<string, Pick<RoleMapper, "toFeedingId">> {
  const has = (wanted: string) => bindings.some(({ id }) => id === wanted);
  const firstOf = (...ids: string[]) => new RoleMapper(ids.find(has) ?? RoleMapper.CONTEXT);
  const overTime = has("timeAxis") ? new RoleMapper.TimeCategory() : undefined;
  return new Map([
    ["category", overTime ?? (has("shape") ? firstOf() : firstOf("categoryAxis", "color"))],
    ["category2", overTime ?? firstOf("categoryAxis2", "categoryAxis", "shape", "color")],
    ["series", firstOf(seriesFeed, "categoryAxis2", "waterfallType")],
  ]);
}

/** Each binding takes as many names as it may, but leaves the later ones what they need. */
function fillInOrder(feeds: Assignment["feeds"], bindings: Binding[], names: string[]): void {
  bindings.forEach((binding, index) => {
    const reserved = bindings.slice(index + 1).reduce((sum, { min }) => sum + min, 0);
    feeds.set(binding, names.splice(0, Math.min(binding.max, Math.max(binding.min, names.length - reserved))));
  });
}

export default Object.assign(assignFeeds, { MEASURE_NAMES });
