import type { Setting } from "./dateFields";
import type { PatternPart } from "./datePattern";
import digitGroups from "./digitGroups";
import namedMonth from "./namedMonth";
import readDate from "./readDate";
import splitPattern from "./splitPattern";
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
  /** The order of a field that an app has given a pattern in digits. */
  private readonly ownOrder?: string;
  private readonly dayPatterns: string[];

  /** @param isGiven Whether the pattern is an app's and not a style of the locale. */
  constructor(pattern: PatternPart[], setting: Setting, isGiven: boolean) {
    const { localeData, calendarType } = setting;
    const order = orderOf(pattern);
    this.setting = setting;
    this.fields = order;
    this.hasTime = pattern.some((part) => "letter" in part && "HhKk".includes(part.letter));
    if (isGiven && !pattern.some(isMonthName)) this.ownOrder = order;
    this.dayPatterns = STYLES.map((style) => localeData.getDatePattern(style, calendarType));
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
      const time = /\d\d/.test(timeText) ? typedTime(timeText, this.setting) : undefined;
      const day = time && this.readDay(dayText);
      // "1 2 2026" is no time.
      const [hasYear, hasSign] = [day?.year !== undefined, /\d[:.h]\d/i.test(timeText)];
      const isSure = this.hasTime ? hasYear || hasSign : hasYear && hasSign;
      const date = isSure ? first([day && { ...day, ...time }], options) : null;
      if (date) return this.hasTime ? date : first([day], options);
    }
    return null;
  }

  private readDay(text: string): DateValues | undefined {
    const options = { ...this.setting, utc: true, strict: true };
    const isDay = (values?: DateValues) => values !== undefined && toDate(values, options) !== null;
    const { localeData, calendarType } = this.setting;
    const yearless = YEARLESS.map((skeleton) => localeData.getCustomDateTimePattern(skeleton, calendarType));
    const patterns = this.fields.length === 3 ? [...this.dayPatterns, ...yearless] : [];
    const styled = patterns.map((pattern) => readDate(text, splitPattern(pattern), this.setting)).find(isDay);
    const named = styled ? undefined : this.readNamed(text);
    if (isDay(named)) return named;
    const inDigits = this.readDigits(text).find(isDay);
    if (styled && !this.ownOrder) return styled;
    const possible = [styled, inDigits, this.readOtherwise(text)].filter(isDay) as DateValues[];
    // Where they tell different days, nobody but the user knows which is meant.
    return new Set(possible.map((values) => Number(toDate(values, options)))).size === 1 ? possible[0] : undefined;
  }

  /** What others would mean by the same digits, if that can be another day. */
  private readOtherwise(text: string): DateValues | undefined {
    const { ownOrder, fields, dayPatterns, setting } = this;
    const groups = digitGroups.split(text);
    if (!groups || fields.length !== 3) return undefined;
    const isYearFirst = ownOrder?.startsWith("y");
    const order = ownOrder && !isYearFirst ? ownOrder : orderOf(splitPattern(dayPatterns[0]));
    const read = (wanted: string) =>
      digitGroups.read(groups, groups.length === 2 ? only("Md", wanted) : wanted, setting);
    // With dots nearly everybody writes the day first, also where the month usually is.
    if (text.includes(".") && order.startsWith("Md")) return read(order.replace("Md", "dM"));
    // Without the year, few see that the field has the month first.
    return isYearFirst && groups.length === 2 ? read(order) : undefined;
  }

  private readNamed(text: string): DateValues | undefined {
    const hasYearFirst = orderOf(splitPattern(this.dayPatterns[0])).startsWith("y");
    return this.fields.length === 3 ? namedMonth.read(text, this.setting, hasYearFirst) : undefined;
  }

  /** What the digits can mean, the likeliest first. */
  private readDigits(text: string): (DateValues | undefined)[] {
    const groups = digitGroups.split(text);
    if (!groups) return [];
    const { fields, ownOrder, setting } = this;
    const ordersOfStyles = this.dayPatterns.map((pattern) => orderOf(splitPattern(pattern)));
    const orders = [ownOrder ?? [], ...ordersOfStyles].flat().map((order) => only(fields, order));
    // Two digits in front are the day wherever people also write it first.
    const hasYearLast = orders.some((order) => order.endsWith("y"));
    const read = (order: string, parted = groups) => digitGroups.read(parted, order, setting);

    if (groups.length === 1 && fields.length > 1) {
      const isUnclear = groups[0].length === 6 && ownOrder?.startsWith("y") && !ordersOfStyles[0].startsWith("y");
      const possible = groups[0].length === 8 ? [orders[0], "yMd"] : isUnclear ? [] : [orders[0]];
      return possible.map((order) => read(order, digitGroups.cut(groups[0], order)));
    }
    if (groups.length === 2 && fields.length === 3) {
      const dayAndMonth = setting.localeData.getCustomDateTimePattern("Md", setting.calendarType);
      return [read(only("Md", ownOrder ?? orderOf(splitPattern(dayAndMonth))))];
    }
    if (groups[0].length === 4) return [read(only(fields, "yMd"))];
    return orders.filter((order) => !hasYearLast || order.endsWith("y")).map((order) => read(order));
  }
}

const isMonthName = (part: PatternPart) => "letter" in part && "ML".includes(part.letter) && part.count > 2;

/** The letters of the day in a pattern, as they follow each other. */
function orderOf(pattern: PatternPart[]): string {
  const letters = pattern.map((part) => ("letter" in part ? part.letter.replace("L", "M") : ""));
  return [...new Set(letters.filter((letter) => /[yMd]/.test(letter)))].join("");
}

const only = (wanted: string, order: string) => [...order].filter((letter) => wanted.includes(letter)).join("");

function first(values: (DateValues | undefined)[], options: DateOptions): Date | null {
  for (const found of values) {
    const date = found && toDate(found, options);
    if (date) return date;
  }
  return null;
}
