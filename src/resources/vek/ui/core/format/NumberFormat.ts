import type Locale from "../Locale";
import LocaleData from "../LocaleData";

export interface NumberFormatOptions {
  /** "short" and "long" write 1200 as "1.2K" and "1.2 thousand"; anything else is the standard form. */
  style?: string;
  /** Every value takes the compact unit of this number, so that a series stays comparable. */
  shortRefNumber?: number;
  minIntegerDigits?: number;
  minFractionDigits?: number;
  maxFractionDigits?: number;
  /** Exactly this many fraction digits. */
  decimals?: number;
  /** At most this many significant digits. */
  precision?: number;
  groupingEnabled?: boolean;
  groupingSeparator?: string;
  decimalSeparator?: string;
  /** False leaves the currency out. */
  showMeasure?: boolean;
  /** False writes the currency's symbol in place of its code. */
  currencyCode?: boolean;
  /** Parsing gives the digits as a text, which keeps those that a number would lose. */
  parseAsString?: boolean;
  /** What the empty text is read as; NaN by default. */
  emptyString?: number | null;
}

export type NumberFormatKind = "integer" | "float" | "percent" | "currency";
type OptionsOrLocale = NumberFormatOptions | Locale | null;
type Amount = number | string | null;

const MOST_FRACTION_DIGITS = 20;
const UNSEEN = /[\s\u200e\u200f\u061c]/g;
const DIGIT_PARTS = ["minusSign", "integer", "group", "decimal", "fraction"];

/** Writes numbers as a locale does and reads them again. Digits are always 0 to 9. */
export default class NumberFormat {
  readonly oFormatOptions: NumberFormatOptions;
  readonly _sKind: NumberFormatKind;
  readonly _sLanguageTag: string;
  /** By currency; the empty text for none. */
  readonly _mFormats = new Map<string, Intl.NumberFormat>();

  constructor(kind: NumberFormatKind, optionsOrLocale?: OptionsOrLocale, locale?: Locale) {
    const isLocale = optionsOrLocale && "getLanguage" in optionsOrLocale;
    this._sKind = kind;
    this.oFormatOptions = { groupingEnabled: kind !== "integer", ...(isLocale ? null : optionsOrLocale) };
    this._sLanguageTag = `${LocaleData.getInstance(isLocale ? optionsOrLocale : locale).sLanguageTag}-u-nu-latn`;
    this._keepSeparatorsApart();
  }

  /** Where the app gives one separator the sign that the locale uses for the other, the two change places. */
  _keepSeparatorsApart(): void {
    const options = this.oFormatOptions;
    if (!options.groupingSeparator && !options.decimalSeparator) return;
    const { group, decimal } = this._getLocalSeparators();
    if (options.groupingSeparator === decimal) options.decimalSeparator ??= decimal === "." ? "," : ".";
    if (options.decimalSeparator === group) options.groupingSeparator ??= decimal;
  }

  _getLocalSeparators(style: "decimal" | "currency" = "decimal"): { group: string; decimal: string } {
    const sample = new Intl.NumberFormat(this._sLanguageTag, { style, currency: "USD" }).formatToParts(1_234_567.5);
    const symbol = (type: string) => sample.find((part) => part.type === type)?.value ?? "";
    return { group: symbol("group"), decimal: symbol("decimal") };
  }

  static getInstance(options?: OptionsOrLocale, locale?: Locale): NumberFormat {
    return NumberFormat.getFloatInstance(options, locale);
  }

  static getIntegerInstance(options?: OptionsOrLocale, locale?: Locale): NumberFormat {
    return new NumberFormat("integer", options, locale);
  }

  static getFloatInstance(options?: OptionsOrLocale, locale?: Locale): NumberFormat {
    return new NumberFormat("float", options, locale);
  }

  static getPercentInstance(options?: OptionsOrLocale, locale?: Locale): NumberFormat {
    return new NumberFormat("percent", options, locale);
  }

  static getCurrencyInstance(options?: OptionsOrLocale, locale?: Locale): NumberFormat {
    return new NumberFormat("currency", options, locale);
  }

  /** A text of digits is written exactly. What is no number gives the empty text. */
  format(value: Amount | undefined | [Amount, string?], currency?: string | null): string {
    if (Array.isArray(value)) return this.format(...value);
    if (value === null || value === undefined || value === "" || Number.isNaN(Number(value))) return "";
    const { groupingSeparator, decimalSeparator, shortRefNumber } = this.oFormatOptions;
    const code = this._sKind === "currency" ? (currency ?? "") : "";
    const parts =
      shortRefNumber && this._getCompactDisplay()
        ? this._toScaledParts(Number(value), shortRefNumber, code)
        : this._getFormat(code).formatToParts(value as number);
    const own: Record<string, string | undefined> = {
      group: groupingSeparator,
      decimal: decimalSeparator,
      currency: isIsoCurrency(code) ? undefined : code,
    };
    return parts.map((part) => own[part.type] ?? part.value).join("");
  }

  /** NaN when the text is no number of this kind. A currency format gives the amount and the currency, or null. */
  parse(text: string): Amount | [Amount, string?] {
    if (this._sKind !== "currency") return this.parseAmount(text);
    const code = text.match(/\b[A-Z]{3}\b|(?<=\d)[A-Z]{3}$|^[A-Z]{3}(?=\d)/)?.[0];
    const [sign = "", currency] = code ? [code, code] : (this._findSymbol(text) ?? []);
    const amount = this.parseAmount(text.replace(sign, ""));
    return Number.isNaN(amount) ? null : [amount, currency];
  }

  /** The longest currency symbol in the text, with its code, where this format writes symbols. */
  _findSymbol(text: string): [symbol: string, code: string] | undefined {
    if (this.oFormatOptions.currencyCode !== false) return undefined;
    const symbolOf = (code: string) =>
      this._getFormat(code)
        .formatToParts(1)
        .find((part) => part.type === "currency")?.value ?? code;
    return Intl.supportedValuesOf("currency")
      .map((code): [string, string] => [symbolOf(code), code])
      .filter(([symbol]) => text.includes(symbol))
      .sort(([a], [b]) => b.length - a.length)[0];
  }

  parseAmount(text: string): Amount {
    const { parseAsString, emptyString = Number.NaN } = this.oFormatOptions;
    let bare = text.replace(UNSEEN, "").replace("\u2212", "-");
    if (!bare) return emptyString;
    let exponent = 0;
    if (this._sKind === "percent") [bare, exponent] = [bare.replace(/[%٪]/, ""), -2];
    const unit = this._getCompactUnits().find(([name]) => bare.endsWith(name));
    if (unit) [bare, exponent] = [bare.slice(0, -unit[0].length), exponent + unit[1]];

    // Some locales write amounts of money with other separators than plain numbers.
    const digits = this._readDigits(bare) ?? (this._sKind === "currency" && this._readDigits(bare, "currency"));
    if (!digits) return Number.NaN;
    const plain = shift(digits.whole, digits.fraction, exponent + digits.exponent);
    if (this._sKind === "integer" && (plain.includes(".") || (digits.fraction && !unit))) return Number.NaN;
    const signed = digits.isNegative && plain !== "0" ? `-${plain}` : plain;
    return parseAsString ? signed : Number(signed);
  }

  _readDigits(text: string, style?: "currency") {
    const { group, decimal } = this._getLocalSeparators(style);
    const { groupingSeparator = group, decimalSeparator = decimal } = this.oFormatOptions;
    const marked = [...text.replaceAll("'", "’")]
      .map((character) => {
        if (character === decimalSeparator) return "d";
        return character === groupingSeparator.replace("'", "’") ? "g" : character.replace(/[dg]/, "?");
      })
      .join("");
    // Groups must be whole: in German "1.5" is a slip, not fifteen.
    const match = marked.match(/^([+-]?)(\d*|\d{1,3}(?:g\d{2,3})*g\d{3})(?:d(\d*))?(?:e([+-]?\d{1,3}))?$/i);
    if (!match || !(match[2] || match[3])) return undefined;
    const [, sign, whole, fraction = "", exponent = 0] = match;
    return { isNegative: sign === "-", whole: whole.replaceAll("g", ""), fraction, exponent: Number(exponent) };
  }

  _getCompactDisplay(): "short" | "long" | undefined {
    const { style } = this.oFormatOptions;
    return style === "short" || style === "long" ? style : undefined;
  }

  /** The power of ten by which the locale divides a number to write it compactly, and the parts that it writes. */
  _getCompactForm(number: number, format: Intl.NumberFormat) {
    const power = Math.max(0, Math.floor(Math.log10(Math.abs(number))));
    const parts = format.formatToParts(2 * 10 ** power);
    const shown = parts.flatMap((part) => (part.type === "integer" ? part.value : [])).join("");
    return { parts, exponent: power - shown.length + 1 };
  }

  /** Names such as "K" with their powers of ten, the longest first. */
  _getCompactUnits(): [name: string, exponent: number][] {
    if (!this._getCompactDisplay()) return [];
    const format = this._getFormat("");
    const units = Array.from({ length: 12 }, (_, index) => 10 ** (index + 3)).flatMap((power) => {
      const { exponent } = this._getCompactForm(power, format);
      // A name can have a form for each grammatical number.
      return [1, 1.5, 2, 3, 5].map((factor): [string, number] => {
        const name = format.formatToParts(factor * power).find((part) => part.type === "compact");
        return [name?.value.replace(UNSEEN, "") ?? "", exponent];
      });
    });
    return units.filter(([name]) => name).sort(([a], [b]) => b.length - a.length);
  }

  _toScaledParts(value: number, reference: number, currency: string): Intl.NumberFormatPart[] {
    const { parts, exponent } = this._getCompactForm(reference, this._getFormat(currency));
    const options = { ...this._toIntlOptions(currency), style: "decimal", notation: "standard" } as const;
    const scaled = new Intl.NumberFormat(this._sLanguageTag, options).formatToParts(value / 10 ** exponent);
    const isDigits = (part: Intl.NumberFormatPart) => DIGIT_PARTS.includes(part.type);
    return [...parts.slice(0, parts.findIndex(isDigits)), ...scaled, ...parts.slice(parts.findLastIndex(isDigits) + 1)];
  }

  _getFormat(currency: string): Intl.NumberFormat {
    let format = this._mFormats.get(currency);
    if (!format) {
      format = new Intl.NumberFormat(this._sLanguageTag, this._toIntlOptions(currency));
      this._mFormats.set(currency, format);
    }
    return format;
  }

  _toIntlOptions(currency: string): Intl.NumberFormatOptions {
    const options = this.oFormatOptions;
    const compactDisplay = this._getCompactDisplay();
    const isoCode = isIsoCurrency(currency) ? currency : "USD";
    const showsCurrency = currency && options.showMeasure !== false;
    const [least, most] = this._getFractionDigits(isoCode);
    const isRounded = compactDisplay && most === undefined;
    return {
      style: showsCurrency ? "currency" : this._sKind === "percent" ? "percent" : "decimal",
      currency: isoCode,
      currencyDisplay: options.currencyCode === false && isoCode === currency ? "symbol" : "code",
      notation: compactDisplay ? "compact" : "standard",
      compactDisplay,
      useGrouping: options.groupingEnabled ? "auto" : false,
      signDisplay: "negative",
      minimumIntegerDigits: Number(options.minIntegerDigits) || 1,
      minimumFractionDigits: least,
      maximumFractionDigits: isRounded ? Math.max(least, 1) : Math.max(least, most ?? MOST_FRACTION_DIGITS),
      maximumSignificantDigits: options.precision,
      roundingMode: this._sKind === "integer" && !compactDisplay ? "trunc" : "halfExpand",
    };
  }

  _getFractionDigits(currency: string): [least: number, most: number | undefined] {
    const { decimals, minFractionDigits = decimals, maxFractionDigits = decimals } = this.oFormatOptions;
    let usual: number | undefined;
    if (!this._getCompactDisplay() && this._sKind === "integer") usual = 0;
    if (!this._getCompactDisplay() && this._sKind === "currency") {
      usual = new Intl.NumberFormat("en", { style: "currency", currency }).resolvedOptions().maximumFractionDigits;
    }
    const most = maxFractionDigits === undefined ? usual : Math.min(Number(maxFractionDigits), 100);
    return [Math.min(Number(minFractionDigits ?? Math.min(usual ?? 0, most ?? 0)), 100), most];
  }
}

const isIsoCurrency = (code: string) => /^[A-Z]{3}$/.test(code);

/** Moves the decimal point in a text of digits, and drops the zeros that say nothing. */
function shift(whole: string, fraction: string, exponent: number): string {
  const point = whole.length + exponent;
  const digits = ("0".repeat(Math.max(0, -point)) + whole + fraction).padEnd(point, "0");
  const before = digits.slice(0, Math.max(0, point)).replace(/^0+/, "") || "0";
  const after = digits.slice(Math.max(0, point)).replace(/0+$/, "");
  return after ? `${before}.${after}` : before;
}
