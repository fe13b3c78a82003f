/*
 * Keeps one focused date and the limits for a set of grids, and brings grids, header, arrows and
 * pickers in line with them. A grid reports a wanted date through its `focus` event; `_moveFocus`
 * clamps it, lets `_focusDateExtend` prepare the page, stores it and has `_renderMonth` update
 * grid and header. The app comes in through `displayDate`, which throws where `_moveFocus` would
 * clamp. At most one picker is open, held in `_oOpenPicker` with its number in `_iMode`, and the
 * two change together. Subclasses supply the unit, the grids, the shown range and the paging.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Configuration from "vek/ui/core/Configuration";
import Control from "vek/ui/core/Control";
import type { CalendarName } from "vek/ui/core/date/calendars";
import UniversalDate from "vek/ui/core/date/UniversalDate";
import DateFormat from "vek/ui/core/format/DateFormat";
import LocaleData from "vek/ui/core/LocaleData";
import type Popup from "vek/ui/core/Popup";
import type { ControlEvent } from "vek.util.events";
import CalendarUtils from "./CalendarUtils";
import type DateCells from "./DateCells";
import dateLimits from "./dateLimits";
import Header from "./Header";
import pickerViews from "./pickerViews";
import tabOrder from "./tabOrder";
import units, { type Unit } from "./units";
import type YearPicker from "./YearPicker";

interface CalendarBase extends Declared<typeof CalendarBase> {
  /** What one cell stands for. */
  _oUnit: Unit;
  _oMinDate: UniversalDate;
  _oMaxDate: UniversalDate;
  /**
   * Unset until it is first needed; `_getFocusedDate` fills it, so read it through that method.
   */
  _oFocusedDate?: UniversalDate;
  _oYearFormat: DateFormat;
  /** 0 while the cells are shown, otherwise the number of the open picker. */
  _iMode: number;
  _oOpenPicker?: Control;
  _oPopup?: Popup;
  /** Whether the calendar itself is the content of a popup. */
  _bPoupupMode?: boolean;
  _getGrids(): DateCells[];
  /** The first and the last cell of the page that shows the date. */
  _getShownRange(date: UniversalDate): [first: UniversalDate, last: UniversalDate];
  /** Turns the page of the cells. */
  _pageCells(direction: number): void;
  _updateHeaderTexts(date: UniversalDate): void;
}

/** Base of the calendars: a header over grids of dates, with a selection, limits, a focused date and pickers. */
const CalendarBase = defineClass("vek.ui.unified.calendar.CalendarBase").extends(
  Control,
  {
    abstract: true,
    library: "vek.ui.unified",
    properties: {
      intervalSelection: { type: "boolean", group: "Behavior", defaultValue: false },
      singleSelection: { type: "boolean", group: "Behavior", defaultValue: true },
      minDate: { type: "object" as Holding<Date | null>, group: "Misc", defaultValue: null },
      maxDate: { type: "object" as Holding<Date | null>, group: "Misc", defaultValue: null },
      primaryCalendarType: { type: "vek.ui.core.CalendarType", group: "Appearance" },
      width: { type: "vek.ui.core.CSSSize", group: "Dimension", defaultValue: null },
    },
    aggregations: {
      selectedDates: { type: "vek.ui.unified.DateRange" },
      specialDates: { type: "vek.ui.unified.DateTypeRange" },
      header: { type: "vek.ui.unified.calendar.Header", multiple: false, visibility: "hidden" },
      yearPicker: { type: "vek.ui.unified.calendar.YearPicker", multiple: false, visibility: "hidden" },
    },
    associations: { legend: { type: "vek.ui.unified.CalendarLegend" } },
    events: { select: {}, cancel: {}, /** The user has moved a row of cells. */ startDateChange: {} },
  },
  {
    aLimitSettings: ["minDate", "maxDate"] as readonly string[],

    ...tabOrder,

    init() {
      this._iMode = 0;
      // The type has to be in place before `onLocalizationChanged`, which builds the year format
      // from it.
      this.setProperty("primaryCalendarType", Configuration.current.getCalendarType(), true);
      const header = new Header(`${this.getId()}--Head`);
      header.attachPressPrevious(() => this._handlePrevious()).attachPressNext(() => this._handleNext());
      this.setAggregation("header", header).data("vek-ui-fastnavgroup", "true", true);
      this.onLocalizationChanged();
      dateLimits.read(this);
    },

    onLocalizationChanged(): void {
      this._oYearFormat = DateFormat.getInstance({ format: "y", calendarType: this.getPrimaryCalendarType() });
    },

    _adoptGrid<Grid extends DateCells>(grid: Grid): Grid {
      grid.attachSelect(() => this.fireSelect());
      grid.attachFocus((event) => {
        const date = this._fromLocal(event.getParameter("date"));
        // `_moveFocus` ends in `focus()`, which can make a grid report the same date again. By
        // then the date is stored, so this comparison ends the circle.
        if (date.getTime() !== this._getFocusedDate().getTime()) this._moveFocus(date);
      });
      return grid.setPrimaryCalendarType(this.getPrimaryCalendarType());
    },

    _adoptPicker(aggregation: string, picker: Control): void {
      // A picker that is drawn anew would come up visible, so it is hidden after each rendering
      // unless it is the open one.
      const hideUnlessOpen = () =>
        picker === this._oOpenPicker || picker.getDomRef()?.style.setProperty("display", "none");
      this.setAggregation(aggregation, picker.addDelegate({ onAfterRendering: hideUnlessOpen }));
    },

    _adoptYearPicker(picker: YearPicker, mode: number): void {
      picker.attachPageChange(() => this._togglePrevNexYearPicker());
      picker.attachSelect(() => this._acceptPick(units.Year, picker.getDate() as Date));
      this._adoptPicker("yearPicker", picker);
      this._getHeader().attachPressButton2(() =>
        this._togglePicker(picker, mode, () => {
          // The picker needs its date first, because the arrows are then set by what `_hasPage`
          // says of the page it shows.
          picker.setDate(this._getLocalFocusedDate());
          this._togglePrevNexYearPicker();
        }),
      );
      dateLimits.read(this);
    },

    _getHeader(): Header {
      return this.getAggregation<Header>("header");
    },

    _getYearPicker(): YearPicker | null {
      return this.getAggregation<YearPicker | null>("yearPicker");
    },

    _getLocaleData(): LocaleData {
      return LocaleData.getInstance();
    },

    _getShowMonthHeader(): boolean {
      return false;
    },

    _newUniversalDate(date: Date | UniversalDate): UniversalDate {
      return UniversalDate.getInstance(date, this.getPrimaryCalendarType());
    },

    _fromLocal(date: Date): UniversalDate {
      return this._oUnit.fromLocal(date, this.getPrimaryCalendarType());
    },

    // Beyond a limit the result is the limit object itself and not a copy, so callers must not
    // change it.
    _clamp(date: UniversalDate): UniversalDate {
      return CalendarUtils.clamp(date, this._oMinDate, this._oMaxDate);
    },

    _checkDateInLimits(local: Date): boolean {
      return this._oUnit.touches(this._fromLocal(local), this._oMinDate, this._oMaxDate);
    },

    setMinDate<This>(this: This, date?: Date | null): This {
      dateLimits.setMin(this as CalendarBase, date);
      return this;
    },

    setMaxDate<This>(this: This, date?: Date | null): This {
      dateLimits.setMax(this as CalendarBase, date);
      return this;
    },

    /** After each change of the limits. */
    _setMinMaxDateExtend(): void {},

    setPrimaryCalendarType<This>(this: This, type?: CalendarName | null): This {
      const calendar = (this as CalendarBase).setProperty(
        "primaryCalendarType",
        type ?? Configuration.current.getCalendarType(),
      );
      // Read back from the property because `type` may be null; grids and year picker then get the
      // type that is in force.
      const calendarType = calendar.getPrimaryCalendarType();
      for (const grid of calendar._getGrids()) grid.setPrimaryCalendarType(calendarType);
      calendar._getYearPicker()?.setPrimaryCalendarType(calendarType);
      calendar.onLocalizationChanged();
      // The same moment in the new calendar type. An unset date stays unset and is worked out in
      // the new type when it is first needed.
      calendar._oFocusedDate &&= calendar._newUniversalDate(calendar._oFocusedDate);
      dateLimits.read(calendar);
      return this;
    },

    setPopupMode<This>(this: This, isInPopup: boolean): This {
      const calendar = this as CalendarBase;
      calendar._bPoupupMode = isInPopup;
      if (calendar.getDomRef()) calendar.invalidate();
      return this;
    },

    /** At first the selected date, or else today, within the limits. */
    _getFocusedDate(force?: boolean): UniversalDate {
      // Worked out once and kept, so a later change of `selectedDates` moves it only with `force`.
      // With nothing selected, today 10 May and a `minDate` of 1 June, the focus starts on 1 June.
      if (!this._oFocusedDate || force) {
        this._oFocusedDate = this._clamp(this._fromLocal(this.getSelectedDates()[0]?.getStartDate() ?? new Date()));
      }
      return this._oFocusedDate;
    },

    _getLocalFocusedDate(): Date {
      // `true` keeps the time of day, which a grid of hours needs: 14:00 would otherwise become
      // 00:00.
      return CalendarUtils._createLocalDate(this._getFocusedDate(), true);
    },

    _setFocusedDate(date: UniversalDate): void {
      this._oFocusedDate = this._newUniversalDate(date);
    },

    /** Shows the date and puts the focus on it. */
    focusDate<This>(this: This, date?: Date | null): This {
      if (date) (this as CalendarBase).displayDate(date).focus();
      return this;
    },

    // The app's way to a date, without taking the browser's focus. Null and undefined are ignored.
    // Both checks come before any change, so a date that is refused leaves the calendar as it was.
    displayDate<This>(this: This, date?: Date | null): This {
      const calendar = this as CalendarBase;
      if (!date) return this;
      const wanted = calendar._fromLocal(CalendarUtils.checkDate(date, calendar));
      if (!calendar._checkDateInLimits(date)) {
        throw new Error(`Date must be in valid range (minDate and maxDate); ${calendar}`);
      }
      calendar._hidePicker();
      // Comes before `_setFocusedDate`, so that an override can still read the old focused date.
      // The last argument says that no event is wanted, and the result is dropped.
      calendar._focusDateExtend(wanted, !calendar._getGridOf(wanted), true);
      calendar._setFocusedDate(wanted);
      calendar._renderMonth();
      return this;
    },

    /** The user's way to a date. */
    _moveFocus(wanted: UniversalDate): void {
      // A date after `maxDate` becomes `maxDate`, and nothing is thrown.
      const date = this._clamp(wanted);
      const hasMovedStart = this._focusDateExtend(date, !this._getGridOf(date), false);
      this._setFocusedDate(date);
      this._renderMonth();
      this.focus();
      // Fired last, so that a listener finds the new date, grid and header in place.
      if (hasMovedStart) this.fireStartDateChange();
    },

    /** Before another date gets the focus. @returns Whether the caller has to fire `startDateChange`. */
    _focusDateExtend(_date: UniversalDate, _otherMonth: boolean, _noEvent: boolean): boolean {
      return false;
    },

    _getGridOf(date: UniversalDate): DateCells | undefined {
      // With no grid owning the date the result is undefined, which `displayDate` and `_moveFocus`
      // pass on as `_otherMonth`.
      return this._getGrids().find((grid) => grid._isOwn(date));
    },

    /** Brings the grids and the header in line with the focused date. */
    _renderMonth(): void {
      const date = this._getFocusedDate();
      // Only the grid that owns the date is told; if there is none, just the header changes.
      this._getGridOf(date)?.displayDate(this._getLocalFocusedDate());
      this._updateHeader(date);
      this.fireEvent("_renderMonth");
    },

    _updateHeader(date: UniversalDate): void {
      this._updateHeaderTexts(date);
      this._togglePrevNext(date, true);
    },

    _setYearText(first: UniversalDate, last: UniversalDate): void {
      // 2024 and 2024 give the one text, 2024 and 2025 a span.
      const [from, to] = [first, last].map((date) => this._oYearFormat.format(date, true));
      this._getHeader().setTextButton2(CalendarUtils.joinSpan(from, to, this._getLocaleData()));
    },

    /** @param checkMonth False compares the years alone. */
    _togglePrevNext(date: UniversalDate, checkMonth?: boolean): void {
      const [first, last] = this._getShownRange(date);
      // An arrow works if its limit lies at least one unit outside the page. With days as cells, a
      // page from 1 June and a `minDate` of 15 May, the distance is 17 and the previous arrow is
      // enabled; counted in years it is 0 and the arrow is disabled.
      const unit = checkMonth ? this._oUnit : units.Year;
      // While the year picker is open the arrows turn its pages, so its own limits decide.
      if (this._oOpenPicker === this._getYearPicker()) this._togglePrevNexYearPicker();
      else this._enableArrows(unit.between(this._oMinDate, first) > 0, unit.between(last, this._oMaxDate) > 0);
    },

    _togglePrevNexYearPicker(): void {
      const picker = this._getYearPicker();
      if (picker) this._enableArrows(picker._hasPage(-1), picker._hasPage(1));
    },

    _enableArrows(previous: boolean, next: boolean): void {
      this._getHeader().setEnabledPrevious(previous).setEnabledNext(next);
    },

    /** Pickers are drawn when they open. */
    invalidate(origin?: ManagedObject): void {
      // `onBeforeRendering` closes the open picker, so a change inside a picker must not redraw
      // the calendar, or the picker would vanish while in use. The test goes by name: an
      // aggregation for a further picker has to end in `Picker`.
      if (!origin?.sParentAggregationName?.endsWith("Picker")) Control.prototype.invalidate.call(this, origin);
    },

    onBeforeRendering() {
      // No picker stays open across a rendering; mode, popup and header go back to the cells
      // first.
      this._hidePicker();
      for (const grid of this._getGrids()) {
        // The grids hold these settings as properties of their own, so they are passed on before
        // each rendering.
        grid.setSingleSelection(this.getSingleSelection()).setIntervalSelection(this.getIntervalSelection());
        grid.setLegend(this.getLegend());
      }
      this._renderMonth();
    },

    getFocusDomRef(): HTMLElement | null {
      if (!this.getDomRef()) return null;
      // The open picker comes first, then the grid that owns the focused date, then the calendar's
      // root.
      return (this._oOpenPicker ?? this._getGridOf(this._getFocusedDate()))?.getFocusDomRef() ?? this.getDomRef();
    },

    _handlePrevious(): void {
      this._page(-1);
    },

    _handleNext(): void {
      this._page(1);
    },

    _page(direction: number): void {
      const yearPicker = this._getYearPicker();
      // Only the year picker has pages for the arrows. A press while another picker is open closes
      // that one and pages the cells.
      if (yearPicker && this._oOpenPicker === yearPicker) {
        yearPicker[direction < 0 ? "previousPage" : "nextPage"]();
        this._togglePrevNexYearPicker();
      } else {
        this._hidePicker();
        this._pageCells(direction);
      }
    },

    /** Opens the picker, or closes it if it is open. @param prepare Gives it its date once it is on the screen. */
    _togglePicker(picker: Control, mode: number, prepare: () => void): void {
      // Read before `_hidePicker`, which clears `_oOpenPicker`; asked afterwards, a second press
      // would open the picker again instead of closing it.
      const wasOpen = this._oOpenPicker === picker;
      this._hidePicker();
      if (!wasOpen) {
        this._oOpenPicker = picker;
        // Must not be 0, which `_coverCells` takes to mean that no picker is open.
        this._iMode = mode;
        if (this._hasPickerPopup()) this._openPickerPopup(picker);
        else pickerViews.showInPlace(this, picker);
        this._coverCells();
        prepare();
      }
      this.focus();
    },

    _hasPickerPopup(): boolean {
      // An override that returns true gets its pickers in a popup instead of in place.
      return false;
    },

    _openPickerPopup(picker: Control): void {
      pickerViews.showInPopup(this, picker);
    },

    /** Moves the focus by whole units into the picked one. */
    _acceptPick(unit: Unit, picked: Date): void {
      // With the focus on 15 May 2024 and any day of 2026 picked, the distance in years is 2, so
      // the focus goes two years on from 15 May and not to the picked day. `_moveFocus` then
      // applies the limits.
      const focused = this._getFocusedDate();
      this._hidePicker();
      this._moveFocus(unit.add(focused, unit.between(focused, unit.fromLocal(picked, this.getPrimaryCalendarType()))));
    },

    _hidePicker(): void {
      const picker = this._oOpenPicker;
      if (!picker) return;
      // Cleared before the rest, so that a call to `_closedPickers` while the popup closes returns
      // at once, and so that `_updateHeader` sets the arrows for the cells again and not for the
      // year picker.
      this._oOpenPicker = undefined;
      this._iMode = 0;
      this._oPopup?.close(0);
      picker.getDomRef()?.style.setProperty("display", "none");
      this._coverCells();
      this._updateHeader(this._getFocusedDate());
    },

    _closedPickers(): void {
      this._hidePicker();
    },

    /** While a picker is open, the cells are out of reach. */
    _coverCells(): void {
      const isCovered = this._iMode !== 0;
      this.getDomRef("contentOver")?.style.setProperty("display", isCovered ? "" : "none");
      // The cover only catches the pointer; `inert` also keeps the keyboard out of the grids.
      for (const grid of this._getGrids()) grid.getDomRef()?.toggleAttribute("inert", isCovered);
    },

    ontap(event: ControlEvent): void {
      // The cover is shown only with a picker open, so a tap on it closes the picker and does not
      // fire `cancel`.
      if (event.target === this.getDomRef("cancel")) this.fireCancel();
      else if (event.target === this.getDomRef("contentOver")) this.onvekescape(event);
    },

    onvekescape(event: ControlEvent): void {
      if (event.isMarked()) return;
      // Marked if the calendar has a picker to close or sits in a popup, so that handlers further
      // out can leave it alone. With a picker open, the first escape closes it and the next one
      // fires `cancel`.
      if (this._oOpenPicker || this._bPoupupMode) event.setMarked();
      if (this._oOpenPicker) {
        this._hidePicker();
        this.focus();
      } else this.fireCancel();
    },

    exit() {
      // Cleared first, so that `_hidePicker` does nothing if it is called while the popup is
      // destroyed.
      this._oOpenPicker = undefined;
      this._oPopup?.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.calendar.CalendarBase": CalendarBase;
  }
}

export default CalendarBase;
