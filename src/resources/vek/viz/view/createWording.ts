/*
 * Builds the Wording through which a chart gets its texts, numbers and dates. Number and date
 * formats are costly to create, so each is made once per set of options and kept in maps that live
 * as long as the returned object. The language is read as formats are made, so a change of
 * language needs a new Wording.
 */
import NumberFormat, { type NumberFormatOptions } from "vek/ui/core/format/NumberFormat";
import LocaleData from "vek/ui/core/LocaleData";
import Format from "../api/env/Format";
import getText from "../getText";
import type { DateUnit, Wording } from "../model/types";

const LEAST_SHORTENED = 10_000;
const DATE_FORMS = {
  year: "numeric",
  month: "short",
  day: "numeric",
  hour: "numeric",
  minute: "2-digit",
  second: "2-digit",
};

/** Texts, numbers and dates in the language of the moment. */
export default function createWording(): Wording {
  const numbers = new Map<string, NumberFormat>();
  const dates = new Map<string, Intl.DateTimeFormat>();
  const write = (value: number, kind: "float" | "percent", options: NumberFormatOptions) => {
    const key = kind + JSON.stringify(options);
    const format = numbers.get(key) ?? new NumberFormat(kind, options);
    numbers.set(key, format);
    // Only the first hyphen becomes a true minus sign.
    return format.format(value).replace("-", "\u2212");
  };
  return {
    text: getText,

    number(value, use, formatString, measure) {
      const own = typeof formatString === "object" && measure ? formatString?.[measure.id] : undefined;
      const shared = typeof formatString === "string" ? formatString : undefined;
      // The measure's own entry in the setting wins, then the measure's format, which an axis
      // passes over, then the shared pattern. If no pattern yields a text, optionsFor decides.
      const pattern = own || (use !== "axis" && measure?.format) || shared;
      return (pattern ? Format._format(value, pattern) : undefined) ?? write(value, "float", optionsFor(value, use));
    },

    percent: (share, digits = 0) => write(share, "percent", { decimals: digits }),

    date(time: number, units: DateUnit[], isUtc: boolean) {
      const key = `${units}${isUtc}`;
      // The calendar and the digits are fixed by the language tag, so only names and order vary by
      // language.
      const format =
        dates.get(key) ??
        new Intl.DateTimeFormat(`${LocaleData.getInstance().sLanguageTag}-u-ca-gregory-nu-latn`, {
          ...Object.fromEntries(units.map((unit) => [unit, DATE_FORMS[unit]])),
          timeZone: isUtc ? "UTC" : undefined,
        });
      dates.set(key, format);
      return format.format(time);
    },
  };
}

function optionsFor(value: number, use: "axis" | "label" | "tooltip"): NumberFormatOptions {
  const size = Math.abs(value);
  // On an axis 5000 is shortened, but 5050 is written out, as it is no multiple of 100.
  if (use === "axis")
    return { style: size >= LEAST_SHORTENED / 10 && size % 100 === 0 ? "short" : undefined, precision: 12 };
  if (size < 1) return { precision: use === "label" ? 2 : 3 };
  if (use === "tooltip") return { maxFractionDigits: 2 };
  // What is left are labels: 12345 is shortened to three digits, 250.4 loses its decimals and
  // 42.567 keeps two.
  return size >= LEAST_SHORTENED ? { style: "short", precision: 3 } : { maxFractionDigits: size < 100 ? 2 : 0 };
}
