/*
 * Sets a calendar's earliest and latest date and brings everything that depends on them into line.
 * Each setter stores its property, derives the inner limits with read, and moves the other limit
 * if the two have crossed. enforce then reads once more and pulls the focused date back inside.
 * The properties hold what the caller sees; the inner limits are what comparisons use.
 */
import UniversalDate from "vek/ui/core/date/UniversalDate";
import log from "vek.util.log";
import script from "vek.util.script";
import type CalendarBase from "./CalendarBase";
import CalendarUtils from "./CalendarUtils";
import units from "./units";

/** Keeps a calendar's two limits in order, and its focus between them. */
const dateLimits = {
  setMin(calendar: CalendarBase, value: unknown): void {
    // null and undefined count as the same, and an unchanged value ends here without touching the
    // focus.
    if (script.equal(value ?? null, calendar.getMinDate())) return;
    calendar.setProperty("minDate", CalendarUtils.checkOptionalDate(value, calendar));
    // Needed before the comparison, which would otherwise see the old limit.
    dateLimits.read(calendar);
    if (calendar._oMaxDate < calendar._oMinDate) {
      log.warning("minDate > maxDate -> maxDate set to end of the month", String(calendar));
      // One hour before the next month begins: a minimum of 10 May gives 31 May, 23:00, so a
      // calendar of hours keeps its whole last day.
      const lastHour = units.Hour.add(units.Month.next(calendar._oMinDate), -1);
      calendar.setProperty("maxDate", CalendarUtils._createLocalDate(lastHour, calendar._oUnit === units.Hour), true);
    }
    enforce(calendar);
  },

  setMax(calendar: CalendarBase, value: unknown): void {
    if (script.equal(value ?? null, calendar.getMaxDate())) return;
    calendar.setProperty("maxDate", CalendarUtils.checkOptionalDate(value, calendar));
    dateLimits.read(calendar);
    if (calendar._oMaxDate < calendar._oMinDate) {
      log.warning("maxDate < minDate -> minDate set to begin of the month", String(calendar));
      calendar.setProperty("minDate", CalendarUtils._createLocalDate(units.Month.floor(calendar._oMaxDate)), true);
    }
    enforce(calendar);
  },

  /** Derives the inner limits from the properties: whole units, in the primary calendar. */
  read(calendar: CalendarBase): void {
    const type = calendar.getPrimaryCalendarType();
    const [min, max] = [calendar.getMinDate(), calendar.getMaxDate()].map((date) => date && calendar._fromLocal(date));
    // A missing limit becomes the earliest or latest date that CalendarUtils knows, so the inner
    // limits are set in any case.
    calendar._oMinDate = min ?? CalendarUtils.earliest(type);
    calendar._oMaxDate = max ?? CalendarUtils.latest(type);
    // Where cells are months, a maximum within a month lets that whole month in.
    if (max && calendar._oUnit === units.Month) calendar._oMaxDate = units.Month.lastDay(max);

    const yearPicker = calendar._getYearPicker();
    if (!yearPicker) return;
    // Written straight into the picker's fields, in the calendar's type; its next cells and pages
    // are worked out from them.
    yearPicker._oMinDate = UniversalDate.getInstance(calendar._oMinDate, type);
    yearPicker._oMaxDate = UniversalDate.getInstance(calendar._oMaxDate, type);
  },
};

function enforce(calendar: CalendarBase): void {
  // The setters may have moved the other limit since their own read, so the inner limits are
  // derived again.
  dateLimits.read(calendar);
  const { _oFocusedDate: focused, _oMinDate: min, _oMaxDate: max } = calendar;
  // Dates equal to a limit are inside. Without a focused date there is nothing to move.
  if (focused && (focused < min || focused > max)) {
    const text =
      focused < min ? "focused date < minDate -> minDate focused" : "focused date > maxDate -> maxDate focused";
    log.warning(text, String(calendar));
    calendar._setFocusedDate(calendar._clamp(focused));
  }
  // Runs whether or not the focus has moved, as the limits themselves may have changed.
  calendar._setMinMaxDateExtend();
}

export default dateLimits;
