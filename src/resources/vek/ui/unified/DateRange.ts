/*
 * Holds a start and an end date, either of which may be null. Both setters send the date through
 * CalendarUtils.checkOptionalDate and store what it returns.
 */
import "./library";
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import CalendarUtils from "./calendar/CalendarUtils";

interface DateRange extends Declared<typeof DateRange> {}

/** A span of time, or with a start alone a single date. */
const DateRange = defineClass("vek.ui.unified.DateRange").extends(
  Element,
  {
    library: "vek.ui.unified",
    properties: {
      startDate: { type: "object" as Holding<Date | null>, group: "Misc", defaultValue: null },
      endDate: { type: "object" as Holding<Date | null>, group: "Misc", defaultValue: null },
    },
  },
  {
    // The type parameter returns the caller's own type, so chained calls on a derived class keep
    // its methods. The check runs before the property is set.
    setStartDate<This>(this: This, date?: Date | null): This {
      (this as DateRange).setProperty("startDate", CalendarUtils.checkOptionalDate(date, this));
      return this;
    },

    setEndDate<This>(this: This, date?: Date | null): This {
      (this as DateRange).setProperty("endDate", CalendarUtils.checkOptionalDate(date, this));
      return this;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.DateRange": DateRange;
  }
}

export default DateRange;
