import type NumberFormat from "vek/ui/core/format/NumberFormat";
import conversion from "./conversion";

/** Beyond these decimals, a number may differ from what was typed. */
const COARSE = new Intl.NumberFormat("en", { maximumFractionDigits: 6 });
const MOST_DIGITS = 15;

/**
 * Refuses typed digits that the field would not show again, or that a number would lose.
 * @param digits As a format reads them with `parseAsString`.
 */
export default function checkDigits(digits: string, format: NumberFormat, isText = false, currency?: string): void {
  const { decimals = Infinity, precision = Infinity } = format.getDigitLimits(currency);
  const [whole, fraction = ""] = digits.replace("-", "").split(".");
  if (fraction.length > decimals) {
    conversion.refuseValue(decimals ? "TYPE_NUMBER_FRACTION_DIGITS" : "TYPE_INTEGER_INVALID", decimals);
  }
  const significant = `${whole}${fraction}`.replace(/^0+/, "");
  if ((fraction ? significant : significant.replace(/0+$/, "")).length > precision) {
    conversion.refuseValue("TYPE_NUMBER_DIGITS", precision);
  }
  if (!isText && COARSE.format(digits as `${number}`) !== COARSE.format(Number(digits))) {
    conversion.refuseValue("TYPE_NUMBER_DIGITS", MOST_DIGITS);
  }
}
