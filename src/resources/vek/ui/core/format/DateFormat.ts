import log from "vek.util.log";
import Configuration from "../Configuration";
import calendars, { type CalendarName } from "../date/calendars";
import UniversalDate from "../date/UniversalDate";
import wallClock from "../date/wallClock";
import type Locale from "../Locale";
import LocaleData, { type PatternStyle } from "../LocaleData";
import dateFields, { type Moment, type Setting } from "./dateFields";
import type { PatternPart } from "./datePattern";
import japaneseEra from "./japaneseEra";
import latinDigits from "./latinDigits";
import narrowSigns from "./narrowSigns";
import RelativeTime, { type RelativeUnit } from "./RelativeTime";
import readDate from "./readDate";
import splitPattern from "./splitPattern";
import TypedDate from "./TypedDate";
import toDate from "./toDate";

export interface DateFormatOptions {
  /** A pattern such as "dd.MM.yyyy"; wins over `format` and `style`. */
  pattern?: string;
  /** A skeleton such as "yMMMd", which the locale turns into a pattern; wins over `style`. */
  format?: string;
  /** "short", "medium" (the default), "long" or "full"; for date and time also a pair such as "long/short". */
  style?: string;
  calendarType?: CalendarName | "" | null;
  strictParsing?: boolean;
  UTC?: boolean;
  relative?: boolean;
  relativeScale?: RelativeUnit | "auto";
  /** How far, in units of the scale, a date is still written as a distance. */
  relativeRange?: readonly number[];
}

export type DateFormatKind = "date" | "time" | "dateTime";
type OptionsOrLocale = DateFormatOptions | Locale | null;

const STYLES: PatternStyle[] = ["short", "medium", "long", "full"];

/** Parts what is copied from a table. */
const CELL_END = /[\t\n\v\f\r\u2028\u2029]+/;

/** Writes dates as texts and reads them again, in a locale and a calendar. */
export default class DateFormat {
  /** The options in effect; `pattern` and `calendarType` are always set. */
  readonly oFormatOptions: DateFormatOptions & { pattern: string; calendarType: CalendarName };
  readonly oLocaleData: LocaleData;
  /** Every character that a text for the pattern can hold; empty where that is not known. */
  readonly sAllowedCharacters: string;
  readonly _sKind: DateFormatKind;
  readonly _oSetting: Setting;
  readonly _aParts: PatternPart[];
  readonly _oTypedDate: TypedDate;
  readonly _oRelativeTime?: RelativeTime;

  constructor(kind: DateFormatKind, optionsOrLocale?: OptionsOrLocale, locale?: Locale) {
    const isLocale = optionsOrLocale && "getLanguage" in optionsOrLocale;
    const options = (isLocale ? null : optionsOrLocale) ?? {};
    const localeData = LocaleData.getInstance(isLocale ? optionsOrLocale : locale);
    const calendarType: CalendarName = options.calendarType || Configuration.current.getCalendarType();
    this._sKind = kind;
    this.oLocaleData = localeData;
    const pattern =
      options.pattern ||
      (options.format
        ? localeData.getCustomDateTimePattern(options.format, calendarType)
        : patternOf(kind, localeData, calendarType, options.style));
    this._oSetting = { localeData, calendarType, isPacked: /yyM|[Md]yy/.test(pattern) };
    this.oFormatOptions = { ...options, pattern, calendarType };
    this._aParts = splitPattern(pattern);
    this._oTypedDate = new TypedDate(this._aParts, this._oSetting, Boolean(options.pattern));
    if (options.relative) {
      const { relativeScale = kind === "date" ? "day" : "auto" } = options;
      this._oRelativeTime = new RelativeTime(
        localeData.sLanguageTag,
        relativeScale,
        kind === "date" ? "day" : "second",
      );
    }
    this.sAllowedCharacters = options.relative ? "" : this._collectCharacters();
  }

  static getInstance(options?: OptionsOrLocale, locale?: Locale): DateFormat {
    return DateFormat.getDateInstance(options, locale);
  }

  static getDateInstance(options?: OptionsOrLocale, locale?: Locale): DateFormat {
    return new DateFormat("date", options, locale);
  }

  static getTimeInstance(options?: OptionsOrLocale, locale?: Locale): DateFormat {
    return new DateFormat("time", options, locale);
  }

  static getDateTimeInstance(options?: OptionsOrLocale, locale?: Locale): DateFormat {
    return new DateFormat("dateTime", options, locale);
  }

  /** With `utc` the date's UTC fields are written. What is no valid date gives the empty text. */
  format(value: Date | UniversalDate | null | undefined, utc = this.oFormatOptions.UTC): string {
    const date = value instanceof UniversalDate ? value.getJSDate() : value;
    if (typeof date?.getTime !== "function" || Number.isNaN(date.getTime())) {
      log.error("The given date instance isn't valid.", date, "vek.ui.core.format.DateFormat");
      return "";
    }
    const moment = this._toMoment(date, Boolean(utc));
    const relative = this._oRelativeTime?.format(
      // A day that is kept in UTC fields means that day wherever the user is.
      utc && this._sKind === "date" ? wallClock.toLocal(date) : date,
      this._getRelativeRange(),
    );
    return relative ?? this._aParts.map((part) => write(part, moment)).join("");
  }

  /** Reads what it writes, and what people type for it. Null when the text is no date. */
  parse(text: string, utc = this.oFormatOptions.UTC, strict = this.oFormatOptions.strictParsing): Date | null {
    // Something else was pasted, and would take long to try.
    if (text.length > 500) return null;
    // What is copied from a PDF can have its accents apart.
    const typed = latinDigits(text).normalize();
    const cells = typed.trim().split(CELL_END);
    // 12 and 5 are no 12 May.
    if (cells.length > 1 && !CELL_END.test(this.oFormatOptions.pattern)) {
      return this._oTypedDate.readCells(cells.map(narrowSigns), Boolean(utc));
    }
    const options = { ...this._oSetting, utc: Boolean(utc), strict: Boolean(strict) };
    const values = readDate(typed, this._aParts, options);
    const date = (values && toDate(values, options)) || this._parseRelative(typed, options.utc);
    if (date && !this._oTypedDate.isUnclear(typed)) return date;
    return this._oTypedDate.read(narrowSigns(typed), options.utc);
  }

  /** The date that it writes as this very text: `parse` also takes what people may mean by theirs. */
  readWritten(text: string, utc = Boolean(this.oFormatOptions.UTC)): Date | null {
    const options = { ...this._oSetting, utc, strict: true };
    const values = readDate(latinDigits(text), this._aParts, options);
    const date = values && toDate(values, options);
    return date && this.format(date, utc) === text ? date : null;
  }

  _parseRelative(text: string, utc: boolean): Date | null {
    const date = this._oRelativeTime?.parse(text) ?? null;
    return date && utc && this._sKind === "date" ? wallClock.toUTC(date) : date;
  }

  _getRelativeRange(): readonly number[] {
    const { relativeRange, relativeScale = this._sKind === "date" ? "day" : "auto" } = this.oFormatOptions;
    return relativeRange ?? (relativeScale === "day" ? [-6, 6] : [-Infinity, Infinity]);
  }

  _toMoment(date: Date, utc: boolean): Moment {
    const clock = utc ? date : wallClock.toUTC(date);
    const fields = calendars[this._oSetting.calendarType].toFields(Math.floor(clock.getTime() / 86_400_000));
    return { ...this._oSetting, ...fields, clock, offset: utc ? 0 : -date.getTimezoneOffset() };
  }

  _collectCharacters(): string {
    const texts = this._aParts.flatMap((part) => {
      if ("text" in part) return part.text;
      const { slot, names } = dateFields[part.letter];
      if (slot === "offset") return "GMTUCZ+-:0123456789";
      if (!names?.(part.count, this._oSetting)) return "0123456789";
      return [part.count, 3, 4].flatMap((count) => names(count, this._oSetting) ?? []);
    });
    // Whatever the pattern, people type months by name, and the signs that their keyboard offers.
    const { localeData, calendarType } = this._oSetting;
    const months = this._sKind === "time" ? [] : localeData.getMonths("wide", calendarType);
    const eras = calendarType === "Japanese" ? japaneseEra.INITIALS : "";
    const all = `${[...texts, ...months].join("")}${eras}0123456789./-,`;
    return [...new Set(all + all.toLowerCase() + all.toUpperCase())].join("");
  }
}

function patternOf(kind: DateFormatKind, localeData: LocaleData, calendarType: CalendarName, style = ""): string {
  const [first, second = first] = style.split("/").map((name) => STYLES.find((known) => known === name) ?? "medium");
  if (kind === "date") return localeData.getDatePattern(first, calendarType);
  if (kind === "time") return localeData.getTimePattern(first);
  return localeData.getCombinedDateTimePattern(first, second, calendarType);
}

function write(part: PatternPart, moment: Moment): string {
  if ("text" in part) return part.text;
  const field = dateFields[part.letter];
  const value = field.value(moment);
  const number = (value || (field.zeroAs ?? 0)) + (field.base ?? 0);
  return (
    field.names?.(part.count, moment)?.[value] ??
    field.write?.(value, part.count, moment) ??
    String(number).padStart(part.count, "0")
  );
}
