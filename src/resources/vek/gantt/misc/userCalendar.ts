import Configuration from "vek/ui/core/Configuration";
import type { CalendarName } from "vek/ui/core/date/calendars";
import UniversalDate from "vek/ui/core/date/UniversalDate";
import LocaleData from "vek/ui/core/LocaleData";
import d3Time from "vek/ui/thirdparty/d3-time";

const { utcDay, utcMonth, utcYear } = d3Time;

/** By the day that they begin on. */
const WEEKS = [
  ...[d3Time.utcSunday, d3Time.utcMonday, d3Time.utcTuesday, d3Time.utcWednesday],
  ...[d3Time.utcThursday, d3Time.utcFriday, d3Time.utcSaturday],
];
/** The others only count the Gregorian years differently. */
const WITH_OWN_MONTHS: CalendarName[] = ["Islamic", "Persian"];

/** The unit as the user knows it: a week begins on the day of the region, and months are those that the labels name. */
export default function userCalendar(unit: typeof utcMonth, calendarType?: CalendarName | null): typeof utcMonth {
  const calendar = calendarType || Configuration.current.getCalendarType();
  if (WEEKS.includes(unit)) return WEEKS[LocaleData.getInstance().getFirstDayOfWeek()];
  if (!WITH_OWN_MONTHS.includes(calendar) || ![utcDay, utcMonth, utcYear].includes(unit)) return unit;

  const read = (date: Date) => UniversalDate.getInstance(date, calendar);
  if (unit === utcDay) {
    // Every second day is counted from the first of the month.
    const offset = (date: Date, step: number) => void date.setUTCDate(date.getUTCDate() + step);
    const floor = (date: Date) => void date.setUTCHours(0, 0, 0, 0);
    return d3Time.timeInterval(floor, offset, utcDay.count, (date) => read(date).getUTCDate() - 1);
  }
  const months = unit === utcYear ? 12 : 1;
  /** Counts months or years through. */
  const indexOf = (date: Date) => Math.floor((12 * read(date).getUTCFullYear() + read(date).getUTCMonth()) / months);
  const moveTo = (date: Date, month: number, day?: number) => {
    const moved = read(date);
    moved.setUTCMonth(month, day);
    date.setTime(moved.getTime());
  };
  return d3Time.timeInterval(
    (date) => {
      moveTo(date, months === 1 ? read(date).getUTCMonth() : 0, 1);
      date.setUTCHours(0, 0, 0, 0);
    },
    (date, step) => moveTo(date, read(date).getUTCMonth() + step * months),
    (start, end) => indexOf(end) - indexOf(start),
    indexOf,
  );
}
