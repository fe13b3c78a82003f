import calendars, { type CalendarName } from "../date/calendars";
import startOfWeek from "../date/startOfWeek";
import UniversalDate from "../date/UniversalDate";
import wallClock from "../date/wallClock";
import type { Setting, Slot } from "./dateFields";

/** What a text tells about a date. */
export type DateValues = Partial<Record<Slot, number>>;

export interface DateOptions extends Setting {
  utc: boolean;
}

const DAY = 86_400_000;
/** Beyond so many days another year's day of the same name is the near one. */
const FAR = 273;
const LIFETIME = 100;
const OWN_CALENDARS: Partial<Record<string, CalendarName>> = { ar: "Islamic", fa: "Persian", th: "Buddhist" };
const LIMITS: DateValues = { quarter: 3, hours: 23, halfDayHours: 11, minutes: 59, seconds: 59 };

/** The date that the values stand for, or null. */
export default function toDate(values: DateValues, options: DateOptions): Date | null {
  const { calendarType: wanted, localeData, utc, strict } = options;
  if (values.week !== undefined && values.month === undefined) {
    const { week, year = new Date().getFullYear() } = values;
    const first = wanted === "Gregorian" ? startOfWeek(year, week, localeData) : undefined;
    return first ? toDate({ ...values, ...first, week: undefined }, options) : null;
  }
  const calendarType = calendarOf(values, wanted);
  const calendar = calendars[calendarType];
  // A time alone lies in 1970, a day without a year in this one or near the turn of it.
  const start = calendar.toFields(0);
  const now = UniversalDate.getInstance(new Date(), calendarType);
  const hasDay = values.year !== undefined || values.month !== undefined;
  const {
    era = hasDay ? now.getEra() : start.era,
    month = hasDay ? 3 * (values.quarter ?? 0) : start.month,
    day = hasDay ? 1 : start.day,
  } = values;
  let { year = hasDay ? now.getFullYear() : start.year } = values;
  if (calendarType === "Gregorian" && era === 0) year = 1 - year;

  const { halfDayHours = 0, period = 0, minutes = 0, seconds = 0, fraction = 0 } = values;
  // For a time of day, summer time is no other zone.
  const offset = hasDay || !isOwnOffset(values.offset) ? values.offset : undefined;
  let { hours = halfDayHours + 12 * period } = values;
  // The end of a day is the start of the next one; without a day it is midnight.
  const isEndOfDay = hours === 24 && !(minutes || seconds || fraction);
  if (isEndOfDay && !hasDay) hours = 0;

  if (hasDay && values.year === undefined) {
    const today = Number(wallClock.toUTC(new Date())) / DAY;
    const dayIn = (one: number) => calendar.toDayNumber({ era, year: one, month, day });
    const near = [year, year - 1, year + 1].filter((one) => Math.abs(dayIn(one) - today) <= FAR);
    year = near.find((one) => isWeekday(dayIn(one), values)) ?? near[0] ?? year;
  }
  const dayNumber = calendar.toDayNumber({ era, year, month, day });
  if (strict) {
    const actual = calendar.toFields(dayNumber);
    const isOverLimit = Object.entries(LIMITS).some(([slot, limit]) => (values[slot as Slot] ?? 0) > limit);
    if (isOfOwnCalendar(values, options) || !isWeekday(dayNumber, values)) return null;
    if ((isOverLimit && !isEndOfDay) || actual.month !== month || actual.day !== day || values.year === 0) return null;
  }

  const clock = new Date(dayNumber * DAY);
  clock.setUTCHours(hours, minutes - (offset ?? 0), seconds, fraction);
  if (utc || offset !== undefined) return clock;
  const date = wallClock.toLocal(clock);
  // Where the clocks are put forward, an hour of the day does not exist, and in Samoa once a whole day.
  const hasTime = values.hours !== undefined || values.halfDayHours !== undefined;
  const isMoved = Math.abs(Number(wallClock.toUTC(date)) - Number(clock)) >= (hasTime && !isEndOfDay ? 1 : DAY);
  return strict && hasDay && isMoved ? null : date;
}

/** Also right where no weekday is given. */
const isWeekday = (dayNumber: number, { weekday }: DateValues) =>
  weekday === undefined || new Date(dayNumber * DAY).getUTCDay() === weekday;

function isOwnOffset(offset?: number): boolean {
  const year = new Date().getFullYear();
  return [0, 6].some((month) => -new Date(year, month, 1).getTimezoneOffset() === offset);
}

/** Also where the Gregorian calendar is set, people type the years of their own: today, 1405 is no medieval one in Tehran. */
function isOfOwnCalendar({ year = 0 }: DateValues, { calendarType, localeData }: DateOptions): boolean {
  const own = OWN_CALENDARS[localeData.sLanguageTag.split("-")[0]];
  if (!own || calendarType !== "Gregorian") return false;
  return Math.abs(year - UniversalDate.getInstance(new Date(), own).getFullYear()) < LIFETIME;
}

/** Where another calendar is in use, people know the Gregorian one too, and nobody means the Hijri year 2026. */
function calendarOf({ era, year = 0 }: DateValues, wanted: CalendarName): CalendarName {
  if (wanted === "Gregorian" || era !== undefined || year < 1000) return wanted;
  // What has no end lasts until 9999.
  if (year % 1000 === 999) return "Gregorian";
  const now = new Date();
  const isNearer =
    Math.abs(year - now.getFullYear()) < Math.abs(year - UniversalDate.getInstance(now, wanted).getFullYear());
  return isNearer && year < now.getFullYear() + LIFETIME ? "Gregorian" : wanted;
}
