import SelectionVariant, { type Range } from "vek/ui/generic/app/navigation/service/SelectionVariant";
import type { EntityType } from "vek/ui/model/odata/metadata/schema";
import type { FilterRecord } from "../annotations/vocabulary";
import type { GlobalFilter } from "./componentData";
import rangesOfBoth from "./rangesOfBoth";

/** A selection variant has patterns where a filter has these operators. */
const PATTERNS = new Map([
  ["Contains", (text: string) => `*${text}*`],
  ["StartsWith", (text: string) => `${text}*`],
  ["EndsWith", (text: string) => `*${text}`],
]);

/** What a card hands to the app that it leads to. */
const selection = {
  /** What the page's selection and the card's filters both ask for. */
  build(globalFilter: GlobalFilter | undefined, filters: FilterRecord[], entityType?: EntityType): SelectionVariant {
    const variant = new SelectionVariant(globalFilter?.getFilterDataAsString() || "{}");
    const usable = filters.filter(({ path, operator, value1 }) => path && operator && value1 != null);
    for (const path of new Set(usable.map((filter) => filter.path as string))) {
      const own = usable.filter((filter) => filter.path === path);
      const fixed = own.filter(({ isFixed }) => isFixed);
      const type = entityType?.property.find(({ name }) => name === path)?.type;
      const given = variant.getValue(path) ?? [];
      const lists = [
        given,
        ...fixed.map((filter) => [filter].map(rangeOf)),
        own.filter((one) => !one.isFixed).map(rangeOf),
      ];
      const ranges = lists.filter((list) => list.length).reduce((one, other) => rangesOfBoth(one, other, type));
      if (variant.getSelectOption(path)) variant.removeSelectOption(path);
      else if (given.length) variant.removeParameter(path);
      variant.massAddSelectOption(path, ranges);
    }
    return variant;
  },

  /**
   * An item's own values, without its links and complex values. A total isn't what the records behind it have. Where these
   * have no text for a dimension, an empty one stands for that: without it, all records would be meant.
   */
  attributesOf(entityType: EntityType | undefined, entity: Record<string, unknown> = {}): Record<string, unknown> {
    const entries = (entityType?.property ?? []).flatMap(({ name, type, "vek:aggregation-role": role }) => {
      const isText = role === "dimension" && type === "Edm.String";
      const value = isText ? (entity[name] ?? "") : entity[name];
      if (!Object.hasOwn(entity, name) || role === "measure") return [];
      if (Array.isArray(value)) return [[name, value.length === 1 ? value[0] : value]];
      return value && typeof value === "object" && !(value instanceof Date) ? [] : [[name, value]];
    });
    return Object.fromEntries(entries);
  },
};

function rangeOf({ operator = "", value1, value2, sign }: FilterRecord): Range {
  const pattern = PATTERNS.get(operator)?.(textOf(value1));
  const High = value2 == null ? null : textOf(value2);
  // Selection variants have no "not between".
  if (operator === "NB") return { Sign: sign === "E" ? "I" : "E", Option: "BT", Low: textOf(value1), High };
  return { Sign: sign || "I", Option: pattern ? "CP" : operator, Low: pattern ?? textOf(value1), High };
}

const textOf = (value: unknown) => (value instanceof Date ? value.toISOString() : String(value));

export default selection;
