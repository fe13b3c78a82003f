import SelectionVariant from "vek/ui/generic/app/navigation/service/SelectionVariant";
import type { EntityType } from "vek/ui/model/odata/metadata/schema";
import type { FilterRecord } from "../annotations/vocabulary";
import type { GlobalFilter } from "./componentData";

/** A selection variant has patterns where a filter has these operators. */
const PATTERNS = new Map([
  ["Contains", (text: string) => `*${text}*`],
  ["StartsWith", (text: string) => `${text}*`],
  ["EndsWith", (text: string) => `*${text}`],
]);

/** What a card hands to the app that it leads to. */
const selection = {
  /** The page's selection, with the card's filters added. */
  build(globalFilter: GlobalFilter | undefined, filters: FilterRecord[]): SelectionVariant {
    const variant = new SelectionVariant(globalFilter?.getFilterDataAsString() || "{}");
    for (const { path, operator, value1, value2, sign } of filters) {
      if (!path || !operator || value1 == null) continue;
      const pattern = PATTERNS.get(operator)?.(textOf(value1));
      const high = value2 == null ? undefined : textOf(value2);
      variant.addSelectOption(path, sign || "I", pattern ? "CP" : operator, pattern ?? textOf(value1), high);
    }
    return variant;
  },

  /** An item's own values, without its links and complex values. */
  attributesOf(entityType: EntityType | undefined, entity: Record<string, unknown> = {}): Record<string, unknown> {
    const entries = (entityType?.property ?? []).flatMap(({ name }) => {
      const value = entity[name];
      if (!Object.hasOwn(entity, name)) return [];
      if (Array.isArray(value)) return [[name, value.length === 1 ? value[0] : value]];
      return value && typeof value === "object" && !(value instanceof Date) ? [] : [[name, value]];
    });
    return Object.fromEntries(entries);
  },
};

const textOf = (value: unknown) => (value instanceof Date ? value.toISOString() : String(value));

export default selection;
