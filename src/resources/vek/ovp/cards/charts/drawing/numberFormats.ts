import DateFormat from "vek/ui/core/format/DateFormat";
import NumberFormat from "vek/ui/core/format/NumberFormat";
import type { EntityType } from "vek/ui/model/odata/metadata/schema";
import Format from "vek/viz/pelto/api/env/Format";
import formatters from "../../annotations/formatters";
import attributes from "../reading/attributes";
import type { Attribute, ValueFormat } from "../types";

/** The empty text, like nothing, leaves each number its own scale. */
export type Scale = number | "" | undefined;

const DEFAULT_DIGITS = 2;
const DAY = 86_400_000;

/** Reads format strings such as "CURR/1/1000": the kind of number, its fraction digits, and its scale. */
const axisFormatter = {
  locale(): void {},

  format(value: number | Date, formatString?: string): unknown {
    const [kind, ...rest] = formatString?.split("/") ?? [];
    if (kind !== "axisFormatter" && kind !== "CURR") {
      return value instanceof Date ? DateFormat.getDateTimeInstance({ pattern: "dd-MMM" }).format(value) : value;
    }
    const [givenDigits, scale] = rest.length === 2 ? rest.map(Number) : [Number.NaN];
    const digits = Number.isNaN(givenDigits) ? DEFAULT_DIGITS : givenDigits;
    const options = {
      style: "short",
      shortRefNumber: scale || 0,
      minFractionDigits: digits,
      maxFractionDigits: formatters.digitsFor(Number(value), digits),
    };
    const format =
      kind === "CURR"
        ? NumberFormat.getCurrencyInstance({ ...options, currencyCode: false })
        : NumberFormat.getFloatInstance(options);
    return format.format(value as number);
  },
};

/** How the charts of cards write numbers and dates. */
const numberFormats = {
  DEFAULT_DIGITS,

  formatChartAxes(): void {
    Format.numericFormatter(axisFormatter);
  },

  checkNumberFormat: (most: number, attribute: Attribute, entityType: EntityType): number =>
    Math.max(most, digitsOf(formatOf(attribute, entityType)) ?? most),

  /** The smallest scale wins, so that no measure shrinks to nothing. */
  getMaxScaleFactor(least: Scale, attribute: Attribute, entityType: EntityType): Scale {
    if (!attributes.dataPointOf(attribute, entityType)) return least ?? "";
    const factor = formatOf(attribute, entityType)?.ScaleFactor;
    const scale = formatters.toNumber(factor?.Decimal ?? factor?.Int);
    if (scale === undefined) return least;
    return typeof least === "number" ? Math.min(least, scale) : scale;
  },

  fractionalDigitsExists(attribute: Attribute, entityType: EntityType): boolean {
    const point = attributes.dataPointOf(attribute, entityType);
    return (digitsOf(point?.ValueFormat) ?? digitsOf(point?.NumberFormat)) !== undefined;
  },

  /** A service sends a day without a time as midnight UTC; that is the same day in every time zone. */
  returnDateFormat(value: unknown): string {
    if (!(value instanceof Date)) return String(value ?? "");
    if (value.getTime() % DAY) return DateFormat.getDateTimeInstance({ style: "short" }).format(value);
    const day = new Date(value.getUTCFullYear(), value.getUTCMonth(), value.getUTCDate());
    return DateFormat.getDateInstance({ style: "short" }).format(day);
  },
};

function formatOf(attribute: Attribute, entityType: EntityType): ValueFormat | undefined {
  const point = attributes.dataPointOf(attribute, entityType);
  return point?.ValueFormat ?? point?.NumberFormat;
}

const digitsOf = (format: ValueFormat | undefined) => formatters.toNumber(format?.NumberOfFractionalDigits?.Int);

export default numberFormats;
