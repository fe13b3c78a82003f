import mayBeThousands from "vek/ui/core/format/mayBeThousands";
import type NumberFormat from "vek/ui/core/format/NumberFormat";
import conversion from "./conversion";

/** Beyond these decimals, a number may differ from what was typed. */
const COARSE = new Intl.NumberFormat("en", { maximumFractionDigits: 6 });
const MOST_DIGITS = 15;

interface Reading {
  typed: string;
  /** As a format reads them with `parseAsString`. */
  digits: string;
  currency?: string;
}

/** Refuses typed digits that the field would not show again, that a number would lose, or that may mean another number. */
export default function checkDigits({ typed, digits, currency }: Reading, format: NumberFormat, isText = false): void {
  const { decimals = Infinity, precision = Infinity } = format.getDigitLimits(currency);
  const [whole, fraction = ""] = digits.replace("-", "").split(".");
  if (fraction.length > decimals) {
    conversion.refuseValue(decimals ? "TYPE_NUMBER_FRACTION_DIGITS" : "TYPE_INTEGER_INVALID", decimals);
  }
  if (decimals < 3 && mayBeThousands(typed, digits, currency)) {
    const meanings = [digits, Number(digits) * 1000].map((number) => format.format(number, currency));
    conversion.refuseValue("TYPE_CHOICE_INVALID", ...meanings);
  }
  const significant = `${whole}${fraction}`.replace(/^0+/, "");
  if ((fraction ? significant : significant.replace(/0+$/, "")).length > precision) {
    conversion.refuseValue("TYPE_NUMBER_DIGITS", precision);
  }
  if (!isText && COARSE.format(digits as `${number}`) !== COARSE.format(Number(digits))) {
    conversion.refuseValue("TYPE_NUMBER_DIGITS", MOST_DIGITS);
  }
}
