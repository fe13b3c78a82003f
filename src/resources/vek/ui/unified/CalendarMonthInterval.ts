/*
 * Shows a single row of months with a year picker. Where the row starts is left to an IntervalRow
 * in _oInterval. A new count of months is stored first and then passed on, with 1 as its lowest
 * value, to the row, the year picker and _oInterval. The header names only years, so its first
 * button is hidden.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type UniversalDate from "vek/ui/core/date/UniversalDate";
import CalendarBase from "./calendar/CalendarBase";
import IntervalRow from "./calendar/IntervalRow";
import intervalForwards from "./calendar/intervalForwards";
import MonthsRow from "./calendar/MonthsRow";
import units from "./calendar/units";
import YearPicker from "./calendar/YearPicker";

interface CalendarMonthInterval extends Declared<typeof CalendarMonthInterval> {
  _oInterval: IntervalRow;
  _getGrids(): MonthsRow[];
}

/** Some months in a row, to pick from. */
const CalendarMonthInterval = defineClass("vek.ui.unified.CalendarMonthInterval").extends(
  CalendarBase,
  {
    library: "vek.ui.unified",
    properties: {
      startDate: { type: "object" as Holding<Date | null>, group: "Data", defaultValue: null },
      months: { type: "int", group: "Appearance", defaultValue: 12 },
      pickerPopup: { type: "boolean", group: "Appearance", defaultValue: false },
    },
    aggregations: { monthsRow: { type: "vek.ui.unified.calendar.MonthsRow", multiple: false, visibility: "hidden" } },
  },
  {
    ...intervalForwards,
    _oUnit: units.Month,
    /** With more months than these a line above them names the years. */
    _iDaysMonthsHead: 15,

    init() {
      // Made before the base class's init, so that whatever this calls can already use it.
      this._oInterval = new IntervalRow(this);
      CalendarBase.prototype.init.call(this);
      this._getHeader().setVisibleButton1(false);
      const row = new MonthsRow(`${this.getId()}--MonthsRow`);
      this.setAggregation("monthsRow", this._adoptGrid(row));
      // Without a month picker the year picker has mode 1, where Calendar gives it 2.
      this._adoptYearPicker(new YearPicker(`${this.getId()}--YP`, { columns: 0, years: 6 }), 1);
    },

    _getGrids(): MonthsRow[] {
      // A list of one, in the same form as Calendar's several grids.
      return [this.getAggregation<MonthsRow>("monthsRow")];
    },

    setStartDate<This>(this: This, date?: Date | null): This {
      (this as CalendarMonthInterval)._oInterval.setStart(date);
      return this;
    },

    setMonths<This>(this: This, count?: number | null): This {
      const calendar = (this as CalendarMonthInterval).setProperty("months", count, true);
      // A count of 0 or less reaches the row as 1, while the property keeps it.
      calendar._getGrids()[0].setMonths(calendar._getMonths());
      calendar._sizeYearPicker();
      calendar._oInterval.onCountChange();
      return this;
    },

    _getMonths(): number {
      return Math.max(this.getMonths(), 1);
    },

    setPickerPopup<This>(this: This, inPopup?: boolean | null): This {
      (this as CalendarMonthInterval).setProperty("pickerPopup", inPopup, true)._sizeYearPicker();
      return this;
    },

    // Called by both setPickerPopup and setMonths, so it does not matter which comes first. A
    // popup has a fixed size; in place the interval tells how many years to show.
    _sizeYearPicker(): void {
      const inPlace = { columns: 0, years: this._oInterval.yearsInPlace };
      this._getYearPicker()?.applySettings(this.getPickerPopup() ? { columns: 4, years: 20 } : inPlace);
    },

    _getShowItemHeader(): boolean {
      // Strictly more: 15 months have no line of years, 16 do.
      return this._getMonths() > this._iDaysMonthsHead;
    },

    _getShowMonthHeader(): boolean {
      return this._getShowItemHeader();
    },

    _updateHeaderTexts(date: UniversalDate): void {
      // Passes on both ends of the shown range, as a row of months can reach into another year.
      this._setYearText(...this._getShownRange(date));
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.CalendarMonthInterval": CalendarMonthInterval;
  }
}

export default CalendarMonthInterval;
