import type { Setting } from "./dateFields";
import type { PatternPart } from "./datePattern";
import japaneseEra from "./japaneseEra";
import namedMonth from "./namedMonth";
import orderOf from "./orderOf";
import readDate from "./readDate";
import splitPattern from "./splitPattern";
import splitWeekday from "./splitWeekday";
import TypedDigits from "./TypedDigits";
import toDate, { type DateOptions, type DateValues } from "./toDate";
import typedTime from "./typedTime";

const STYLES = ["short", "medium", "long", "full"] as const;
/** Of a day in the current year. */
const YEARLESS = ["Md", "MMMd", "MMMMd"];

/**
 * Reads a text that is not written as its field would write it: in another style of the locale, with a month's name, or
 * in digits that stand in the order of the field or the locale, whatever parts them.
 */
export default class TypedDate {
  private readonly setting: Setting;
  /** The letters of the pattern that name a day: "y", "M" and "d", or some of them. */
  private readonly fields: string;
  private readonly hasTime: boolean;
  /** Whether an app has given the field a pattern in digits. */
  private readonly isInDigits: boolean;
  private readonly dayPatterns: string[];
  private readonly digits: TypedDigits;

  /** @param isGiven Whether the pattern is an app's and not a style of the locale. */
  constructor(pattern: PatternPart[], setting: Setting, isGiven: boolean) {
    const { localeData, calendarType } = setting;
    this.setting = setting;
    this.fields = orderOf(pattern);
    this.hasTime = pattern.some((part) => "letter" in part && "HhKk".includes(part.letter));
    this.isInDigits = isGiven && !pattern.some(isMonthName);
    this.dayPatterns = STYLES.map((style) => localeData.getDatePattern(style, calendarType));
    this.digits = new TypedDigits(pattern, setting, this.isInDigits, this.dayPatterns);
  }

  /** Whether a text that fits the pattern may mean another day all the same. */
  isUnclear(text: string): boolean {
    return this.digits.isYearUnclear(text);
  }

  /** Null for what is no date, or could as well be another one. */
  read(text: string, utc: boolean): Date | null {
    const options = { ...this.setting, utc, strict: true };
    if (!this.fields) return this.hasTime ? first([typedTime(text, this.setting)], options) : null;
    const day = this.hasTime ? null : first([this.readDay(text)], options);
    return day ?? this.readDayWithTime(text, options);
  }

  /** Two cells of a table can be a day and its time, and are nothing else. */
  readCells(cells: string[], utc: boolean): Date | null {
    if (cells.length !== 2 || !this.hasTime || !this.fields) return null;
    return this.readPair(cells[0], cells[1], { ...this.setting, utc, strict: true });
  }

  /** The two are parted by a blank, a comma or a "T". A field for days leaves out a copied time. */
  private readDayWithTime(text: string, options: DateOptions): Date | null {
    for (const { index, 0: between } of text.matchAll(/[\s,،]+|(?<=\d)T(?=\d)/g)) {
      const date = this.readPair(text.slice(0, index), text.slice(index + between.length), options);
      if (date) return date;
    }
    return null;
  }

  /** Either may come first. */
  private readPair(before: string, after: string, options: DateOptions): Date | null {
    for (const [dayText, timeText] of [
      [before, after],
      [after, before],
    ]) {
      // "1 2 2026" is no time, and "2pm" can be nothing else.
      const isClock = /\d[:.h]\d|\d\s*\p{L}/iu.test(timeText);
      const time = isClock || /\d\d/.test(timeText) ? typedTime(timeText, this.setting) : undefined;
      const day = time && this.readDay(dayText);
      const hasYear = day?.year !== undefined;
      const isSure = this.hasTime ? hasYear || isClock : hasYear && isClock;
      const date = isSure ? first([day && { ...day, ...time }], options) : null;
      if (date) return this.hasTime ? date : first([day], options);
    }
    return null;
  }

  private readDay(typed: string): DateValues | undefined {
    const { calendarType, localeData } = this.setting;
    const text = calendarType === "Japanese" ? japaneseEra.spellOut(typed, localeData) : typed;
    const [rest, weekday] = splitWeekday(text, localeData);
    const day = this.readDayAlone(rest, weekday);
    // In French, "mar. 11.08." is a Tuesday, and "mar 11 2027" a day in March.
    return day || weekday === undefined || !/\d{4}/.test(text) ? day : this.readDayAlone(text);
  }

  private readDayAlone(text: string, weekday?: number): DateValues | undefined {
    const options = { ...this.setting, utc: true, strict: true };
    const isDay = (values?: DateValues) => values !== undefined && toDate(values, options) !== null;
    const read = (pattern: string) => readDate(text, splitPattern(pattern), this.setting);
    const onWeekday = (values?: DateValues) => values && { ...values, weekday };
    const { localeData, calendarType } = this.setting;
    const yearless = YEARLESS.map((skeleton) => localeData.getCustomDateTimePattern(skeleton, calendarType));
    const patterns = this.fields.length === 3 ? [...this.dayPatterns, ...yearless] : [];
    const styled = patterns.map((pattern) => onWeekday(read(pattern))).find(isDay);
    const named = styled ? undefined : onWeekday(this.readNamed(text));
    if (isDay(named)) return named;
    if (styled && !this.isInDigits) return styled;
    const possible = [styled, ...this.digits.read(text).map(onWeekday)].filter(isDay) as DateValues[];
    // Where they tell different days, nobody but the user knows which is meant.
    return new Set(possible.map((values) => Number(toDate(values, options)))).size === 1 ? possible[0] : undefined;
  }

  private readNamed(text: string): DateValues | undefined {
    const hasYearFirst = orderOf(splitPattern(this.dayPatterns[0])).startsWith("y");
    return this.fields.length === 3 ? namedMonth.read(text, this.setting, hasYearFirst) : undefined;
  }
}

const isMonthName = (part: PatternPart) => "letter" in part && "ML".includes(part.letter) && part.count > 2;

function first(values: (DateValues | undefined)[], options: DateOptions): Date | null {
  for (const found of values) {
    const date = found && toDate(found, options);
    if (date) return date;
  }
  return null;
}
