import type { DateFormatOptions } from "vek/ui/core/format/DateFormat";
import type { NumberFormatOptions } from "vek/ui/core/format/NumberFormat";
import type { Values } from "../types";

/** What the formats of numbers and dates know, and in which form a type's model holds its value. */
const OPTIONS: Record<keyof NumberFormatOptions | keyof DateFormatOptions | "source", true> = {
  style: true,
  source: true,
  shortRefNumber: true,
  minIntegerDigits: true,
  minFractionDigits: true,
  maxFractionDigits: true,
  decimals: true,
  precision: true,
  groupingEnabled: true,
  groupingSeparator: true,
  decimalSeparator: true,
  showMeasure: true,
  currencyCode: true,
  parseAsString: true,
  emptyString: true,
  pattern: true,
  format: true,
  calendarType: true,
  strictParsing: true,
  UTC: true,
  relative: true,
  relativeScale: true,
  relativeRange: true,
};

/** A format option without effect, such as a misspelt one. Types of apps may know more. */
export default function findUnknownOption(typeName: string, options: Values): string | undefined {
  if (!typeName.startsWith("vek.ui.model.")) return undefined;
  return Object.keys(options).find((name) => !(name in OPTIONS));
}
