import type { CalendarName } from "vek/ui/core/date/calendars";
import UniversalDate from "vek/ui/core/date/UniversalDate";
import log from "vek.util.log";

export type StepUnit = "day" | "month" | "year";

/** What all pickers do with date objects. */
const dates = {
  /** Null for an empty value. @param owner Named in the error. */
  check(value: unknown, owner: unknown): Date | null {
    if (!value) return null;
    if (Object.prototype.toString.call(value) !== "[object Date]" || Number.isNaN(Number(value))) {
      throw new Error(`Date must be a JavaScript date object; ${owner}`);
    }
    return value as Date;
  },

  copy: (date?: Date | null): Date | null => (date ? new Date(date) : null),

  same: (first?: Date | null, second?: Date | null): boolean => first?.getTime() === second?.getTime(),

  /** A day that the other month lacks becomes its last. */
  step(date: Date, count: number, unit: StepUnit, calendarType?: CalendarName): Date {
    const moved = UniversalDate.getInstance(new Date(date), calendarType);
    const day = moved.getDate();
    if (unit === "day") moved.setDate(day + count);
    else {
      moved.setMonth(moved.getMonth() + count * (unit === "year" ? 12 : 1) + 1, 0);
      moved.setDate(Math.min(day, moved.getDate()));
    }
    return new Date(moved.getTime());
  },

  warnOfValue(owner: unknown): void {
    log.warning("Value can not be converted to a valid date", String(owner));
  },
};

export default dates;
