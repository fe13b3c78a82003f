import type { Range } from "vek/ui/generic/app/navigation/service/SelectionVariant";
import Filter from "vek/ui/model/Filter";
import type FilterOperator from "vek/ui/model/FilterOperator";
import conversion from "vek/ui/model/type/conversion";
import type { Description } from "../metadata/describeProperty";
import plainText from "../metadata/plainText";

const SIGNS: Record<string, string> = { LE: "<=", GE: ">=", LT: "<", GT: ">", NE: "<>", EQ: "=" };
const OPPOSITES: Record<string, FilterOperator> = { EQ: "NE", NE: "EQ", LT: "GE", GE: "LT", GT: "LE", LE: "GT" };
const TYPED = /^(!?)\s*(<=|>=|<>|<|>|=)?\s*(.+)$/s;
/** What stands for no value. */
const EMPTY = '""';
const BETWEEN = /^(.+?)\s*(?:\.\.\.|…)\s*(.+)$/s;
/** All from 100 on, or minus 100 as business systems write it. */
const OPEN = /^(\d.*)[-\u2010-\u2015\u2212]$/s;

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

  isEmpty: ({ Option, texts }: Typed): boolean => (Option === "EQ" || Option === "NE") && texts[0] === EMPTY,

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

  /**
   * Throws what the type throws for a text that is no value.
   * @param known The values that some of the texts stand for.
   */
  parse(typed: string | Typed, field: Description, known: (string | undefined)[] = []): Range {
    const parts = typeof typed === "string" ? ranges.split(typed, field) : typed;
    const { Sign, Option, texts } = parts;
    if (field.kind === "text" && ranges.isEmpty(parts)) return ranges.of(Option, "", null, Sign);
    const [low, high = null] = texts.map((text, index) => {
      if (Option === "CP") return text;
      const given = known[index];
      if (given !== undefined) return given;
      const [, start] = (Option === "EQ" && field.kind === "number" && OPEN.exec(text)) || [];
      if (start) conversion.refuseText("TYPE_CHOICE_INVALID", `-${start}`, `>=${start}`);
      const value = field.type.parseValue(text, "string");
      field.type.validateValue(value);
      return plainText.write(value, field);
    });
    const isTurned = high !== null && orderOf(low, field) > orderOf(high, field);
    return isTurned ? ranges.of(Option, high, low, Sign) : ranges.of(Option, low, high, Sign);
  },

  /** @param nameOf Gives the text of a value that a value list has. */
  format({ Sign, Option, Low, High }: Range, field: Description, nameOf?: (value: string) => string): string {
    const show = (text: string): string => {
      if (nameOf && Option === "EQ") return nameOf(text) || EMPTY;
      return field.kind === "text" ? text || EMPTY : field.type.formatValue(plainText.read(text, field), "string");
    };
    const text = show(Low);
    const end = Option === "BT" ? show(High ?? "") : text;
    const operator = Option === "EQ" && (text !== Low || isPlain(text, field)) ? "" : (SIGNS[Option] ?? "");
    return `${Sign === "E" ? "!" : ""}${operator}${text}${end === text ? "" : `...${end}`}`;
  },

  /** Whether the range can be sent. What comes from another app or from storage may be anything. */
  isUsable({ Sign, Option, Low, High }: Range, field: Description): boolean {
    // The protocol has no "does not contain".
    if (Option === "CP") return Sign === "I" && field.edmType === "Edm.String";
    return (Option === "BT" ? [Low, High ?? ""] : [Low]).every((text) => plainText.read(text, field) !== undefined);
  },

  /** One of the including ranges must hold, and none of the excluding ones. */
  toFilter(list: Range[], field: Description): Filter {
    const compare = (operator: FilterOperator, text: string | null) => {
      const filter = new Filter(field.name, operator, plainText.read(text ?? "", field));
      // A text that is missing looks like an empty one.
      const meansNone = text === "" && field.isNullable && (operator === "EQ" || operator === "NE");
      return meansNone ? join([filter, new Filter(field.name, operator, null)], operator === "NE") : filter;
    };
    const include = ({ Option, Low, High }: Range) => {
      if (Option === "CP") return matching(field.name, Low);
      if (Option !== "BT") return compare(Option as FilterOperator, Low);
      return new Filter(field.name, "BT", plainText.read(Low, field), plainText.read(High ?? "", field));
    };
    const exclude = ({ Option, Low, High }: Range) =>
      Option === "BT" ? join([compare("LT", Low), compare("GT", High)], false) : compare(OPPOSITES[Option], Low);
    // "<>Lyon" excludes as "!Lyon" does.
    const excludes = ({ Sign, Option }: Range) => (Sign === "E") !== (Option === "NE");
    const toCondition = (range: Range) => (range.Sign === "E" ? exclude(range) : include(range));
    const included = list.filter((range) => !excludes(range)).map(toCondition);
    const excluded = list.filter(excludes).map(toCondition);
    return join(included.length ? [...excluded, join(included, false)] : excluded, true);
  },
};

/** Whether the text alone is read as just this value, and not as "!Lyon" or "5...9" are. */
function isPlain(text: string, field: Description): boolean {
  const { Sign, Option, texts } = ranges.split(text, field);
  return Sign === "I" && Option === "EQ" && texts[0] === text.trim();
}

/** How texts are sorted is up to the service. */
function orderOf(text: string, field: Description): number {
  const value = plainText.read(text, field);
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
