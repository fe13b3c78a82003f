import type UniversalDate from "vek/ui/core/date/UniversalDate";
import CalendarDate from "../CalendarDate";

/** A day as apps may give it. */
export type Day = string | Date | UniversalDate;

const DAY_LENGTH = 86_400_000;

/** Reckons with whole days, whatever time of day a date has. */
const days = {
  /** A new date at noon; an invalid one for a text that cannot be read. */
  from(day: Day): UniversalDate {
    return new CalendarDate(typeof day === "string" ? CalendarDate.parseFromToDateString(day) : day).getDateObject();
  },

  isValid: (date: UniversalDate): boolean => !Number.isNaN(date.getTime()),

  toText: (day: Day): string => days.from(day).getJSDate().toDateString(),

  add: (date: UniversalDate, count: number): UniversalDate => new CalendarDate(date)._addDays(count),

  between: (first: UniversalDate, second: UniversalDate): number =>
    Math.round((days.from(second).getTime() - days.from(first).getTime()) / DAY_LENGTH),

  series: (first: UniversalDate, length: number): UniversalDate[] =>
    Array.from({ length }, (_, index) => days.add(first, index)),

  startOfWeek: (date: UniversalDate, firstWeekDay: number): UniversalDate =>
    days.add(date, -((date.getDay() - firstWeekDay + 7) % 7)),

  /** The date string of a drawn day. */
  ofCell: (cell: Element): string => cell.querySelector("input")?.value ?? "",
};

export default days;
