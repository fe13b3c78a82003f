import type { CalendarName } from "vek/ui/core/date/calendars";
import UniversalDate from "vek/ui/core/date/UniversalDate";
import wallClock from "vek/ui/core/date/wallClock";
import weekOfYear from "vek/ui/core/date/weekOfYear";
import type LocaleData from "vek/ui/core/LocaleData";

/** Inside the calendars a date's UTC fields hold what the user's clock shows, so that no day is shorter than another. */
const CalendarUtils = {
  _createUniversalUTCDate(local: Date, calendarType?: CalendarName | null, keepTime?: boolean): UniversalDate {
    const date = wallClock.toUTC(local);
    if (!keepTime) date.setUTCHours(0, 0, 0, 0);
    return UniversalDate.getInstance(date, calendarType);
  },

  _createLocalDate(utc: UniversalDate | Date, keepTime?: boolean): Date {
    const date = new Date(utc.getTime());
    if (!keepTime) date.setUTCHours(0, 0, 0, 0);
    return wallClock.toLocal(date);
  },

  calculateWeekNumber(day: UniversalDate | Date, _year: number, _locale: unknown, localeData: LocaleData): number {
    return weekOfYear(new Date(day.getTime()), localeData).week;
  },

  /** The first and the last day that calendars know. */
  earliest: (type?: CalendarName): UniversalDate => UniversalDate.getInstance(new Date("0001-01-01T00:00Z"), type),
  latest: (type?: CalendarName): UniversalDate => UniversalDate.getInstance(new Date("9999-12-31T00:00Z"), type),

  clamp(date: UniversalDate, min: UniversalDate, max: UniversalDate): UniversalDate {
    return date < min ? min : date > max ? max : date;
  },

  /** The weekdays of the locale's weekend; 0 is Sunday. */
  getWeekendDays(localeData: LocaleData): number[] {
    const start = localeData.getWeekendStart();
    const length = ((localeData.getWeekendEnd() - start + 7) % 7) + 1;
    return Array.from({ length }, (_, index) => (start + index) % 7);
  },

  /** Two texts as a span in the locale's way, or one if they are the same. */
  joinSpan(first: string, last: string, localeData: LocaleData): string {
    return first === last ? first : localeData.getIntervalPattern().replace("{0}", first).replace("{1}", last);
  },

  /** @param owner Named in the error. */
  checkDate(value: unknown, owner: unknown): Date {
    const date = value as Date;
    if (Object.prototype.toString.call(date) !== "[object Date]" || Number.isNaN(date.getTime())) {
      throw new Error(`Date must be a JavaScript date object; ${owner}`);
    }
    if (date.getFullYear() < 1 || date.getFullYear() > 9999) {
      throw new Error(`Date must be in valid range (between 0001-01-01 and 9999-12-31); ${owner}`);
    }
    return date;
  },

  checkOptionalDate(value: unknown, owner: unknown): Date | null {
    return value === null || value === undefined ? null : CalendarUtils.checkDate(value, owner);
  },
};

export default CalendarUtils;
