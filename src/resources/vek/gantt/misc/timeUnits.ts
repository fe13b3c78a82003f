import type { CalendarName } from "vek/ui/core/date/calendars";
import d3Time from "vek/ui/thirdparty/d3-time";
import objects from "vek.util.objects";
import userCalendar from "./userCalendar";

export interface Interval {
  /** The dotted name of a unit, such as "vek.gantt.misc.timeUnits.day". */
  unit: string;
  span: number;
  /** By default the configured one. */
  calendarType?: CalendarName | null;
}

const units = {
  second: d3Time.utcSecond,
  minute: d3Time.utcMinute,
  hour: d3Time.utcHour,
  day: d3Time.utcDay,
  week: d3Time.utcMonday,
  month: d3Time.utcMonth,
  year: d3Time.utcYear,
};

export type TimeUnit = keyof typeof units;

function resolve(name: string): typeof units.day {
  const unit = objects.getObject<typeof units.day>(name);
  if (!unit) throw new Error(`There is no time unit "${name}"`);
  return unit;
}

/** The units of the calendar, which zoom strategies name. They count in UTC fields, as all dates of a chart do. */
const timeUnits = {
  ...units,

  /** The date one interval later. */
  offset: ({ unit, span }: Interval, date: Date): Date => resolve(unit).offset(date, span),

  /** Where the intervals begin from start to end, both included; they are counted from the start of the larger unit. */
  ticks: ({ unit, span, calendarType }: Interval, [start, end]: Date[]): Date[] =>
    userCalendar(resolve(unit), calendarType)
      .every(span)
      ?.range(start, new Date(end.getTime() + 1)) ?? [],
};

objects.setObject("vek.gantt.misc.timeUnits", timeUnits);

export default timeUnits;
