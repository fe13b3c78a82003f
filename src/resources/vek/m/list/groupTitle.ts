import DateFormat from "vek/ui/core/format/DateFormat";
import NumberFormat from "vek/ui/core/format/NumberFormat";
import type SimpleType from "vek/ui/model/SimpleType";
import type { Group } from "vek/ui/model/Sorter";
import conversion from "vek/ui/model/type/conversion";
import type { Value } from "vek/ui/model/types";

const DAY = 86_400_000;
/** As services write days and points in time. */
const ISO = /^\d{4}-\d\d-\d\d(T\d\d:\d\d(:\d\d(\.\d+)?)?(Z|[+-]\d\d:\d\d))?$/;

const groupTitle = {
  /**
   * The header's text. A group that has none is named by its key, in the user's words.
   * @param type With which the rows show that value.
   */
  of({ text, key }: Group, type?: SimpleType): string {
    if (text !== undefined) return text;
    if (type) return type.formatValue(key, "string");
    if (typeof key === "boolean") return conversion.text(key ? "TYPE_YES" : "TYPE_NO");
    // It may be a year, which has no groups of digits.
    if (typeof key === "number") return NumberFormat.getFloatInstance({ groupingEnabled: false }).format(key);
    const date = key instanceof Date ? key : new Date(ISO.test(key) ? key : Number.NaN);
    if (Number.isNaN(date.getTime())) return key;
    // Services give a day as its midnight in UTC.
    const isDay = date.getTime() % DAY === 0;
    const isLocalDay = date.getHours() + date.getMinutes() + date.getSeconds() === 0;
    const format = isDay || isLocalDay ? DateFormat.getDateInstance() : DateFormat.getDateTimeInstance();
    return format.format(date, isDay);
  },

  /** Each entry can have a date of its own for the same day. */
  isSame: (one: Value, other: Value): boolean =>
    one === other || (one instanceof Date && other instanceof Date && one.getTime() === other.getTime()),
};

export default groupTitle;
