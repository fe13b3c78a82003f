import encoder from "vek.util.encoder";
import log from "vek.util.log";
import type Filter from "../Filter";
import Sorter, { type Comparator } from "../Sorter";
import SorterProcessor from "../SorterProcessor";
import type { Value, Values } from "../types";
import ODataFilter from "./Filter";
import holdsDays from "./holdsDays";
import type { EntityType } from "./metadata/schema";
import type ODataMetadata from "./ODataMetadata";
import toMoment from "./toMoment";

export type UrlParameters = string[] | Values | string | null | undefined;
export type AnyFilter = Filter | ODataFilter;

export interface Origin {
  alias?: string;
  system?: string;
  client?: string;
  /** Replaces an origin that the address already has. */
  force?: boolean;
}

const [AND, OR] = ["%20and%20", "%20or%20"];

const quoted = (value: Value) => `'${String(value).replaceAll("'", "''")}'`;
const toDate = (value: Value): Date => (typeof value === "string" ? toMoment(value) : new Date(value));
const toSecond = (value: Value) => (Number.isNaN(+toDate(value)) ? "" : toDate(value).toISOString().slice(0, 19));

const LITERALS: Record<string, ((value: Value) => string) | undefined> = {
  "Edm.String": quoted,
  "Edm.Time": (value) =>
    `time${quoted(typeof value === "object" ? toSecond(value.ms).replace(/.*T(..):(..):(..)/, "PT$1H$2M$3S") : value)}`,
  "Edm.DateTime": (value) => `datetime'${toSecond(value)}'`,
  "Edm.DateTimeOffset": (value) => `datetimeoffset'${toSecond(value)}Z'`,
  "Edm.Guid": (value) => `guid${quoted(value)}`,
  "Edm.Binary": (value) => `binary${quoted(value)}`,
  "Edm.Decimal": (value) => `${value}M`,
  "Edm.Int64": (value) => `${value}L`,
  "Edm.Double": (value) => `${value}d`,
  "Edm.Float": (value) => `${value}f`,
  "Edm.Single": (value) => `${value}f`,
};

const COMPARISONS: Record<string, ((path: string, value: string) => string) | undefined> = {
  ...Object.fromEntries(
    ["EQ", "NE", "GT", "GE", "LT", "LE"].map((name) => [
      name,
      (path: string, value: string) => `${path}%20${name.toLowerCase()}%20${value}`,
    ]),
  ),
  Contains: (path, value) => `substringof(${value},${path})`,
  StartsWith: (path, value) => `startswith(${path},${value})`,
  EndsWith: (path, value) => `endswith(${path},${value})`,
};

/**
 * Moments are written to the second. One with a fraction stands for its whole second, up to the next one: else no record
 * would equal its own value, and a day would end before its last second.
 */
const COMPARISONS_OF_SECONDS: Record<string, ((path: string, second: string, next: string) => string) | undefined> = {
  EQ: (path, second, next) => `(${path}%20ge%20${second}${AND}${path}%20lt%20${next})`,
  NE: (path, second, next) => `(${path}%20lt%20${second}${OR}${path}%20ge%20${next})`,
  GT: (path, _, next) => `${path}%20ge%20${next}`,
  LE: (path, _, next) => `${path}%20lt%20${next}`,
};

/** For the types whose values do not order as they are. Missing values never get here. */
const COMPARATORS: Record<string, Comparator | undefined> = {
  "Edm.Decimal": compareDecimals,
  "Edm.Int64": compareDecimals,
  "Edm.Double": (a, b) => a - b,
  "Edm.Float": (a, b) => a - b,
  "Edm.Single": (a, b) => a - b,
  "Edm.Time": (a, b) => a.ms - b.ms,
  Day: (a, b) => +toDate(toDay(a)) - +toDate(toDay(b)),
};

/** Writes the address syntax of OData V2. Options come out encoded, ready to stand in an address. */
const ODataUtils = {
  createSortParams(sorters?: Sorter[] | null): string | undefined {
    const steps = (sorters ?? [])
      .filter((sorter) => sorter instanceof Sorter)
      .map(({ sPath, bDescending }) => `${sPath}%20${bDescending ? "desc" : "asc"}`);
    return steps.length ? `$orderby=${steps.join(",")}` : undefined;
  },

  createFilterParams(filters?: AnyFilter[] | null, metadata?: ODataMetadata, type?: EntityType): string | undefined {
    const expression = ODataUtils._createFilterParams(filters, metadata, type);
    return expression && `$filter=${expression}`;
  },

  /** Filters on one path are alternatives, and so are all filters without a path. */
  _createFilterParams(filters?: AnyFilter[] | null, metadata?: ODataMetadata, type?: EntityType): string | undefined {
    if (!filters?.length) return undefined;
    const groups = new Map<string, string[]>();
    for (const filter of filters) {
      const name = filter.sPath || "__multiFilter";
      groups.set(name, [...(groups.get(name) ?? []), writeFilter(filter, metadata, type)]);
    }
    return [...groups.values()].map((group) => bracketSeveral(group, OR)).join(AND);
  },

  /** Each list must hold by itself: what the app leaves out stays out, whatever the user filters by. */
  createJoinedFilterParams(lists: AnyFilter[][], metadata?: ODataMetadata, type?: EntityType): string | undefined {
    const texts = lists.flatMap((filters) => ODataUtils._createFilterParams(filters, metadata, type) || []);
    return texts.length ? `$filter=${texts.join(AND)}` : undefined;
  },

  _resolveMultiFilter(filter: Filter, metadata?: ODataMetadata, type?: EntityType): string {
    if (!filter.aFilters) return "";
    const members = filter.aFilters
      .filter((member) => member._bMultiFilter || member.sPath)
      .map((member) => writeFilter(member, metadata, type));
    return `(${members.join(filter.bAnd ? AND : OR) || !!filter.bAnd})`;
  },

  _createFilterSegment(
    path: string,
    metadata: ODataMetadata | undefined,
    type: EntityType | undefined,
    operator: string | undefined,
    value1: Value,
    value2?: Value,
    textSoFar = "",
  ): string {
    const property = type && metadata?._getPropertyMetadata(type, path);
    const edmType = property?.type;
    if (type && metadata && !edmType && /^[\w/]+$/.test(path))
      log.warning(`${type.name} has no "${path}" to filter by`);
    const write = (value: Value) =>
      encoder.encodeURL(ODataUtils.formatValue(holdsDays(property) ? toDay(value) : value, edmType));
    const compare = (name = "", value: Value): string | undefined => {
      const next = edmType?.startsWith("Edm.DateTime") && !holdsDays(property) ? secondAfter(value) : undefined;
      const compareSeconds = next && COMPARISONS_OF_SECONDS[name];
      return compareSeconds ? compareSeconds(path, write(value), write(next)) : COMPARISONS[name]?.(path, write(value));
    };
    if (operator === "BT") return `${textSoFar}(${compare("GE", value1)}${AND}${compare("LE", value2)})`;
    const comparison = compare(operator, value1);
    if (!comparison) log.warning(`The filter on "${path}" has no effect: unknown operator "${operator}"`);
    return textSoFar + (comparison ?? "true");
  },

  /** The value as a literal of its type, not yet encoded. */
  formatValue: (value: Value, type?: string): string =>
    value == null ? "null" : (LITERALS[type ?? ""] ?? String)(value),

  /** Always a new list, which the caller may extend. */
  _createUrlParamsArray(parameters?: UrlParameters): string[] {
    if (Array.isArray(parameters)) return [...parameters];
    const text = typeof parameters === "object" ? ODataUtils._encodeURLParameters(parameters) : parameters;
    return text && typeof text === "string" ? [text] : [];
  },

  _encodeURLParameters: (parameters?: Values | null): string =>
    Object.entries(parameters ?? {})
      .map(([name, value]) => {
        const text = typeof value === "string" ? encodeURIComponent(value) : value;
        return `${name.startsWith("$") ? name : encodeURIComponent(name)}=${text}`;
      })
      .join("&"),

  /** Names the system behind a service in the last segment of the service's address. */
  setOrigin(url: string, origin?: string | Origin): string {
    if (!url || !origin || url.indexOf(";mo") > 0) return url;
    const { alias, system, client, force }: Origin = typeof origin === "string" ? { alias: origin } : origin;
    if (!alias && !(system && client)) {
      log.warning("ODataUtils.setOrigin: No Client or System ID given for Origin");
      return url;
    }
    const [path, query] = url.split("?");
    const [, base, present, slash] = /^(.*?)(;o=[^/]+)?(\/?)$/s.exec(path) as string[];
    if (present && !force) return url;
    return `${base};o=${alias || `sid(${system}.${client})`}${slash}${query ? `?${query}` : ""}`;
  },

  /** Nothing for the types whose values order as they are. It takes no missing values. */
  getValueComparator: (type?: string): Comparator | undefined => COMPARATORS[type ?? ""],

  /** Orders the values of a type as the model holds them; missing ones come last. */
  getComparator(type?: string): Comparator {
    const compare = ODataUtils.getValueComparator(type);
    return (a, b) => (compare && a != null && b != null ? compare(a, b) : SorterProcessor.compare(a, b));
  },
};

/** For a moment within a second. */
function secondAfter(value: Value): Date | undefined {
  const time = value == null ? 0 : toDate(value).getTime();
  return time % 1000 ? new Date(Math.ceil(time / 1000) * 1000) : undefined;
}

/** What a user has picked, or an app has made, is most often midnight where they are. */
function toDay(value: Value): Value {
  if (!(value instanceof Date) || value.getTime() % 86_400_000 === 0) return value;
  return new Date(Date.UTC(value.getFullYear(), value.getMonth(), value.getDate()));
}

function writeFilter(filter: AnyFilter, metadata?: ODataMetadata, type?: EntityType): string {
  const compare = (operator: string | undefined, value1: Value, value2: Value) =>
    ODataUtils._createFilterSegment(filter.sPath as string, metadata, type, operator, value1, value2);
  if (filter instanceof ODataFilter) {
    const conditions = filter.aValues.map(({ operator, value1, value2 }) => compare(operator, value1, value2));
    return bracketSeveral(conditions, filter.bAND ? AND : OR);
  }
  if (filter._bMultiFilter) return ODataUtils._resolveMultiFilter(filter, metadata, type);
  return compare(filter.sOperator, filter.oValue1, filter.oValue2);
}

const bracketSeveral = (terms: string[], joint: string) => (terms.length > 1 ? `(${terms.join(joint)})` : terms.join());

/** Digits decide where the numbers are too long for floating point to tell them apart. */
function compareDecimals(a: Value, b: Value): number {
  if (Number(a) !== Number(b)) return Number(a) - Number(b);
  const parts = [a, b].map((value) => /^([+-]?\d+)(?:\.(\d*))?$/.exec(value));
  if (!parts[0] || !parts[1]) return 0;
  const scale = Math.max(...parts.map((part) => part?.[2]?.length ?? 0));
  const [left, right] = parts.map((part) => BigInt(part?.[1] + (part?.[2] ?? "").padEnd(scale, "0")));
  return Math.sign(Number(left - right));
}

export default ODataUtils;
