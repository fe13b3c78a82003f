import type Locale from "../Locale";
import LocaleData from "../LocaleData";
import currencyDigits from "./currencyDigits";
import findCurrency from "./findCurrency";
import isIsoCurrency from "./isIsoCurrency";
import readNumber, { type NumberSigns } from "./readNumber";
import splitNumber from "./splitNumber";
import tidyNumber from "./tidyNumber";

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
const DIGIT_PARTS = ["minusSign", "integer", "group", "decimal", "fraction"];

/** To make one takes as long as to write a dozen numbers, and most fields of a page write alike. */
const shared = new Map<string, Intl.NumberFormat>();

function intlFormat(languageTag: string, options: Intl.NumberFormatOptions): Intl.NumberFormat {
  const key = languageTag + JSON.stringify(options);
  const format = shared.get(key) ?? new Intl.NumberFormat(languageTag, options);
  shared.set(key, format);
  return format;
}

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
    const { group, decimal } = this._getLocalSeparators(this._getSignStyle());
    if (options.groupingSeparator === decimal) options.decimalSeparator ??= decimal === "." ? "," : ".";
    if (options.decimalSeparator === group) options.groupingSeparator ??= decimal;
  }

  /** Some locales write an amount beside its currency with other separators than plain numbers. */
  _getSignStyle(): "decimal" | "currency" {
    return this._sKind === "currency" && this.oFormatOptions.showMeasure !== false ? "currency" : "decimal";
  }

  _getLocalSeparators(style: "decimal" | "currency" = "decimal", code?: string | null) {
    const currency = isIsoCurrency(code) ? code : "USD";
    const sample = intlFormat(this._sLanguageTag, { style, currency, minimumFractionDigits: 1 });
    const parts = sample.formatToParts(1_234_567.5);
    const valuesOf = (type: string) => parts.flatMap((part) => (part.type === type ? part.value : []));
    const [[group = ""], [decimal], digits] = [valuesOf("group"), valuesOf("decimal"), valuesOf("integer")];
    return { group, decimal, hasPairs: digits[1]?.length === 2 };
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

  /**
   * NaN when the text is no number of this kind. A currency format gives the amount and the currency that the text
   * names, or null.
   * @param usualCurrency Of the record whose amount is typed.
   */
  parse(text: string, usualCurrency?: string | null): Amount | [Amount, string?] {
    const { number, before, after } = splitNumber(text, usualCurrency);
    const isMoney = this._sKind === "currency";
    const showsSymbols = this.oFormatOptions.currencyCode === false;
    const surroundings = { languageTag: this._sLanguageTag, usual: usualCurrency, showsSymbols };
    for (const [factor, exponent] of this._getFactors()) {
      // A German's "5 TEUR" are five thousand, and no five trillion.
      const isBehind = after.startsWith(factor) && !/^[a-z]{2}/i.test(after.slice(factor.length - 1));
      if (!before.endsWith(factor) && !isBehind) continue;
      const name = isBehind
        ? `${before} ${after.slice(factor.length)}`.trim()
        : `${before.slice(0, -factor.length)} ${after}`.trim();
      const currency = name && isMoney ? findCurrency(name, surroundings) : undefined;
      if (name && !currency) continue;
      // French writes 1000 as "mille".
      const amount = this._toAmount(number || (exponent > 0 ? "1" : ""), exponent, currency ?? usualCurrency);
      if (!isMoney) return amount;
      return Number.isNaN(amount) ? null : [amount, currency];
    }
    return isMoney ? null : Number.NaN;
  }

  _toAmount(number: string, exponent: number, currency?: string | null): Amount {
    const { parseAsString, emptyString = Number.NaN } = this.oFormatOptions;
    if (!number) return emptyString;
    const digits = readNumber(number, this._getSigns(currency), exponent);
    if (!digits || (this._sKind === "integer" && digits.includes("."))) return Number.NaN;
    // An article number such as "12E456" is no endless amount.
    if (!Number.isFinite(Number(digits))) return Number.NaN;
    return parseAsString ? digits : Number(digits);
  }

  /** What can stand beside a number in place of zeros or decimals, with the power of ten. */
  _getFactors(): [name: string, exponent: number][] {
    if (this._sKind === "percent") return ["%", "٪", ""].map((sign) => [sign, -2]);
    return [["", 0], ...this._getCompactUnits()];
  }

  /** The separators of plain numbers and of amounts are both read where that is clear. */
  _getSigns(currency?: string | null): NumberSigns {
    const { groupingSeparator, decimalSeparator, minIntegerDigits } = this.oFormatOptions;
    const style = this._getSignStyle();
    const own = this._getLocalSeparators(style, currency);
    const [group, decimal] = [groupingSeparator ?? own.group, decimalSeparator ?? own.decimal];
    const other = this._getLocalSeparators(style === "currency" ? "decimal" : "currency", currency);
    const isClear = other.group !== decimal && other.decimal !== group && !groupingSeparator && !decimalSeparator;
    return {
      groups: isClear ? group + other.group : group,
      decimals: isClear ? decimal + other.decimal : decimal,
      hasPairs: own.hasPairs,
      hasLeadingZeros: Number(minIntegerDigits) > 3,
    };
  }

  /** The most digits that the format writes; a compact one is free to leave some out. */
  getDigitLimits(currency?: string | null): { decimals?: number; precision?: number } {
    if (this._getCompactDisplay()) return {};
    const { maximumFractionDigits, maximumSignificantDigits } = this._getFormat(currency ?? "").resolvedOptions();
    return { decimals: maximumFractionDigits, precision: maximumSignificantDigits };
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
    // Beside a currency some locales have shorter names.
    const format = this._getFormat(this._sKind === "currency" ? "EUR" : "");
    const units = Array.from({ length: 12 }, (_, index) => 10 ** (index + 3)).flatMap((power) => {
      const { exponent } = this._getCompactForm(power, format);
      // A name can have a form for each grammatical number.
      return [1, 1.5, 2, 3, 5].map((factor): [string, number] => {
        const name = format.formatToParts(factor * power).find((part) => part.type === "compact");
        return [tidyNumber(name?.value ?? ""), exponent];
      });
    });
    return units.filter(([name]) => name).sort(([a], [b]) => b.length - a.length);
  }

  _toScaledParts(value: number, reference: number, currency: string): Intl.NumberFormatPart[] {
    const { parts, exponent } = this._getCompactForm(reference, this._getFormat(currency));
    const options = { ...this._toIntlOptions(currency), style: "decimal", notation: "standard" } as const;
    const scaled = intlFormat(this._sLanguageTag, options).formatToParts(value / 10 ** exponent);
    const isDigits = (part: Intl.NumberFormatPart) => DIGIT_PARTS.includes(part.type);
    return [...parts.slice(0, parts.findIndex(isDigits)), ...scaled, ...parts.slice(parts.findLastIndex(isDigits) + 1)];
  }

  _getFormat(currency: string): Intl.NumberFormat {
    let format = this._mFormats.get(currency);
    if (!format) {
      format = intlFormat(this._sLanguageTag, this._toIntlOptions(currency));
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
      trailingZeroDisplay: this._leavesOutZeros(isoCode) ? "stripIfInteger" : "auto",
      maximumSignificantDigits: options.precision,
      roundingMode: this._sKind === "integer" && !compactDisplay ? "trunc" : "halfExpand",
    };
  }

  _leavesOutZeros(currency: string): boolean {
    const { decimals, minFractionDigits = decimals } = this.oFormatOptions;
    return this._sKind === "currency" && minFractionDigits === undefined && currencyDigits.areRare(currency);
  }

  _getFractionDigits(currency: string): [least: number, most: number | undefined] {
    const { decimals, minFractionDigits = decimals, maxFractionDigits = decimals } = this.oFormatOptions;
    let usual: number | undefined;
    if (!this._getCompactDisplay() && this._sKind === "integer") usual = 0;
    if (!this._getCompactDisplay() && this._sKind === "currency") usual = currencyDigits.most(currency);
    const most = maxFractionDigits === undefined ? usual : Math.min(Number(maxFractionDigits), 100);
    return [Math.min(Number(minFractionDigits ?? Math.min(usual ?? 0, most ?? 0)), 100), most];
  }
}
