import type LocaleData from "../LocaleData";

const DAY = 86_400_000;

/**
 * The calendar week of a date's UTC day under a locale's rules. `week` counts from 1; around New Year `year`, the
 * Gregorian year to which the week belongs, can be a neighbour of the day's own.
 */
export default function weekOfYear(date: Date, localeData: LocaleData): { year: number; week: number } {
  const daysIntoWeek = (date.getUTCDay() - localeData.getFirstDayOfWeek() + 7) % 7;
  // A week belongs to the year that holds this one of its days.
  const decidingDay = new Date(date.getTime() + (7 - localeData.getMinimalDaysInFirstWeek() - daysIntoWeek) * DAY);
  const year = decidingDay.getUTCFullYear();
  const newYear = new Date(0).setUTCFullYear(year, 0, 1);
  return { year, week: Math.floor((decidingDay.getTime() - newYear) / DAY / 7) + 1 };
}
