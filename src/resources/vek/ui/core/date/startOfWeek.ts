import type LocaleData from "../LocaleData";
import calendars, { type DayFields } from "./calendars";
import weekOfYear from "./weekOfYear";

const DAY = 86_400_000;

/** The first day of a calendar week. Nothing if the year has no such week. */
export default function startOfWeek(year: number, week: number, localeData: LocaleData): DayFields | undefined {
  const newYear = new Date(0).setUTCFullYear(year, 0, 1);
  const isInFirstWeek = weekOfYear(new Date(newYear), localeData).year === year;
  const inWeek = new Date(newYear + (week - (isInFirstWeek ? 1 : 0)) * 7 * DAY);
  const daysIntoWeek = (inWeek.getUTCDay() - localeData.getFirstDayOfWeek() + 7) % 7;
  const start = inWeek.getTime() - daysIntoWeek * DAY;
  const actual = weekOfYear(new Date(start), localeData);
  return actual.year === year && actual.week === week ? calendars.Gregorian.toFields(start / DAY) : undefined;
}
