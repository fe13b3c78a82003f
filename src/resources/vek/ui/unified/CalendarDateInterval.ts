/*
 * Turns the month calendar into a single row of days that begins at a start date. Where the row
 * starts is left to an IntervalRow in _oInterval; the setters here check or store a value and then
 * pass it on to that object, the row and the pickers. The count of days, as limited by _getDays,
 * also decides how many months the header names and whether a line of months stands above the
 * days. The inherited settings for several months and for the first weekday take only their
 * defaults.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import showing from "vek/ui/base/showing";
import type UniversalDate from "vek/ui/core/date/UniversalDate";
import Device from "vek/ui/Device";
import log from "vek.util.log";
import script from "vek.util.script";
import Calendar from "./Calendar";
import CalendarUtils from "./calendar/CalendarUtils";
import DatesRow from "./calendar/DatesRow";
import IntervalRow, { type LimitRules } from "./calendar/IntervalRow";
import intervalForwards from "./calendar/intervalForwards";
import units from "./calendar/units";

interface CalendarDateInterval extends Declared<typeof CalendarDateInterval> {
  _oInterval: IntervalRow;
}

const MOST_DAYS_ON_PHONES = 8;
const LIMIT_RULES: LimitRules = {
  earlyWarning: "start date < minDate -> minDate will be start date",
  lateWarning: "end date > maxDate -> start date will be changed",
  staysWithoutRoom: false,
};

/** A calendar that shows some days in a row instead of a month. */
const CalendarDateInterval = defineClass("vek.ui.unified.CalendarDateInterval").extends(
  Calendar,
  {
    library: "vek.ui.unified",
    properties: {
      /** Without one the row starts at the focused date. */
      startDate: { type: "object" as Holding<Date | null>, group: "Data", defaultValue: null },
      days: { type: "int", group: "Appearance", defaultValue: 7 },
      showDayNamesLine: { type: "boolean", group: "Appearance", defaultValue: true },
      pickerPopup: { type: "boolean", group: "Appearance", defaultValue: false },
    },
  },
  {
    ...intervalForwards,
    /** With more days than these the header names all their months, and then a line above the days does. */
    _iDaysLarge: 10,
    _iDaysMonthHead: 35,

    init() {
      // Made first, so that it is there for whatever the base class calls on this object during
      // its own init.
      this._oInterval = new IntervalRow(this, LIMIT_RULES);
      Calendar.prototype.init.call(this);
      // Three is also what setDays works out for the default of 7 days: 7 / 3, rounded up.
      this._getMonthPicker().setColumns(0).setMonths(3);
      this._getYearPicker()?.setColumns(0).setYears(3);
    },

    // Called by the inherited _provideGrids, which so makes a row of days in place of a month.
    _createMonth(id: string): DatesRow {
      return new DatesRow(id);
    },

    _getRow(): DatesRow {
      // The cast holds because _createMonth makes the grids, and setMonths keeps their number at
      // one.
      return this._getGrids()[0] as DatesRow;
    },

    setStartDate<This>(this: This, date?: Date | null): This {
      const calendar = this as CalendarDateInterval;
      let start = CalendarUtils.checkDate(date, calendar);
      // An equal date ends here, before the focused date is dropped.
      if (script.equal(start, calendar.getStartDate())) return this;
      // A bound start may come before its limits.
      if (!calendar._checkDateInLimits(start) && !showing.covers(calendar)) {
        throw new Error(`Date must be in valid range (minDate and maxDate); ${calendar}`);
      }
      const [min, max] = [calendar.getMinDate(), calendar.getMaxDate()];
      if (min && start < min) {
        log.warning("startDate < minDate -> minDate as startDate set", String(calendar));
        // A new Date, so that the start date and the limit do not share one object.
        start = new Date(min);
      } else if (max && start > max) {
        log.warning("startDate > maxDate -> maxDate as startDate set", String(calendar));
        start = new Date(max);
      }
      // Dropped before the row moves, since the former focused date may lie outside the new days.
      calendar._oFocusedDate = undefined;
      calendar._oInterval.setStart(start);
      return this;
    },

    setDays<This>(this: This, count?: number | null): This {
      const calendar = (this as CalendarDateInterval).setProperty("days", count, true);
      // From here on the limited count is used: 20 days on a phone are 8 for the row and the
      // pickers.
      const days = calendar._getDays();
      calendar._getRow().setDays(days);
      // In a popup the pickers keep the sizes that setPickerPopup gave them.
      if (!calendar.getPickerPopup()) {
        // One month for every three days begun, up to a year: 10 days give 4, and 40 days give 14,
        // cut to 12.
        calendar._getMonthPicker().setMonths(Math.min(Math.ceil(days / 3), 12));
        calendar._getYearPicker()?.setYears(calendar._oInterval.yearsInPlace);
      }
      calendar._oInterval.onCountChange();
      // The renderer sets the same class; this brings a row that is already drawn in line with the
      // new count.
      calendar.getDomRef()?.classList.toggle("vekUiCalIntLarge", calendar._isLarge());
      return this;
    },

    // At least 1, even if the property is 0 or less. The property itself keeps what was set.
    _getDays(): number {
      return Math.max(1, Device.system.phone ? Math.min(this.getDays(), MOST_DAYS_ON_PHONES) : this.getDays());
    },

    _isLarge(): boolean {
      return this._getDays() > this._iDaysLarge;
    },

    _getShowMonthHeader(): boolean {
      // Strictly more: 35 days still do without the line, 36 have it.
      return this._getDays() > this._iDaysMonthHead;
    },

    setShowDayNamesLine<This>(this: This, show?: boolean | null): This {
      (this as CalendarDateInterval).setProperty("showDayNamesLine", show, true)._getRow().setShowDayNamesLine(show);
      return this;
    },

    setPickerPopup<This>(this: This, inPopup?: boolean | null): This {
      const calendar = (this as CalendarDateInterval).setProperty("pickerPopup", inPopup, true);
      calendar._getMonthPicker().applySettings(inPopup ? { columns: 3, months: 12 } : { columns: 0, months: 6 });
      calendar._getYearPicker()?.applySettings(inPopup ? { columns: 4, years: 20 } : { columns: 0, years: 6 });
      return this;
    },

    setMonths<This>(this: This, count?: number | null): This {
      // Null is refused as well; _getRow counts on a single grid.
      if (count !== 1) throw new Error(`Property months not supported ${this}`);
      (this as Calendar).setProperty("months", count);
      return this;
    },

    setFirstDayOfWeek<This>(this: This, day?: number | null): This {
      if (day !== -1) throw new Error(`Property firstDayOfWeek not supported ${this}`);
      (this as Calendar).setProperty("firstDayOfWeek", day);
      return this;
    },

    focusDate<This>(this: This, date?: Date | null): This {
      Calendar.prototype.focusDate.call(this, CalendarUtils.checkDate(date, this));
      return this;
    },

    /** The row follows the start date, not the focused one. */
    _arrangeGrids(): void {},

    _getDisplayedMonths(date: UniversalDate): number[] {
      // The first day counts, hence the 1 taken off. From 25 January, 20 days end on 13 February,
      // one month further, and give 0 and 1; 7 days give just 0.
      const further = this._isLarge() ? units.Month.between(date, units.Day.add(date, this._getDays() - 1)) : 0;
      return units.Month.series(date, further + 1).map((month) => month.getUTCMonth());
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.CalendarDateInterval": CalendarDateInterval;
  }
}

export default CalendarDateInterval;
