/*
 * Shows one or more month grids side by side, with a month picker and a year picker, and keeps the
 * header in step with them. The grids, the header texts and paging share _oFirstMonth, the month
 * of the first grid. Paging shifts it together with the focused date, _arrangeGrids then corrects
 * it so that the focused date has a grid, and the header reads its span of months and years from
 * it. What the arrows and paging do depends on _iMode, as the month picker has rules of its own.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { CalendarName } from "vek/ui/core/date/calendars";
import UniversalDate from "vek/ui/core/date/UniversalDate";
import DateFormat from "vek/ui/core/format/DateFormat";
import CalendarBase from "./calendar/CalendarBase";
import CalendarUtils from "./calendar/CalendarUtils";
import Month from "./calendar/Month";
import MonthPicker from "./calendar/MonthPicker";
import units from "./calendar/units";
import YearPicker from "./calendar/YearPicker";

interface Calendar extends Declared<typeof Calendar> {
  /** The month of the first grid. */
  _oFirstMonth?: UniversalDate;
  /** Until the month picker has been drawn once, to see whether the long names fit. */
  _bNamesLengthChecked: boolean;
  /**
   * In the order of their months: a grid's index is its distance in months from _oFirstMonth.
   */
  _getGrids(): Month[];
}

/**
 * Values of _iMode. Each picker is opened under its own value, by which paging and the arrows tell
 * what they act on.
 */
const Mode = { Days: 0, Months: 1, Years: 2 };

/** Lets the user pick a day, several, or an interval, from one month or several side by side. */
const Calendar = defineClass("vek.ui.unified.Calendar").extends(
  CalendarBase,
  {
    library: "vek.ui.unified",
    properties: {
      months: { type: "int", group: "Appearance", defaultValue: 1 },
      /** 0 is Sunday; -1 leaves it to the locale. */
      firstDayOfWeek: { type: "int", group: "Appearance", defaultValue: -1 },
      /** Weekdays; without them the locale's weekend. */
      nonWorkingDays: { type: "int[]", group: "Appearance", defaultValue: null },
      secondaryCalendarType: { type: "vek.ui.core.CalendarType", group: "Appearance", defaultValue: null },
    },
    aggregations: {
      month: { type: "vek.ui.unified.calendar.Month", singularName: "month", visibility: "hidden" },
      monthPicker: { type: "vek.ui.unified.calendar.MonthPicker", multiple: false, visibility: "hidden" },
    },
  },
  {
    _oUnit: units.Day,

    init() {
      CalendarBase.prototype.init.call(this);
      this._bNamesLengthChecked = false;
      this._provideGrids();
      this._adoptYearPicker(new YearPicker(`${this.getId()}--YP`), Mode.Years);

      const picker = new MonthPicker(`${this.getId()}--MP`);
      picker.attachPageChange(() => this._togglePrevNext(this._getFocusedDate()));
      picker.attachSelect(() => {
        const focused = this._getFocusedDate();
        this._hidePicker();
        // Months count from 0, and the difference stays within the focused year: from March (2) to
        // a picked November (10) it adds 8 months.
        this._moveFocus(units.Month.add(focused, picker.getMonth() - focused.getUTCMonth()));
      });
      this._adoptPicker("monthPicker", picker);
      this._getHeader().attachPressButton1(() =>
        this._togglePicker(picker, Mode.Months, () => this._fillMonthPicker()),
      );
    },

    _createMonth(id: string): Month {
      return new Month(id);
    },

    // Keeps the grids that are still needed and only removes or adds the difference. A count of 0
    // or less still gives one grid. The second loop counts the grids anew, so it relies on
    // destroyed ones having left the aggregation.
    _provideGrids(): void {
      const count = Math.max(this.getMonths(), 1);
      // The slice is a copy, so destroying grids does not disturb the loop.
      for (const surplus of this._getGrids().slice(count)) surplus.destroy();
      for (let index = this._getGrids().length; index < count; index++) {
        this.addAggregation("month", this._adoptGrid(this._createMonth(`${this.getId()}--Month${index}`)));
      }
    },

    _getGrids(): Month[] {
      // The first call of _provideGrids comes before there is a grid, and needs a list even then.
      return this.getAggregation<Month[] | null>("month") ?? [];
    },

    _getMonthPicker(): MonthPicker {
      return this.getAggregation<MonthPicker>("monthPicker");
    },

    setMonths<This>(this: This, count?: number | null): This {
      // The property must be set first, because _provideGrids reads the count back from it.
      (this as Calendar).setProperty("months", count)._provideGrids();
      return this;
    },

    setPrimaryCalendarType<This>(this: This, type?: CalendarName | null): This {
      const calendar = this as Calendar;
      CalendarBase.prototype.setPrimaryCalendarType.call(calendar, type);
      calendar._getMonthPicker().setPrimaryCalendarType(calendar.getPrimaryCalendarType());
      // This month was counted in the former calendar. Without it the next _arrangeGrids starts
      // from the focused date.
      calendar._oFirstMonth = undefined;
      return this;
    },

    // Undefined also if it equals the primary type, so that the header does not give the same
    // months twice.
    _getSecondaryCalendarType(): CalendarName | undefined {
      const type = this.getSecondaryCalendarType();
      return type && type !== this.getPrimaryCalendarType() ? type : undefined;
    },

    _getShowMonthHeader(): boolean {
      return this._getGrids().length > 1;
    },

    onBeforeRendering() {
      // Handed down before each rendering, so that grids added later by _provideGrids get the
      // settings too.
      for (const grid of this._getGrids()) {
        grid.setFirstDayOfWeek(this.getFirstDayOfWeek()).setNonWorkingDays(this.getNonWorkingDays());
        grid.setSecondaryCalendarType(this.getSecondaryCalendarType());
      }
      CalendarBase.prototype.onBeforeRendering.call(this);
    },

    onAfterRendering() {
      this._bNamesLengthChecked = true;
    },

    _renderMonth(): void {
      // Comes first, so that the base class finds _oFirstMonth and the grids already moved.
      this._arrangeGrids();
      CalendarBase.prototype._renderMonth.call(this);
    },

    /** Gives each grid its month; they move no farther than the focused date needs. */
    _arrangeGrids(): void {
      const focused = this._getFocusedDate();
      const grids = this._getGrids();
      // The index of the grid that would hold the focused date if nothing moved. It is negative
      // for a date before the first grid, and too large for one behind the last.
      const position = units.Month.between(this._oFirstMonth ?? focused, focused);
      // The lowest index the focused month may have without a later grid passing the end of the
      // calendar. With 3 grids and a focus one month before the latest, it is 3 - 1 - 1 = 1.
      const room = grids.length - 1 - units.Month.between(focused, CalendarUtils.latest(this.getPrimaryCalendarType()));
      // With 3 grids from January, a focus in February has position 1 and nothing moves. A focus
      // in May has position 4, cut to 2, so the grids go from March to May.
      const index = Math.max(0, room, Math.min(position, grids.length - 1));
      this._oFirstMonth = units.Month.add(units.Month.floor(focused), -index);
      for (const [offset, month] of units.Month.series(this._oFirstMonth, grids.length).entries()) {
        // The focused month's grid gets the focused date itself, the others just their month.
        const date = offset === index ? focused : month;
        if (!grids[offset]._isOwn(date)) grids[offset].displayDate(CalendarUtils._createLocalDate(date));
      }
    },

    // From the first month to the last day of the last one: with 3 grids from November it ends on
    // 31 January. Until the grids have been arranged, the given date's month counts as the first.
    _getShownRange(date: UniversalDate): [first: UniversalDate, last: UniversalDate] {
      const first = this._oFirstMonth ?? units.Month.floor(date);
      return [first, units.Month.lastDay(units.Month.add(first, this._getGrids().length - 1))];
    },

    /** The numbers of the months that the header names. */
    _getDisplayedMonths(date: UniversalDate): number[] {
      // The numbers start again at the turn of the year: three grids from November give 10, 11, 0.
      return units.Month.series(date, this._getGrids().length).map((month) => month.getUTCMonth());
    },

    _getDisplayedSecondaryMonths(_primary: CalendarName, secondary: CalendarName): { start: number; end: number } {
      const range = this._getShownRange(this._oFocusedDate ?? this._getFocusedDate());
      // Both ends are converted as whole dates, because the months of another calendar can begin
      // on other days.
      const [start, end] = range.map((date) => UniversalDate.getInstance(date, secondary).getUTCMonth());
      return { start, end };
    },

    _updateHeaderTexts(date: UniversalDate): void {
      const localeData = this._getLocaleData();
      const primary = this.getPrimaryCalendarType();
      const secondary = this._getSecondaryCalendarType();
      const [first, last] = this._getShownRange(date);
      const months = this._getDisplayedMonths(first);
      const span = (names: string[], from: number, to: number) =>
        CalendarUtils.joinSpan(names[from], names[to], localeData);
      const names = localeData.getMonthsStandAlone("wide", primary);
      const header = this._getHeader().setTextButton1(span(names, months[0], months[months.length - 1]));
      this._setYearText(first, months.length > 1 ? last : first);

      let [otherMonths, otherYears] = ["", ""];
      if (secondary) {
        const { start, end } = this._getDisplayedSecondaryMonths(primary, secondary);
        const format = DateFormat.getInstance({ format: "y", calendarType: secondary, UTC: true });
        otherMonths = span(localeData.getMonthsStandAlone("abbreviated", secondary), start, end);
        otherYears = CalendarUtils.joinSpan(format.format(first), format.format(last), localeData);
      }
      // Set with or without a secondary calendar, so that the texts of a former one do not stay.
      header.setAdditionalTextButton1(otherMonths).setAdditionalTextButton2(otherYears);
    },

    _togglePrevNext(date: UniversalDate, checkMonth?: boolean): void {
      if (this._iMode !== Mode.Months) {
        CalendarBase.prototype._togglePrevNext.call(this, date, checkMonth);
        return;
      }
      const picker = this._getMonthPicker();
      const { _oMinDate: min, _oMaxDate: max } = this;
      // With all twelve months in view an arrow means a year, so it needs a limit in another year:
      // a minimum in the focused year gives 0 and turns the back arrow off. A smaller picker knows
      // by itself whether it has a further page.
      if (picker.getMonths() >= 12) {
        this._enableArrows(units.Year.between(min, date) > 0, units.Year.between(date, max) > 0);
      } else this._enableArrows(picker._hasPage(-1), picker._hasPage(1));
    },

    // Moves by as many months as there are grids: three grids from January go on to April. The
    // first month shifts by the same distance as the focus, which so keeps its place among the
    // grids.
    _pageCells(direction: number): void {
      const distance = direction * this._getGrids().length;
      this._oFirstMonth &&= units.Month.add(this._oFirstMonth, distance);
      this._moveFocus(units.Month.add(this._getFocusedDate(), distance));
    },

    _page(direction: number): void {
      const picker = this._getMonthPicker();
      if (this._iMode !== Mode.Months) CalendarBase.prototype._page.call(this, direction);
      else if (picker.getMonths() < 12) {
        // Turns the picker's page only; the focused date stays until a month is picked.
        picker[direction < 0 ? "previousPage" : "nextPage"]();
        this._togglePrevNext(this._getFocusedDate());
      } else {
        // The twelve months stay the same for another year, but their limits do not, so the picker
        // is filled again after the focus has moved.
        this._moveFocus(units.Year.add(this._getFocusedDate(), direction));
        this._coverCells();
        this._fillMonthPicker();
      }
    },

    _fillMonthPicker(): void {
      const focused = this._getFocusedDate();
      this._setDisabledMonths(focused.getUTCFullYear());
      this._getMonthPicker().setMonth(focused.getUTCMonth());
      this._togglePrevNext(focused);
    },

    // Gives the limits as distances from the first month of the year, which may lie outside 0 to
    // 11. For 2024 a minimum in March 2024 is 2, and a maximum in February 2025 is 13.
    _setDisabledMonths(year: number): void {
      const start = this._newUniversalDate(this._getFocusedDate());
      start.setUTCFullYear(year, 0, 1);
      this._getMonthPicker().setMinMax(
        units.Month.between(start, this._oMinDate),
        units.Month.between(start, this._oMaxDate),
      );
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.Calendar": Calendar;
  }
}

export default Calendar;
