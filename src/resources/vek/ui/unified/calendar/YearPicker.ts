/*
 * Offers a page of years around the current one and stores the chosen year as both a date and a
 * number. The first year of the page is derived from the current year unless paging has set it,
 * and setDate, a new calendar type and each rendering drop that setting again. Pages are shifted
 * to respect the two limits, and years outside them appear as disabled cells. Dates are kept in
 * the primary calendar, so changing its type converts the current year and the limits together.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { CalendarName } from "vek/ui/core/date/calendars";
import UniversalDate from "vek/ui/core/date/UniversalDate";
import DateFormat from "vek/ui/core/format/DateFormat";
import CalendarUtils from "./CalendarUtils";
import Picker, { type PickerCell } from "./Picker";
import units from "./units";

const { Year } = units;

interface YearPicker extends Declared<typeof YearPicker> {
  /** The first day of the current year. Paging and choosing leave it as it is. */
  _oUTCDate?: UniversalDate;
  /**
   * Set while the user pages; undefined means that the page follows from the current year.
   */
  _oPageStart?: UniversalDate;
  /**
   * Both limits are also written from outside: dateLimits.read puts a calendar's own limits here.
   */
  _oMinDate: UniversalDate;
  _oMaxDate: UniversalDate;
  _oYearFormat: DateFormat;
  _oFormatYyyymmdd: DateFormat;
}

/** Years to choose from, page by page. */
const YearPicker = defineClass("vek.ui.unified.calendar.YearPicker").extends(
  Picker,
  {
    library: "vek.ui.unified",
    properties: {
      year: { type: "int", group: "Data", defaultValue: 2000 },
      years: { type: "int", group: "Appearance", defaultValue: 20 },
      /** 0 puts all in one row. */
      columns: { type: "int", group: "Appearance", defaultValue: 4 },
      date: { type: "object" as Holding<Date | null>, group: "Data", defaultValue: null },
    },
  },
  {
    init() {
      Picker.prototype.init.call(this);
      // Gregorian whatever the primary calendar is, so the keys in ids and attributes keep one
      // form.
      this._oFormatYyyymmdd = DateFormat.getInstance({ pattern: "yyyyMMdd", calendarType: "Gregorian" });
      this._oMinDate = CalendarUtils.earliest();
      this._oMaxDate = CalendarUtils.latest();
      // Comes last because the setter converts the limits created above, and also creates the year
      // format.
      this.setPrimaryCalendarType(this.getPrimaryCalendarType());
    },

    setPrimaryCalendarType<This>(this: This, type?: CalendarName | null): This {
      const picker = (this as YearPicker).setProperty("primaryCalendarType", type);
      picker.onLocalizationChanged();
      // Years begin on different days in different calendars, so the converted date is cut to the
      // start of its new year. Without a current year nothing is set, and _getDate derives it
      // later.
      picker._oUTCDate &&= Year.floor(picker._newUniversalDate(picker._oUTCDate));
      picker._oPageStart = undefined;
      picker._oMinDate = picker._newUniversalDate(picker._oMinDate);
      picker._oMaxDate = picker._newUniversalDate(picker._oMaxDate);
      return this;
    },

    onLocalizationChanged(): void {
      this._oYearFormat = DateFormat.getInstance({ format: "y", calendarType: this.getPrimaryCalendarType() });
    },

    setYear<This>(this: This, year?: number | null): This {
      const picker = this as YearPicker;
      const date = picker._newUniversalDate(new Date());
      // Sets the year on a date of the primary calendar, so the number counts in that calendar.
      // Today's date merely provides the object; month and day become the first of the year.
      date.setFullYear(picker.validateProperty("year", year), 0, 1);
      picker.setDate(date.getJSDate());
      return this;
    },

    setDate<This>(this: This, date?: Date | null): This {
      const picker = this as YearPicker;
      const start = Year.fromLocal(CalendarUtils.checkDate(date, picker), picker.getPrimaryCalendarType());
      picker.setProperty("date", date, true).setProperty("year", start.getUTCFullYear(), true);
      // Must precede the refresh, because the page start is derived from this date. For 2020 and
      // 20 years the page starts in 2010, and the focus goes to index 10.
      picker._oUTCDate = start;
      picker._oPageStart = undefined;
      picker._refreshPage(Year.between(picker._getPageStart(), start));
      return this;
    },

    getFirstRenderedDate(): Date | undefined {
      // Hands out a new Date, so the caller cannot change the page through it.
      return this.getDomRef() ? new Date(this._getPageStart().getTime()) : undefined;
    },

    _getDate(): UniversalDate {
      // setUTCFullYear takes years below 100 literally, where Date.UTC would move them to the
      // 1900s.
      this._oUTCDate ??= Year.floor(this._newUniversalDate(new Date(new Date(0).setUTCFullYear(this.getYear()))));
      return this._oUTCDate;
    },

    _newUniversalDate(date: Date | UniversalDate): UniversalDate {
      return UniversalDate.getInstance(date, this.getPrimaryCalendarType());
    },

    _getCount(): number {
      return Math.max(this.getYears(), 1);
    },

    _getPageStart(): UniversalDate {
      // Puts the current year just past the middle: for 2000 and 20 years the page runs from 1990
      // to 2009.
      return this._oPageStart ?? this._checkFirstDate(Year.add(this._getDate(), -Math.floor(this._getCount() / 2)));
    },

    /** Moves a page that would run past a limit. */
    _checkFirstDate(first: UniversalDate): UniversalDate {
      // The last start at which the page still ends with the upper limit: a limit in 2030 and 20
      // years give 2011. This limit is tested first, so if the whole range is shorter than a page,
      // the page ends with the upper limit and begins with disabled years.
      const latest = Year.add(Year.floor(this._oMaxDate), 1 - this._getCount());
      if (Year.between(latest, first) > 0) return latest;
      return Year.between(first, this._oMinDate) > 0 ? Year.floor(this._oMinDate) : first;
    },

    _checkDateEnabled(date: UniversalDate): boolean {
      return Year.touches(date, this._oMinDate, this._oMaxDate);
    },

    _hasPage(direction: number): boolean {
      const first = this._getPageStart();
      // Back needs one year before the page, forward one year after it. A page of 20 from 2010
      // ends in 2029, so a limit in 2030 gives 20 >= 20 and allows a turn, one in 2029 does not.
      return direction < 0
        ? Year.between(this._oMinDate, first) > 0
        : Year.between(first, this._oMaxDate) >= this._getCount();
    },

    _getCells(): PickerCell[] {
      return Year.series(this._getPageStart(), this._getCount()).map((date) => {
        const key = this._oFormatYyyymmdd.format(date, true);
        return {
          idSuffix: `y${key}`,
          text: this._oYearFormat.format(date, true),
          selected: Year.between(date, this._getDate()) === 0,
          disabled: !this._checkDateEnabled(date),
          attributes: { "data-vek-year-start": key },
        };
      });
    },

    onBeforeRendering() {
      // A full rendering returns to the page of the current year.
      this._oPageStart = undefined;
    },

    _choose(index: number): void {
      const date = Year.add(this._getPageStart(), index);
      // Writes the properties without going through setDate, which would move the page around the
      // chosen year while the user is still pressing on it.
      this.setProperty("date", CalendarUtils._createLocalDate(date), true);
      this.setProperty("year", date.getUTCFullYear(), true);
    },

    _turnPage(direction: number, focusIndex: number): boolean {
      if (!this._hasPage(direction)) return false;
      const wanted = Year.add(this._getPageStart(), direction * this._getCount());
      this._oPageStart = this._checkFirstDate(wanted);
      // If a limit has shortened the step, the focus moves on by the difference and keeps its
      // year. From 2005 with 20 years and a limit in 2030, 2025 is wanted but the page starts in
      // 2011; index 0 becomes 14, again 2025. _refreshPage cuts off what lies past the end.
      this._refreshPage(focusIndex + Year.between(this._oPageStart, wanted));
      return true;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.calendar.YearPicker": YearPicker;
  }
}

export default YearPicker;
