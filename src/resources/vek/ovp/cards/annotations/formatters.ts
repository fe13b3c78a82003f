import DateFormat from "vek/ui/core/format/DateFormat";
import NumberFormat from "vek/ui/core/format/NumberFormat";

type Formatter = (...values: unknown[]) => unknown;

const HOME = "vek.ovp.cards.AnnotationHelper";
/** From here on a number is too long for a card's row, and is written as "340.5M". */
const SHORT_FROM = 100_000_000;
/** From here on a number can do without its fraction. */
const WHOLE_FROM = 100;
const USUAL_DIGITS = 2;
/** A unit that stands alone would look like a fault. */
const NO_NUMBER = "–";

/** Under each base name its counter, and under base name and number the functions. */
const formatFunctions: Record<string, number | Formatter> = {};
const DateFormatFunctions: Record<string, Formatter> = {};
const sharedNames = new Map<string, string>();

/** Formatters that carry what an annotation says. A binding's text can only name them, so they get global names. */
const formatters = {
  formatFunctions,
  DateFormatFunctions,

  addFormatFunction(formatter: Formatter, baseName: string): string {
    const count = Number(formatFunctions[baseName] ?? 0) + 1;
    formatFunctions[baseName] = count;
    formatFunctions[baseName + count] = formatter;
    return `${HOME}.formatFunctions.${baseName}${count}`;
  },

  /** The first call for a name decides its style, for all cards of the page and of those after it. */
  getDateFormatFunction(name: string, relative?: boolean): string {
    DateFormatFunctions[name] ??= (value) => formatDate(toDate(value), relative);
    return `${HOME}.DateFormatFunctions.${name}`;
  },

  forMoment: (relative?: boolean): string =>
    formatters.getDateFormatFunction(
      relative === false ? "dateFormatFunction" : "relativeDateFormatFunction",
      relative,
    ),

  /** For a day without a time, which a service sends as midnight UTC: it is the same day in every time zone. */
  forDay(relative?: boolean): string {
    return shared("formatDay", relative !== false, (value) => formatters.formatDay(value, relative));
  },

  formatDay(value: unknown, relative?: boolean): string {
    const date = toDate(value);
    return formatDate(date && new Date(date.getUTCFullYear(), date.getUTCMonth(), date.getUTCDate()), relative);
  },

  /** For amounts too: their currency is bound beside them. @param scale The fraction digits that the values may have. */
  forNumber(digits: number, scale?: number): string {
    return shared("formatNumber", `${digits}/${scale}`, (value) => {
      const number = formatters.toNumber(value);
      if (number === undefined) return NO_NUMBER;
      const options =
        Math.abs(number) < SHORT_FROM
          ? { decimals: formatters.digitsFor(number, digits, scale) }
          : { style: "short", decimals: Math.max(digits, 1) };
      return NumberFormat.getFloatInstance(options).format(number);
    });
  },

  /** The fraction digits without which a small number would read as another one. */
  digitsFor(number: number, least: number, scale = USUAL_DIGITS): number {
    const size = Math.abs(number);
    if (size >= WHOLE_FROM || Number.isInteger(number)) return least;
    const needed = Math.max(USUAL_DIGITS, -Math.floor(Math.log10(size)));
    return Math.max(least, Math.min(needed, scale));
  },

  forKeyFigure: (digits?: number): string =>
    shared("formatKeyFigure", digits, (value) => formatters.formatKeyFigure(value, digits) || NO_NUMBER),

  formatKeyFigure(value: unknown, digits?: number): string {
    const number = formatters.toNumber(value);
    if (number === undefined) return "";
    const most = Math.max(formatters.digitsFor(number, 0), digits ?? 1);
    const options = { style: "short", minFractionDigits: digits ?? 0, maxFractionDigits: most };
    return NumberFormat.getFloatInstance(options).format(number);
  },

  /** Nothing for what is missing, empty or no number; 0 is a number. */
  toNumber: (value: unknown): number | undefined =>
    value == null || value === "" || Number.isNaN(Number(value)) ? undefined : Number(value),
};

/** One function serves all cards that ask with the same options. */
function shared(baseName: string, options: unknown, formatter: Formatter): string {
  const key = `${baseName} ${options}`;
  if (!sharedNames.has(key)) sharedNames.set(key, formatters.addFormatFunction(formatter, baseName));
  return sharedNames.get(key) as string;
}

function toDate(value: unknown): Date | undefined {
  const date = new Date((value ?? "") as string);
  return Number.isNaN(date.getTime()) ? undefined : date;
}

function formatDate(date: Date | undefined, relative?: boolean): string {
  const options = relative === false ? { style: "medium" } : { relative: true, relativeScale: "auto" as const };
  return date ? DateFormat.getInstance(options).format(date) : "";
}

export default formatters;
