import Configuration from "vek/ui/core/Configuration";
import type { CalendarName } from "vek/ui/core/date/calendars";
import UniversalDate from "vek/ui/core/date/UniversalDate";
import LocaleData from "vek/ui/core/LocaleData";
import d3Time from "vek/ui/thirdparty/d3-time";

const { timeMonth, timeYear } = d3Time;

/** By the day that they begin on. */
const WEEKS = [
  ...[d3Time.timeSunday, d3Time.timeMonday, d3Time.timeTuesday, d3Time.timeWednesday],
  ...[d3Time.timeThursday, d3Time.timeFriday, d3Time.timeSaturday],
];
/** The others only count the Gregorian years differently. */
const WITH_OWN_MONTHS: CalendarName[] = ["Islamic", "Persian"];

/** The unit as the user knows it: a week begins on the day of the region, and months are those that the labels name. */
export default function userCalendar(unit: typeof timeMonth, calendarType?: CalendarName | null): typeof timeMonth {
  const calendar = calendarType || Configuration.current.getCalendarType();
  if (WEEKS.includes(unit)) return WEEKS[LocaleData.getInstance().getFirstDayOfWeek()];
  if (!WITH_OWN_MONTHS.includes(calendar) || (unit !== timeMonth && unit !== timeYear)) return unit;

  const read = (date: Date) => UniversalDate.getInstance(date, calendar);
  const months = unit === timeYear ? 12 : 1;
  /** Counts months or years through. */
  const indexOf = (date: Date) => Math.floor((12 * read(date).getFullYear() + read(date).getMonth()) / months);
  const moveTo = (date: Date, month: number, day?: number) => {
    const moved = read(date);
    moved.setMonth(month, day);
    date.setTime(moved.getTime());
  };
  return d3Time.timeInterval(
    (date) => {
      moveTo(date, months === 1 ? read(date).getMonth() : 0, 1);
      date.setHours(0, 0, 0, 0);
    },
    (date, step) => moveTo(date, read(date).getMonth() + step * months),
    (start, end) => indexOf(end) - indexOf(start),
    indexOf,
  );
}
