/*
 * Lets the user pick from a run of hours shown in one TimesRow, with a calendar for the day that
 * opens from the header. An IntervalRow, created in init, is told of changes to the start and the
 * count. The day picker is made on first use, brought up to date at each toggle, and its choice
 * goes to _acceptPick as a day.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type UniversalDate from "vek/ui/core/date/UniversalDate";
import DateFormat from "vek/ui/core/format/DateFormat";
import Calendar from "./Calendar";
import CalendarBase from "./calendar/CalendarBase";
import IntervalRow from "./calendar/IntervalRow";
import intervalForwards from "./calendar/intervalForwards";
import TimesRow from "./calendar/TimesRow";
import units from "./calendar/units";
import DateRange from "./DateRange";

interface CalendarTimeInterval extends Declared<typeof CalendarTimeInterval> {
  _oInterval: IntervalRow;
  _getGrids(): TimesRow[];
}

/** Some hours in a row, to pick from. The date in its header opens a calendar. */
const CalendarTimeInterval = defineClass("vek.ui.unified.CalendarTimeInterval").extends(
  CalendarBase,
  {
    library: "vek.ui.unified",
    properties: {
      startDate: { type: "object" as Holding<Date | null>, group: "Data", defaultValue: null },
      /** The number of hours. */
      items: { type: "int", group: "Appearance", defaultValue: 12 },
      pickerPopup: { type: "boolean", group: "Appearance", defaultValue: false },
    },
    aggregations: {
      timesRow: { type: "vek.ui.unified.calendar.TimesRow", multiple: false, visibility: "hidden" },
      dayPicker: { type: "vek.ui.unified.Calendar", multiple: false, visibility: "hidden" },
    },
  },
  {
    ...intervalForwards,
    _oUnit: units.Hour,

    init() {
      this._oInterval = new IntervalRow(this);
      CalendarBase.prototype.init.call(this);
      this.setAggregation("timesRow", this._adoptGrid(new TimesRow(`${this.getId()}--TimesRow`)));
      // The second header button carries the date and toggles the day picker, so the first one is
      // hidden.
      this._getHeader()
        .setVisibleButton1(false)
        .attachPressButton2(() => this._toggleDayPicker());
    },

    _getGrids(): TimesRow[] {
      return [this.getAggregation<TimesRow>("timesRow")];
    },

    setStartDate<This>(this: This, date?: Date | null): This {
      (this as CalendarTimeInterval)._oInterval.setStart(date);
      return this;
    },

    // The grid gets at least one hour, even if the property holds 0 or less. It has its new count
    // before the IntervalRow hears of the change.
    setItems<This>(this: This, count?: number | null): This {
      const calendar = (this as CalendarTimeInterval).setProperty("items", count, true);
      calendar._getGrids()[0].setItems(Math.max(calendar.getItems(), 1));
      calendar._oInterval.onCountChange();
      return this;
    },

    /** More hours than a day has get a line that names their days. */
    _getShowItemHeader(): boolean {
      // With 24 hours the line is left out, with 25 it is shown.
      return this.getItems() > 24;
    },

    _getShowMonthHeader(): boolean {
      return this._getShowItemHeader();
    },

    // The header names the day of the first hour shown, which can differ from the day of the date
    // passed in.
    _updateHeaderTexts(date: UniversalDate): void {
      const format = DateFormat.getInstance({ style: "long", calendarType: this.getPrimaryCalendarType() });
      this._getHeader().setTextButton2(format.format(this._getShownRange(date)[0], true));
    },

    // Calendar type and limits are copied at each toggle, as they may have changed since the
    // picker was made. The limits have to be set before _checkDateInLimits decides whether the
    // focused date can be displayed.
    _toggleDayPicker(): void {
      const picker = this.getAggregation<Calendar | null>("dayPicker") ?? this._createDayPicker();
      const date = this._getLocalFocusedDate();
      picker
        .setPrimaryCalendarType(this.getPrimaryCalendarType())
        .setMinDate(this.getMinDate())
        .setMaxDate(this.getMaxDate());
      picker.getSelectedDates()[0].setStartDate(date);
      if (picker._checkDateInLimits(date)) picker.displayDate(date);
      this._togglePicker(picker, 1, () => {});
    },

    _createDayPicker(): Calendar {
      // This one range is shared: _toggleDayPicker writes the current date into it, and the select
      // handler reads the picked day from it.
      const range = new DateRange();
      const picker = new Calendar(`${this.getId()}--Cal`, { selectedDates: [range] }).setPopupMode(true);
      picker.attachSelect(() => this._acceptPick(units.Day, range.getStartDate() as Date));
      picker.attachCancel(() => this._toggleDayPicker());
      this._adoptPicker("dayPicker", picker);
      return picker;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.CalendarTimeInterval": CalendarTimeInterval;
  }
}

export default CalendarTimeInterval;
