/*
 * Shows a page of equal units of time as cells and turns keys and taps into a wanted date or a
 * selection. `_oDate` is the current cell, and the order of `_getShownDates` ties together cell,
 * date and navigation index. `_requestFocus` reports a wanted date through `focus`; a calendar
 * around the grid answers by calling `displayDate` on the grid that owns it. In a calendar the
 * selection, special dates and limits are the calendar's, otherwise the grid's own selection and
 * special dates count. Callers pass local dates, which `_fromLocal` converts for use inside.
 */
import "../library";
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import Configuration from "vek/ui/core/Configuration";
import Control from "vek/ui/core/Control";
import type { CalendarName } from "vek/ui/core/date/calendars";
import UniversalDate from "vek/ui/core/date/UniversalDate";
import type ItemNavigation from "vek/ui/core/delegate/ItemNavigation";
import type Element from "vek/ui/core/Element";
import LocaleData from "vek/ui/core/LocaleData";
import type { ControlEvent } from "vek.util.events";
import type CalendarBase from "./CalendarBase";
import CalendarUtils from "./CalendarUtils";
import cellNavigation from "./cellNavigation";
import dateSelection from "./dateSelection";
import type { Unit } from "./units";

export interface DayType {
  type: VekTypes["vek.ui.unified.CalendarDayType"];
  tooltip?: string;
}

interface DateCells extends Declared<typeof DateCells> {
  /** What one cell stands for. */
  _oUnit: Unit;
  _oDate?: UniversalDate;
  _iColumns: number;
  _oItemNavigation: ItemNavigation;
  /** The dates of all cells, in their order. */
  _getShownDates(): UniversalDate[];
  /** Whether the local date has a cell that may be the current one. */
  checkDateFocusable(date: Date): boolean;
  _handleBorderReached(event: VekEvent): void;
}

/** Base of the grids whose cells are hours, days or months. In a calendar they show its selection and keep its limits. */
const DateCells = defineClass("vek.ui.unified.calendar.DateCells").extends(
  Control,
  {
    abstract: true,
    library: "vek.ui.unified",
    properties: {
      date: { type: "object" as Holding<Date | null>, group: "Data", defaultValue: null },
      width: { type: "vek.ui.core.CSSSize", group: "Dimension", defaultValue: null },
      singleSelection: { type: "boolean", group: "Behavior", defaultValue: true },
      intervalSelection: { type: "boolean", group: "Behavior", defaultValue: false },
      primaryCalendarType: { type: "vek.ui.core.CalendarType", group: "Appearance" },
    },
    aggregations: {
      selectedDates: { type: "vek.ui.unified.DateRange" },
      specialDates: { type: "vek.ui.unified.DateTypeRange" },
    },
    associations: {
      legend: { type: "vek.ui.unified.CalendarLegend" },
      ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" },
    },
    events: {
      select: {},
      /** The user wants the focus on that date; with `otherMonth` it is none of the grid's own. */
      focus: { parameters: { date: { type: "object" as Holding<Date> }, otherMonth: { type: "boolean" } } },
    },
  },
  {
    init() {
      this._iColumns = 1;
      this._oItemNavigation = cellNavigation.create(this);
      this.setProperty("primaryCalendarType", Configuration.current.getCalendarType(), true);
    },

    setPrimaryCalendarType<This>(this: This, type?: CalendarName | null): This {
      const grid = (this as DateCells).setProperty("primaryCalendarType", type);
      // Converts a date that is already there; an unset one stays unset until `_getDate` fills it.
      grid._oDate &&= grid._newUniversalDate(grid._oDate);
      return this;
    },

    /** Shows the date; it gets the focus if the user is in the calendar. */
    setDate<This>(this: This, date?: Date | null): This {
      const grid = this as DateCells;
      // Asked before anything is drawn, because a redraw replaces the focused cell and the answer
      // would be lost.
      const hasFocus = (grid._getCalendar() ?? grid).getDomRef()?.contains(document.activeElement);
      // Null shows today, yet the property keeps the null.
      grid.displayDate(date ?? new Date()).setProperty("date", date, true);
      if (hasFocus) grid.focus();
      return this;
    },

    displayDate<This>(this: This, date: Date): This {
      const grid = this as DateCells;
      // Asked before `_oDate` changes, as it is about the cells now on the screen. If the date has
      // a cell there, only the navigation index moves; otherwise the grid is drawn anew.
      const isShown = grid.checkDateFocusable(date) && !grid._sPending;
      grid._oDate = grid._fromLocal(date);
      if (isShown) grid._oItemNavigation.setFocusedIndex(grid._getCurrentIndex());
      else grid._redraw();
      return this;
    },

    _redraw(): void {
      if (this.getDomRef()) this.rerender();
    },

    _getCalendar(): CalendarBase | undefined {
      const parent = this.getParent();
      // Knows a calendar by its field and not by its class, which is imported here only as a type.
      return parent && "_oMinDate" in parent ? (parent as CalendarBase) : undefined;
    },

    _getDate(): UniversalDate {
      this._oDate ??= this._fromLocal(new Date());
      return this._oDate;
    },

    _getFocusedDate(): UniversalDate {
      return this._getDate();
    },

    _getCurrentIndex(): number {
      // The distance from the first cell is the index: with days, a first cell of 29 April and a
      // date of 1 May it is 2. This holds only if the cells follow each other without gaps.
      return this._oUnit.between(this._getShownDates()[0] ?? this._getDate(), this._getDate());
    },

    _fromLocal(date: Date): UniversalDate {
      return this._oUnit.fromLocal(date, this.getPrimaryCalendarType());
    },

    _newUniversalDate(date: Date | UniversalDate): UniversalDate {
      return UniversalDate.getInstance(date, this.getPrimaryCalendarType());
    },

    _getLocale(): string {
      return String(Configuration.current.getFormatSettings().getFormatLocale());
    },

    _getLocaleData(): LocaleData {
      return LocaleData.getInstance(this._getLocale());
    },

    /** Whether a line above the cells names what they belong to. */
    _getShowHeader(): boolean {
      return this._getCalendar()?._getShowMonthHeader() ?? false;
    },

    /** @returns One of `dateSelection.State`. */
    _checkDateSelected(date: UniversalDate): number {
      return dateSelection.stateOf(this._getCalendar() ?? this, date, this._oUnit);
    },

    _getDateType(date: UniversalDate): DayType | undefined {
      const ranges = (this._getCalendar() ?? this).getSpecialDates();
      // The first match wins, so the order of `specialDates` decides where ranges overlap. Ranges
      // of type `None` are passed over.
      const range = ranges.find((one) => one.getType() !== "None" && dateSelection.stateIn(one, date, this._oUnit));
      return range && { type: range.getType(), tooltip: range.getTooltip_AsString() };
    },

    _checkDateEnabled(date: UniversalDate): boolean {
      const calendar = this._getCalendar();
      const type = this.getPrimaryCalendarType();
      // Outside a calendar only the years 1 to 9999 limit the cells.
      const min = calendar?._oMinDate ?? CalendarUtils.earliest(type);
      return this._oUnit.touches(date, min, calendar?._oMaxDate ?? CalendarUtils.latest(type));
    },

    onAfterRendering() {
      // Each rendering makes new cells, so the navigation is connected to them again.
      cellNavigation.connect(this, this._oItemNavigation, this._iColumns, this._getCurrentIndex());
    },

    getFocusDomRef(): HTMLElement | null {
      const root = this.getDomRef();
      // The renderer has to write one `.vekUiCalItem` for each shown date and in the same order,
      // or the focus lands on a wrong cell.
      return root?.querySelectorAll<HTMLElement>(".vekUiCalItem")[this._getCurrentIndex()] ?? root;
    },

    applyFocusInfo<This extends Element>(this: This, _info?: object): This {
      this.getFocusDomRef()?.focus({ preventScroll: true });
      return this;
    },

    _handleCellFocus(index: number, event?: ControlEvent): void {
      const date = this._getShownDates()[index];
      if (!date || !event) return;
      // A press must not turn the page before it has become a tap.
      const isPress = event.type === "mousedown" || event.type === "focusin";
      // Keys may ask for a date that is disabled or on another page, which a calendar then clamps
      // or turns to. A press counts here only for an enabled date of the grid's own; for others
      // `ontap` decides.
      if (!isPress || (this._checkDateEnabled(date) && this._isOwn(date))) this._requestFocus(date);
    },

    _isOwn(date: UniversalDate): boolean {
      // `_isKnown` comes first, so that a date in year 0 or 10000 is not passed on to
      // `checkDateFocusable`.
      return this._isKnown(date) && this.checkDateFocusable(CalendarUtils._createLocalDate(date, true));
    },

    _isKnown(date: UniversalDate): boolean {
      const year = date.getJSDate().getUTCFullYear();
      return year >= 1 && year <= 9999;
    },

    _requestFocus(date: UniversalDate): void {
      const otherMonth = !this._isOwn(date);
      // A date that is not the grid's own leaves `_oDate` alone; moving there is up to whoever
      // listens to `focus`.
      if (!otherMonth) this._oDate = date;
      this.fireFocus({ date: CalendarUtils._createLocalDate(date, true), otherMonth });
    },

    ontap(event: ControlEvent): void {
      const index = this._oItemNavigation.getItemDomRefs().findIndex((cell) => cell.contains(event.target));
      // A tap beside the cells gives index -1, hence no date, and is left unmarked.
      const date = this._getShownDates()[index];
      if (!date || !this._checkDateEnabled(date)) return;
      event.setMarked();
      // The focus moves first, so a calendar has already turned to the date's page when the
      // selection is changed and drawn.
      this._requestFocus(date);

      const calendar = this._getCalendar();
      dateSelection.pick(calendar ?? this, date, this._oUnit, CalendarUtils._createLocalDate(date, true));
      // A new selection can change cells in the other grids of the calendar too, so all of them
      // are redrawn before `select` is fired.
      for (const grid of calendar?._getGrids() ?? [this]) grid._redraw();
      this.fireSelect();
    },

    onvekselect(event: ControlEvent): void {
      // Stops the browser's own response to the key; the choice then takes the same path as a tap.
      event.preventDefault();
      this.ontap(event);
    },

    exit() {
      this._oItemNavigation.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.calendar.DateCells": DateCells;
  }
}

export default DateCells;
