/*
 * Sets the start date and the limits of a planning calendar and carries them to its interval
 * calendars and rows. Each change ends in `store`, which fits the start into the limits, passes it
 * on and renews the timer for the now markers. `setStart` stops early if nothing would change,
 * while `follow` goes through in any case.
 */
import CalendarRow from "vek/ui/unified/CalendarRow";
import CalendarUtils from "vek/ui/unified/calendar/CalendarUtils";
import units from "vek/ui/unified/calendar/units";
import log from "vek.util.log";
import type PlanningCalendar from "../PlanningCalendar";
import type { IntervalCalendar } from "./PlanningViews";

/**
 * Each receiver gets a `Date` of its own, as a shared one could be changed in place for all; null
 * stays null.
 */
const copy = (date: Date | null) => date && new Date(date);

/** Keeps the start date within the limits, and the same in the header and in all rows. */
const planningDates = {
  // No value means now. The times are compared, since two `Date` objects for the same moment are
  // never identical.
  setStart(planning: PlanningCalendar, value?: Date | null): void {
    const date = CalendarUtils.checkDate(value ?? new Date(), planning);
    if (date.getTime() !== planning.getStartDate()?.getTime()) store(planning, date);
  },

  /** Brings the one that has moved back in line even if the limits leave the start where it was. */
  follow: store,

  setMin(planning: PlanningCalendar, value?: Date | null): void {
    const min = CalendarUtils.checkOptionalDate(value, planning);
    const max = planning.getMaxDate();
    planning.setProperty("minDate", min, true);
    // Crossed limits are not refused; the other one gives way. With a maximum of 1 May, a new
    // minimum of 10 May moves the maximum to 31 May 23:59:59.
    if (min && max && max < min) {
      log.warning("minDate > maxDate -> maxDate set to end of the month", String(planning));
      const monthEnd = new Date(min);
      // Day 0 of the next month is the last day of this one. Month and day are set in one call, as
      // 31 January would otherwise run over into March.
      monthEnd.setMonth(min.getMonth() + 1, 0);
      monthEnd.setHours(23, 59, 59, 0);
      planning.setProperty("maxDate", monthEnd, true);
    }
    store(planning, planning.getStartDate());
  },

  setMax(planning: PlanningCalendar, value?: Date | null): void {
    const max = CalendarUtils.checkOptionalDate(value, planning);
    const min = planning.getMinDate();
    planning.setProperty("maxDate", max, true);
    if (min && max && min > max) {
      log.warning("maxDate < minDate -> minDate set to begin of the month", String(planning));
      // The mirror case: with a minimum of 20 May, a new maximum of 10 May moves the minimum to 1
      // May.
      planning.setProperty("minDate", CalendarUtils._createLocalDate(units.Month.fromLocal(max, "Gregorian")), true);
    }
    store(planning, planning.getStartDate());
  },

  /** The start comes last: new limits may move a calendar's own, and the rows would not follow. */
  passOn(planning: PlanningCalendar, calendar: IntervalCalendar): void {
    const [minDate, maxDate, startDate] = [planning.getMinDate(), planning.getMaxDate(), planning.getStartDate()].map(
      copy,
    );
    // Marks the changes below as the planning calendar's own. It is lowered in `finally`, so that
    // an error in a setter cannot leave it raised.
    planning._bNoStartDateChange = true;
    try {
      calendar.setMinDate(minDate);
      calendar.setMaxDate(maxDate);
      calendar.setStartDate(startDate);
    } finally {
      planning._bNoStartDateChange = false;
    }
  },

  /** One timer moves the now markers of all rows, while the present is in sight or about to be. */
  watchNow(planning: PlanningCalendar): void {
    planning.lifetime.cancel("now");
    const strips = () => planning.getRows().map((row) => row.getCalendarRow());
    // The first row stands for all, as they share start date and scale.
    const [first] = strips();
    const period = first && CalendarRow.NOW_PERIODS[first.getIntervalType()];
    if (!period || !planning.getDomRef()) return;
    const now = CalendarUtils._createUniversalUTCDate(new Date(), null, true);
    // The watch begins an hour early: with 08:00 to 20:00 in sight, it runs from 07:00 to 20:00.
    if (now < units.Hour.add(first._oUTCStartDate, -1) || now > first._oUTCEndDate) return;
    // Each run calls `watchNow` again, which starts the next wait or lets the watch end once the
    // present is out of sight.
    planning.lifetime.start("now", period, () => {
      for (const strip of strips()) strip.updateCurrentTimeVisualization();
      planningDates.watchNow(planning);
    });
  },
};

function store(planning: PlanningCalendar, wanted: Date): void {
  const start = withinLimits(planning, wanted);
  const now = new Date();
  planning.setProperty("startDate", start, true);
  // A missing limit is replaced by `now` itself, so that its comparison holds.
  planning._oTodayButton.setVisible(now >= (planning.getMinDate() ?? now) && now <= (planning.getMaxDate() ?? now));
  for (const calendar of planning._oViews.getCalendars()) planningDates.passOn(planning, calendar);
  for (const row of planning.getRows()) row.getCalendarRow().setStartDate(copy(start));
  planningDates.watchNow(planning);
}

function withinLimits(planning: PlanningCalendar, date: Date): Date {
  const [min, max] = [planning.getMinDate(), planning.getMaxDate()];
  if (min && date < min) {
    log.warning("StartDate < minDate -> StartDate set to minDate", String(planning));
    return new Date(min);
  }
  if (max && date > max) {
    log.warning(`StartDate > maxDate -> StartDate set to ${min ? "minDate" : "maxDate"}`, String(planning));
    // Beyond the maximum, the start goes back to the minimum if there is one: with limits of 1 and
    // 31 May, 5 June becomes 1 May. Without a minimum it becomes the maximum.
    return new Date(min ?? max);
  }
  return date;
}

export default planningDates;
