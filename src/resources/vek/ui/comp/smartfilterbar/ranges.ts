import type { Range } from "vek/ui/generic/app/navigation/service/SelectionVariant";
import Filter from "vek/ui/model/Filter";
import type FilterOperator from "vek/ui/model/FilterOperator";
import type { Value } from "vek/ui/model/types";
import type { Description } from "../metadata/describeProperty";

const SIGNS: Record<string, string> = { LE: "<=", GE: ">=", LT: "<", GT: ">", NE: "<>", EQ: "=" };
const OPPOSITES: Record<string, FilterOperator> = { EQ: "NE", NE: "EQ", LT: "GE", GE: "LT", GT: "LE", LE: "GT" };
const TYPED = /^(!?)\s*(<=|>=|<>|<|>|=)?\s*(.+)$/s;
const BETWEEN = /^(.+?)\s*(?:\.\.\.|…)\s*(.+)$/s;
const HAS_ZONE = /(Z|[+-]\d\d:\d\d)$/;

interface Typed extends Pick<Range, "Sign" | "Option"> {
  /** As typed: one, or both ends of an interval. */
  texts: string[];
}

/**
 * The conditions on one property. A range holds its values as a selection variant does, as texts in no language;
 * users read and type them as "5...9", ">=5", "!Lyon" or "*steel*".
 */
const ranges = {
  of: (Option: string, Low: string, High: string | null = null, Sign = "I"): Range => ({ Sign, Option, Low, High }),

  isSingleValue: ({ Sign, Option }: Range): boolean => Sign === "I" && Option === "EQ",

  /** What a user has typed, in parts. */
  split(typed: string, field: Description): Typed {
    const [, not, operator, rest] = TYPED.exec(typed.trim()) ?? [];
    const Sign = not ? "E" : "I";
    if (operator)
      return { Sign, Option: Object.keys(SIGNS).find((key) => SIGNS[key] === operator) ?? "", texts: [rest] };
    const [, low, high] = BETWEEN.exec(rest) ?? [];
    if (low) return { Sign, Option: "BT", texts: [low, high] };
    const isPattern = field.edmType === "Edm.String" && rest.includes("*");
    return { Sign, Option: isPattern ? "CP" : "EQ", texts: [rest] };
  },

  /** Throws what the type throws for a text that is no value. */
  parse(typed: string | Typed, field: Description): Range {
    const { Sign, Option, texts } = typeof typed === "string" ? ranges.split(typed, field) : typed;
    const [low, high = null] = texts.map((text) => {
      if (Option === "CP") return text;
      const value = field.type.parseValue(text, "string");
      field.type.validateValue(value);
      return ranges.write(value, field);
    });
    const isTurned = high !== null && orderOf(low, field) > orderOf(high, field);
    return isTurned ? ranges.of(Option, high, low, Sign) : ranges.of(Option, low, high, Sign);
  },

  /** @param textOf Gives the text of a value list's key. */
  format({ Sign, Option, Low, High }: Range, field: Description, textOf = (key: string) => key): string {
    const show = (text: string): string =>
      field.kind === "text"
        ? (Option === "EQ" ? textOf(text) : text) || '""'
        : field.type.formatValue(ranges.read(text, field), "string");
    const operator = Option === "EQ" && !Low.includes("*") ? "" : (SIGNS[Option] ?? "");
    return `${Sign === "E" ? "!" : ""}${operator}${show(Low)}${Option === "BT" ? `...${show(High ?? "")}` : ""}`;
  },

  /** Whether the range can be sent. What comes from another app or from storage may be anything. */
  isUsable({ Sign, Option, Low, High }: Range, field: Description): boolean {
    // The protocol has no "does not contain".
    if (Option === "CP") return Sign === "I" && field.edmType === "Edm.String";
    return (Option === "BT" ? [Low, High ?? ""] : [Low]).every((text) => ranges.read(text, field) !== undefined);
  },

  /** One of the including ranges must hold, and none of the excluding ones. */
  toFilter(list: Range[], field: Description): Filter {
    const compare = (operator: FilterOperator, text: string | null) =>
      new Filter(field.name, operator, ranges.read(text ?? "", field));
    const include = ({ Option, Low, High }: Range) => {
      if (Option === "CP") return matching(field.name, Low);
      if (Option !== "BT") return compare(Option as FilterOperator, Low);
      return new Filter(field.name, "BT", ranges.read(Low, field), ranges.read(High ?? "", field));
    };
    const exclude = ({ Option, Low, High }: Range) =>
      Option === "BT" ? join([compare("LT", Low), compare("GT", High)], false) : compare(OPPOSITES[Option], Low);
    const included = list.filter(({ Sign }) => Sign === "I").map(include);
    const excluded = list.filter(({ Sign }) => Sign === "E").map(exclude);
    return join(included.length ? [...excluded, join(included, false)] : excluded, true);
  },

  /** The model's value for a range's text; nothing if that is none of the type. */
  read(text: string, { kind, edmType }: Description): Value {
    if (edmType === "Edm.Guid") return /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i.test(text) ? text : undefined;
    if (kind === "text") return text;
    if (kind === "boolean") return text === "true" || text === "false" ? text === "true" : undefined;
    if (kind === "number") {
      const isFloat = edmType === "Edm.Double" || edmType === "Edm.Single";
      const form = isFloat ? /^-?\d+(\.\d+)?(e[+-]?\d+)?$/i : edmType === "Edm.Decimal" ? /^-?\d+(\.\d+)?$/ : /^-?\d+$/;
      if (!form.test(text)) return undefined;
      return edmType === "Edm.Decimal" || edmType === "Edm.Int64" ? text : Number(text);
    }
    const stamp = kind === "time" ? `1970-01-01T${text}` : text;
    const date = new Date(stamp.includes("T") && !HAS_ZONE.test(stamp) ? `${stamp}Z` : stamp);
    if (!/^\d{4}-/.test(stamp) || Number.isNaN(date.getTime())) return undefined;
    return kind === "time" ? { __edmType: "Edm.Time", ms: date.getTime() } : date;
  },

  write(value: Value, { kind }: Description): string {
    if (kind === "time") return new Date(value.ms).toISOString().slice(11, 19);
    return value instanceof Date ? value.toISOString() : String(value);
  },
};

/** How texts are sorted is up to the service. */
function orderOf(text: string, field: Description): number {
  const value = ranges.read(text, field);
  return field.kind === "text" ? 0 : Number(field.kind === "time" ? value.ms : value);
}

function matching(path: string, pattern: string): Filter {
  const parts = pattern.split("*");
  if (parts.length === 1) return new Filter(path, "EQ", pattern);
  const operatorAt = (index: number) =>
    index === 0 ? "StartsWith" : index === parts.length - 1 ? "EndsWith" : "Contains";
  const filters = parts.flatMap((part, index) => (part ? new Filter(path, operatorAt(index), part) : []));
  return filters.length ? join(filters, true) : new Filter(path, "Contains", "");
}

const join = (filters: Filter[], and: boolean) => (filters.length === 1 ? filters[0] : new Filter(filters, and));

export default ranges;
