import NumberFormat from "vek/ui/core/format/NumberFormat";
import type { Property } from "vek/ui/model/odata/metadata/schema";
import toMoment from "vek/ui/model/odata/toMoment";
import formatters from "./formatters";
import lookup from "./lookup";
import type { CardProperties, FilterRecord, SelectionVariant } from "./vocabulary";

const OPPOSITES = new Map(
  ["EQ NE", "LT GE", "GT LE", "BT NB"].flatMap((pair) => {
    const [one, other] = pair.split(" ");
    return [[one, other] as const, [other, one] as const];
  }),
);
const SIGNS: Record<string, string | undefined> = { EQ: "", NE: "≠ ", LT: "< ", LE: "≤ ", GT: "> ", GE: "≥ " };

/** The conditions that a card puts on its records. */
const filters = {
  variantOf: (card: CardProperties): SelectionVariant | undefined =>
    card.entityType?.[card.selectionAnnotationPath ?? ""],

  /** Copies of those in the card's settings, then the ranges of a selection variant. */
  recordsOf(card: Pick<CardProperties, "filters">, variant?: SelectionVariant): FilterRecord[] {
    const ranges = (variant?.SelectOptions ?? []).flatMap(({ PropertyName, Ranges = [] }) =>
      Ranges.filter(({ Sign }) => Sign?.EnumMember).map(({ Sign, Option, Low, High }) => ({
        path: PropertyName.PropertyPath,
        operator: Option?.EnumMember?.split("/")[1],
        value1: lookup.getPrimitiveValue(Low),
        value2: lookup.getPrimitiveValue(High),
        sign: Sign?.EnumMember === `${lookup.UI}.SelectionRangeSignType/I` ? "I" : "E",
      })),
    );
    return [...(card.filters ?? []).map((filter) => ({ ...filter })), ...ranges];
  },

  /**
   * The records in the form that a binding understands. A binding knows no signs, and takes conditions on one path, or
   * without a path, as alternatives; what is excluded or fixed must hold besides all others.
   */
  forBinding(given: FilterRecord[]): FilterRecord[] {
    const toCondition = (record: FilterRecord) => spellOut(record.sign === "E" ? opposite(record) : record);
    const standsAlone = (record: FilterRecord) => record.isFixed || excludes(record);
    const including = given.filter((record) => !standsAlone(record));
    const included = including.map(toCondition);
    const alone = given.filter(standsAlone).map(toCondition);
    const paths = including.map(({ path }) => path);
    if (!alone.length && included.every(({ path }, index) => path === paths[index])) return included;
    const groups = [...new Set(paths)].map((path) => ({ filters: included.filter((_, i) => paths[i] === path) }));
    return [{ filters: [...groups, ...alone], and: true }];
  },

  /** Such as "Region: Europe, Asia · Value: ≥ 1000". A key is left out where its text is filtered too. */
  describe(card: CardProperties, given: FilterRecord[]): string {
    const byPath = new Map<string, string[]>();
    for (const record of given) {
      const { path } = record;
      const textPath = path && lookup.textPathOf(card, path);
      if (!path || (textPath && textPath !== path && given.some((other) => other.path === textPath))) continue;
      const property = lookup.propertyAt(card, path);
      byPath.set(path, [...(byPath.get(path) ?? []), describeRange(record, (value) => describeValue(value, property))]);
    }
    return [...byPath]
      .map(([path, ranges]) => `${lookup.labelOf(lookup.propertyAt(card, path)) ?? path}: ${ranges.join(", ")}`)
      .join(" · ");
  },
};

/** By its sign, or by its operator. */
const excludes = ({ sign, operator = "" }: FilterRecord) => (sign === "E") !== ["NE", "NB"].includes(operator);

function opposite({ path, operator = "", value1, value2 }: FilterRecord): FilterRecord {
  if (!OPPOSITES.has(operator)) throw new Error(`A filter on ${path} cannot exclude by the operator "${operator}"`);
  return { path, operator: OPPOSITES.get(operator), value1, value2 };
}

/** Selection variants have two options that filters lack: "not between", and a pattern with "*" at its ends. */
function spellOut(record: FilterRecord): FilterRecord {
  const { path, operator, value1, value2 } = record;
  if (operator === "NB") {
    const below = { path, operator: "LT", value1 };
    return { filters: [below, { path, operator: "GT", value1: value2 }] };
  }
  if (operator !== "CP") return record;
  const [, open, text, openEnd] = /^(\*?)(.*?)(\*?)$/s.exec(String(value1)) as string[];
  return { path, operator: open ? (openEnd ? "Contains" : "EndsWith") : openEnd ? "StartsWith" : "EQ", value1: text };
}

function describeRange(
  { operator = "", value1, value2, sign }: FilterRecord,
  show: (value: unknown) => string,
): string {
  const shown = sign === "E" ? (OPPOSITES.get(operator) ?? "NE") : operator;
  if (shown === "BT" || shown === "NB") return `${shown === "NB" ? SIGNS.NE : ""}${show(value1)} – ${show(value2)}`;
  return `${SIGNS[shown] ?? ""}${show(value1)}`;
}

/** As people of the language read it. The service's days are those of UTC. */
function describeValue(value: unknown, property: Property | undefined): string {
  const type = property?.type ?? "";
  if (type.startsWith("Edm.DateTime")) {
    const text = value instanceof Date ? value.toISOString() : String(value);
    return formatters.formatDay(toMoment(text), false) || text;
  }
  const number = /^Edm\.(Decimal|Double|Single|S?Byte|Int\d\d)$/.test(type) ? formatters.toNumber(value) : undefined;
  return number === undefined ? String(value) : NumberFormat.getFloatInstance({ maxFractionDigits: 3 }).format(number);
}

export default filters;
