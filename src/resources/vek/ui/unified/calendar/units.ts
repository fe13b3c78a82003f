import type { CalendarName } from "vek/ui/core/date/calendars";
import UniversalDate from "vek/ui/core/date/UniversalDate";
import CalendarUtils from "./CalendarUtils";

interface Rules {
  /** Changes the date to the first moment of its unit. */
  truncate(date: UniversalDate): void;
  move(date: UniversalDate, count: number): void;
  /** Counts the units from some fixed point on. */
  numberOf(date: UniversalDate): number;
}

/** Reckons in hours, days, months or years, on the UTC fields of a date's own calendar. No argument is changed. */
class Unit {
  private readonly rules: Rules;

  constructor(rules: Rules) {
    this.rules = rules;
  }

  floor(date: UniversalDate): UniversalDate {
    const result = copy(date);
    this.rules.truncate(result);
    return result;
  }

  /** A day that the other month lacks becomes its last. */
  add(date: UniversalDate, count: number): UniversalDate {
    const result = copy(date);
    this.rules.move(result, count);
    return result;
  }

  /** The start of the next unit. */
  next(date: UniversalDate): UniversalDate {
    return this.add(this.floor(date), 1);
  }

  /** The last day of a month or year. */
  lastDay(date: UniversalDate): UniversalDate {
    return units.Day.add(this.next(date), -1);
  }

  /** How many borders of units lie between the dates; negative if the second is the earlier. */
  between(from: UniversalDate, to: UniversalDate): number {
    return this.rules.numberOf(to) - this.rules.numberOf(from);
  }

  /** Whether a part of the date's unit lies between the limits. */
  touches(date: UniversalDate, min: UniversalDate, max: UniversalDate): boolean {
    return this.between(min, date) >= 0 && this.between(date, max) >= 0;
  }

  series(first: UniversalDate, length: number): UniversalDate[] {
    return Array.from({ length }, (_, index) => this.add(first, index));
  }

  /** The start of the unit that holds a local date. */
  fromLocal(local: Date, calendarType?: CalendarName): UniversalDate {
    return this.floor(CalendarUtils._createUniversalUTCDate(local, calendarType, true));
  }
}

const copy = (date: UniversalDate) => UniversalDate.getInstance(date, date.getCalendarType());

const lasting = (milliseconds: number) =>
  new Unit({
    truncate: (date) => date.setTime(Math.floor(date.getTime() / milliseconds) * milliseconds),
    move: (date, count) => date.setTime(date.getTime() + count * milliseconds),
    numberOf: (date) => Math.floor(date.getTime() / milliseconds),
  });

const ofMonths = (months: number) =>
  new Unit({
    truncate(date) {
      date.setUTCMonth(date.getUTCMonth() - (date.getUTCMonth() % months), 1);
      date.setUTCHours(0, 0, 0, 0);
    },
    move(date, count) {
      const day = date.getUTCDate();
      date.setUTCMonth(date.getUTCMonth() + count * months + 1, 0);
      date.setUTCDate(Math.min(day, date.getUTCDate()));
    },
    numberOf(date) {
      // Japanese years start anew with each era.
      const year = (date.getCalendarType() === "Japanese" ? date.getJSDate() : date).getUTCFullYear();
      return Math.floor((year * 12 + date.getUTCMonth()) / months);
    },
  });

const [Hour, Day, Month, Year] = [lasting(3_600_000), lasting(86_400_000), ofMonths(1), ofMonths(12)];

const units = { Hour, Day, Month, Year, largerThan: { Hour: Day, Day: Month, Month: Year } };

export type { Unit };
export default units;
