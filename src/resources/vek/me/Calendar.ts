/*
 * Defines a calendar control that is paged by arrows or swipes and whose days are picked by tap,
 * drag or keys. The day in _oInternalDate decides what is shown, and setCurrentDate replaces it.
 * After each rendering _prepareCells disables some of the drawn cells and collects those that take
 * part in _$interactiveDates, which the DayMarks object reads through a callback. Gestures find
 * their cell with cellAround, turn it into a date string, change the marks and then fire an event.
 */
import mobileLibrary from "vek/m/library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import defineGetters from "vek/ui/base/defineGetters";
import forwardsTo from "vek/ui/base/forwardsTo";
import Configuration from "vek/ui/core/Configuration";
import Control from "vek/ui/core/Control";
import type UniversalDate from "vek/ui/core/date/UniversalDate";
import Icon from "vek/ui/core/Icon";
import IconPool from "vek/ui/core/IconPool";
import type Locale from "vek/ui/core/Locale";
import LocaleData from "vek/ui/core/LocaleData";
import jQuery from "vek/ui/thirdparty/jquery";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import log from "vek.util.log";
import CalendarDate from "./CalendarDate";
import DayMarks from "./calendar/DayMarks";
import days, { type Day } from "./calendar/days";
import getText from "./getText";
import "./library";

/**
 * Merges with the methods that defineClass derives from the metadata, and adds the fields that
 * init fills. The constant of the same name further down is the value; this is the type.
 */
interface Calendar extends Declared<typeof calendarClass> {
  _oInternalDate: CalendarDate;
  _oPrevBtn: Icon;
  _oNextBtn: Icon;
  _oMarks: DayMarks;
  readonly _oDatesClasses: DayMarks["classes"];
  /** The drawn days that show marks. */
  _$interactiveDates: JQuery | null;
  /** The ends of the drag that is going on. */
  _$fromDate: JQuery | null;
  _$toDate: JQuery | null;
  _oLocale: Locale;
  _oLocaleData: LocaleData;
  _bRtl: boolean;
}

const toMarks = forwardsTo<DayMarks>("_oMarks");

const CELLS = ".vekMeCalendarMonthDays > .vekMeCalendarMonthDay";
const HIGHLIGHT = "vekMeCalendarHighlight";

const calendarClass = defineClass("vek.me.Calendar").extends(
  Control,
  {
    library: "vek.me",
    properties: {
      /** The day that the display is built around. */
      currentDate: { type: "string", group: "Data" },
      /** The names of the week days, Sunday first. */
      days: { type: "string[]", group: "Data" },
      months: { type: "string[]", group: "Data" },
      /** One row of `weeksPerRow` weeks instead of months. */
      singleRow: { type: "boolean", group: "Appearance", defaultValue: false },
      monthsToDisplay: { type: "int", group: "Appearance", defaultValue: 1 },
      monthsPerRow: { type: "int", group: "Appearance", defaultValue: 1 },
      weeksPerRow: { type: "int", group: "Appearance", defaultValue: 1 },
      /** The week day that starts a row; 0 is Sunday. */
      firstDayOffset: { type: "int", group: "Appearance", defaultValue: 0 },
      /** In pixels; 0 leaves it to the theme. */
      dayHeight: { type: "int", group: "Appearance", defaultValue: 0 },
      dayWidth: { type: "int", group: "Appearance", defaultValue: 0 },
      hideNavControls: { type: "boolean", group: "Appearance", defaultValue: false },
      hideMonthTitles: { type: "boolean", group: "Appearance", defaultValue: false },
      selectionMode: { type: "vek.me.CalendarSelectionMode", group: "Behavior", defaultValue: "SINGLE" },
      /** Another way to say `selectionMode`. */
      enableMultiselection: { type: "boolean", group: "Behavior", defaultValue: false },
      /** Swipes turn the page; dragging then selects nothing. */
      swipeToNavigate: { type: "boolean", group: "Behavior", defaultValue: false },
      disabledWeekDays: { type: "int[]", group: "Data", defaultValue: [] },
      disabledDates: { type: "string[]", group: "Data", defaultValue: [] },
      design: { type: "vek.me.CalendarDesign", group: "Appearance", defaultValue: "Approval" },
      width: { type: "vek.ui.core.CSSSize", group: "Dimension" },
    },
    events: {
      changeCurrentDate: { parameters: { currentDate: { type: "string" } } },
      /** The ends come in the order in which the user gave them. */
      changeRange: { parameters: { fromDate: { type: "string" }, toDate: { type: "string" } } },
      tapOnDate: { parameters: { didSelect: { type: "boolean" }, date: { type: "string" } } },
    },
  },
  {
    init() {
      this.setCurrentDate(null);
      const names = mobileLibrary.getLocaleData();
      this.setDays(names.getDays("abbreviated")).setMonths(names.getMonths("abbreviated"));
      this._oPrevBtn = this._createArrow("Previous", "navigation-left-arrow", () => this._gotoPrevious());
      this._oNextBtn = this._createArrow("Next", "navigation-right-arrow", () => this._gotoNext());
      // The marks get a function, not the list itself, because each rendering makes a new list.
      // Between renderings it yields an empty one.
      this._oMarks = new DayMarks(() => this._$interactiveDates ?? []);
      this._$interactiveDates = this._$fromDate = this._$toDate = null;
      this._oLocale = Configuration.current.getFormatSettings().getFormatLocale();
      this._oLocaleData = LocaleData.getInstance(this._oLocale);
      this._bRtl = Configuration.current.getRTL();
    },

    // The name serves twice: "Previous" gives the text key CALENDAR_PREVIOUS and the style class
    // vekMeCalendarPrevious.
    _createArrow(name: string, icon: string, press: () => void): Icon {
      const alt = getText(`CALENDAR_${name.toUpperCase()}`);
      const arrow = new Icon({ src: IconPool.getIconURI(icon), alt, useIconTooltip: false, press });
      arrow.addStyleClass(`vekMeCalendar${name}`).setParent(this);
      return arrow;
    },

    getCurrentDate(): string {
      return this._oInternalDate.toDateString();
    },

    /** Without a day it is today. A text that cannot be read changes nothing. */
    setCurrentDate(day?: string | null): Calendar {
      const date = new CalendarDate(day ? days.from(day) : undefined);
      // Checked before anything is stored, so that the internal date and the property change
      // together or not at all.
      if (!days.isValid(date.getDateObject())) return this;
      this._oInternalDate = date;
      return this.setProperty("currentDate", date.toDateString());
    },

    // Derived from selectionMode, so there is one truth for both properties. RANGE counts as false
    // here.
    getEnableMultiselection(): boolean {
      return this.getSelectionMode() === "MULTIPLE";
    },

    // Switching it off sets SINGLE, even if the mode was RANGE before.
    setEnableMultiselection(isEnabled?: boolean | null): Calendar {
      return this.setProperty("selectionMode", isEnabled ? "MULTIPLE" : "SINGLE", true);
    },

    // Styles the arrows directly. onAfterRendering calls it again with the stored value, so that
    // newly drawn arrows get the same display.
    setHideNavControls(isHidden?: boolean | null): Calendar {
      for (const arrow of [this._oPrevBtn, this._oNextBtn]) arrow.$().css("display", isHidden ? "none" : "");
      return this.setProperty("hideNavControls", isHidden, true);
    },

    // Hidden titles keep their room, unlike the arrows, which give theirs up.
    setHideMonthTitles(isHidden?: boolean | null): Calendar {
      const titles = this.$().find(".vekMeCalendarMonthName");
      titles.css("visibility", isHidden ? "hidden" : "");
      return this.setProperty("hideMonthTitles", isHidden, true);
    },

    setFirstDayOffset(weekDay?: number | null): Calendar {
      const count = this.getDays().length || 7;
      // The second remainder brings negative numbers into range: with seven days, -1 becomes 6 and
      // 9 becomes 2. Null and 0 pass through as they are.
      return this.setProperty("firstDayOffset", weekDay && ((weekDay % count) + count) % count);
    },

    // Four is the most that stays as given: 6 becomes 1, and 5 becomes 0, which _getDaysPerRow
    // counts as one week.
    setWeeksPerRow(weeks?: number | null): Calendar {
      return this.setProperty("weeksPerRow", weeks && weeks % 5);
    },

    /** @param dates Its entries are replaced by their date strings. */
    setDisabledDates(dates?: readonly Day[] | null): Calendar {
      // The texts are written into the caller's own array, which is then passed on, so a frozen
      // array with entries throws.
      return this.setProperty("disabledDates", dates && Object.assign(dates, dates.map(days.toText)));
    },

    onBeforeRendering() {
      // The cells drawn so far are about to be replaced, so no mark should be put on them any
      // more.
      this._$interactiveDates = null;
    },

    onAfterRendering() {
      // Has to come before showAll, because the marks reach the cells through the list that is
      // built here.
      this._prepareCells();
      this._oMarks.showAll();
      this.setHideNavControls(this.getHideNavControls());
    },

    // A single row counts as one month whatever monthsToDisplay says, so _prepareCells does not
    // leave out its days that belong to a neighbouring month.
    _getMonthCount(): number {
      return this.getSingleRow() ? 1 : Math.max(this.getMonthsToDisplay(), 1);
    },

    _getDaysPerRow(): number {
      return Math.max(this.getWeeksPerRow(), 1) * 7;
    },

    _getCalendarFirstDate(): UniversalDate {
      const current = this._oInternalDate.getCopyDateObject();
      if (this.getSingleRow()) return days.startOfWeek(current, this.getFirstDayOffset());
      log.error("You cannot use this method in a non single row calendar, returning current date.");
      return current;
    },

    /** @param weekDay 0 is Sunday. */
    isWeekend(weekDay: number): boolean {
      const [start, end] = [this._oLocaleData.getWeekendStart(), this._oLocaleData.getWeekendEnd()];
      // A weekend can run over the end of the week. From 6 to 0, the second test accepts Saturday
      // and Sunday; from 5 to 6, the first accepts Friday and Saturday.
      return start <= end ? start <= weekDay && weekDay <= end : weekDay >= start || weekDay <= end;
    },

    _checkLanguageRegion(language: string, region: string): boolean {
      return this._oLocale.getLanguage() === language && this._oLocale.getRegion() === region;
    },

    _getIntervalPattern(skeleton: string): string {
      return this._oLocaleData.getIntervalPattern(skeleton);
    },

    getSelectedDates: toMarks("getSelected"),
    toggleDatesSelection: toMarks("select"),
    toggleDatesRangeSelection: toMarks("selectRange"),
    toggleDatesType: toMarks("toggleType"),
    unselectAllDates: toMarks("unselectAll"),
    removeTypesOfAllDates: toMarks("removeTypes"),

    // With a right-to-left layout the two swipe directions change places.
    onswipeleft(): void {
      if (this.getSwipeToNavigate()) this[this._bRtl ? "_gotoPrevious" : "_gotoNext"]();
    },

    onswiperight(): void {
      if (this.getSwipeToNavigate()) this[this._bRtl ? "_gotoNext" : "_gotoPrevious"]();
    },

    _gotoPrevious(): void {
      this._turnPage(this.getSingleRow() ? "previousWeek" : "previousMonth");
    },

    _gotoNext(): void {
      this._turnPage(this.getSingleRow() ? "nextWeek" : "nextMonth");
    },

    // The event is fired here and not in setCurrentDate, so only paging by the user's arrows and
    // swipes reports a change, and by then the new day is already set.
    _turnPage(step: `${"previous" | "next"}${"Week" | "Month"}`): void {
      const currentDate = days.toText(this._oInternalDate[step]());
      this.setCurrentDate(currentDate).fireChangeCurrentDate({ currentDate });
    },

    // The user picks days by tap, by dragging and by keys

    /** Sorts the drawn days into those that take marks and input, and those that don't. */
    _prepareCells(): void {
      const selectors = this.getDisabledWeekDays().map((weekDay) => `.vekMeCalendarWeekDay${weekDay}`);
      // With several months shown, a day can appear in two of them. Leaving out the cells outside
      // their own month makes it count once.
      if (this._getMonthCount() > 1) selectors.push(".vekMeCalendarDayNotInCurrentMonth");
      const isLeftOut = (cell: HTMLElement) => selectors.some((selector) => cell.matches(selector));
      const cells = this.$().find(CELLS);
      const disabledDates = new Set(this.getDisabledDates());
      for (const cell of cells) {
        if (!isLeftOut(cell) && !disabledDates.has(days.ofCell(cell))) continue;
        // This style is also the flag that isEnabled reads, so taps, drags and arrow keys all pass
        // over the cell.
        cell.style.pointerEvents = "none";
        cell.ariaDisabled = "true";
      }
      // Single disabled dates stay in this list and can still show marks, though they take no
      // input. Disabled week days and left-out days of other months are not in it.
      this._$interactiveDates = cells.filter((_, cell) => !isLeftOut(cell));
      const enabled = cells.toArray().filter(isEnabled);
      // The current day is the tab stop if it is enabled, otherwise the first enabled day.
      setTabStop(this, enabled.find((cell) => days.ofCell(cell) === this.getCurrentDate()) ?? enabled[0]);
    },

    ontap(event: ControlEvent): void {
      this._gestureSelect(event);
    },

    onvekselect(event: ControlEvent): void {
      // Outside an enabled day the key keeps its default action.
      if (!cellAround(this, event.target)) return;
      event.preventDefault();
      this._gestureSelect(event);
    },

    // In RANGE mode the first tap selects one day and fires tapOnDate, the second selects up to
    // its day and fires changeRange, and a third clears the range and begins again.
    _gestureSelect(event: ControlEvent): void {
      const cell = cellAround(this, event.target);
      if (!cell) return;
      event.setMarked();
      const date = days.ofCell(cell);
      // Read before the selection is cleared. Otherwise a tap on the selected day in SINGLE mode
      // would select it again instead of removing it.
      const didSelect = !this._oMarks.isSelected(date);
      const mode = this.getSelectionMode();
      if (mode === "SINGLE" || (mode === "RANGE" && this.getSelectedDates().length > 1)) this.unselectAllDates();
      // Asked anew, since the line above may just have emptied the selection.
      const selected = this.getSelectedDates();
      if (mode === "RANGE" && selected.length === 1) {
        selectRange(this, selected[0], date);
        return;
      }
      this.toggleDatesSelection([date], didSelect);
      this.fireTapOnDate({ didSelect, date });
    },

    ontouchstart(event: ControlEvent): void {
      const canDrag = !this.getSwipeToNavigate() && this.getSelectionMode() === "MULTIPLE" && !event.button;
      const cell = canDrag ? cellAround(this, event.target) : null;
      // Ends a drag that got no touchend and clears its highlight. It also empties _$fromDate, so
      // it must run before the new start is stored.
      this.ontouchcancel();
      this._$fromDate = cell ? jQuery(cell) : null;
    },

    ontouchmove(event: ControlEvent): void {
      if (!this._$fromDate) return;
      event.stopPropagation();
      event.preventDefault();
      const point = event.touches?.[0];
      // A touch event keeps the element where the finger came down as its target, so the cell
      // under the finger is looked up by its position. A mouse event has no touches, and its
      // target will do.
      const cell = cellAround(this, point ? document.elementFromPoint(point.clientX, point.clientY) : event.target);
      this._$toDate?.removeClass(HIGHLIGHT);
      // Between cells the last one reached stays the end; before any was reached, the start itself
      // is the end.
      this._$toDate = cell ? jQuery(cell) : (this._$toDate ?? this._$fromDate);
      // The start gets the class again too, as the removal above takes it away when the finger had
      // returned to the start.
      this._$toDate.add(this._$fromDate).addClass(HIGHLIGHT);
    },

    ontouchend(event: ControlEvent): void {
      // Both ends are read first, because ontouchcancel empties the fields.
      const [from, to] = [this._$fromDate?.[0], this._$toDate?.[0]];
      this.ontouchcancel();
      // A finger that has only trembled on one day is a tap, which follows.
      if (!from || !to || from === to) return;
      event.stopPropagation();
      event.preventDefault();
      // Nothing is unselected here first, so days picked before the drag are left alone.
      selectRange(this, days.ofCell(from), days.ofCell(to));
    },

    ontouchcancel(): void {
      for (const end of [this._$fromDate, this._$toDate]) end?.removeClass(HIGHLIGHT);
      this._$fromDate = this._$toDate = null;
    },

    onveknext(event: ControlEvent): void {
      // Arrow down goes one row further, which is 14 days with two weeks in a row; the other keys
      // go one day.
      moveFocus(this, event, event.keyCode === KeyCodes.ARROW_DOWN ? this._getDaysPerRow() : 1);
    },

    onvekprevious(event: ControlEvent): void {
      moveFocus(this, event, event.keyCode === KeyCodes.ARROW_UP ? -this._getDaysPerRow() : -1);
    },

    // A day focused by pointer or key becomes the tab stop, so tabbing back into the calendar
    // returns to it.
    onfocusin(event: ControlEvent): void {
      const cell = cellAround(this, event.target);
      if (cell) setTabStop(this, cell);
    },

    // Null before the first rendering, and when no day is enabled.
    getFocusDomRef(): HTMLElement | null {
      return this.getDomRef()?.querySelector(`${CELLS}[tabindex="0"]`) ?? null;
    },

    exit() {
      this._oPrevBtn.destroy();
      this._oNextBtn.destroy();
      // From now on the marks' callback yields an empty list.
      this._$interactiveDates = this._$fromDate = this._$toDate = null;
    },

    // For apps' subclasses: the framework calls none of these

    _toggleDatesStyleClass: toMarks("toggle"),
    _toggleDatesRangeStyleClass: toMarks("toggleRange"),
    _removeStyleClassOfAllDates: toMarks("removeFromAll"),
    _updateDatesWithClass: toMarks("keep"),
  },
);

// A getter and not a field: a read goes to the marks themselves, so there is no second copy to
// keep in step.
defineGetters<Calendar>(calendarClass.prototype, { _oDatesClasses: (calendar) => calendar._oMarks.classes });

/** A touch calendar of months or of one row of weeks. It exchanges days as date strings: "Tue Jan 03 2017". */
const Calendar = Object.assign(calendarClass, {
  /** The day at noon. Throws for a text that is no date string. */
  parseDate: (text: string): Date => CalendarDate.parseFromToDateString(text, true).getJSDate(),
});

const isEnabled = (cell: HTMLElement) => cell.style.pointerEvents !== "none";

/**
 * Accepts an element inside a cell as well. The check for containment matters in a drag, where the
 * element under the finger may belong to another calendar on the page.
 */
function cellAround(calendar: Calendar, node: Element | null): HTMLElement | null {
  const cell = node?.closest<HTMLElement>(CELLS);
  return cell && calendar.getDomRef()?.contains(cell) && isEnabled(cell) ? cell : null;
}

/**
 * The ends are passed on unsorted: a tap on 10 January and then on 3 January reports the 10th as
 * fromDate.
 */
function selectRange(calendar: Calendar, fromDate: string, toDate: string): void {
  calendar.toggleDatesRangeSelection(fromDate, toDate, true);
  calendar.fireChangeRange({ fromDate, toDate });
}

/**
 * At most one cell can be reached by tab, and without a stop none can. Disabled cells in the list
 * are set to -1 as well.
 */
function setTabStop(calendar: Calendar, stop?: HTMLElement): void {
  for (const cell of calendar._$interactiveDates ?? []) cell.tabIndex = cell === stop ? 0 : -1;
}

/** Goes on by the same step over disabled days, as far as days are shown. */
function moveFocus(calendar: Calendar, event: ControlEvent, step: number): void {
  const from = cellAround(calendar, event.target);
  if (!from) return;
  event.preventDefault();
  event.setMarked();
  const start = days.from(days.ofCell(from));
  const cells = calendar._$interactiveDates?.toArray().filter(isEnabled) ?? [];
  const isOnTheWay = (cell: HTMLElement) => {
    // Keeps the days that lie a whole number of steps ahead in the step's direction. From 3
    // January with step 7, the 17th gives 2 and fits, while the 5th gives 2/7 and does not.
    const steps = days.between(start, days.from(days.ofCell(cell))) / step;
    return steps > 0 && Number.isInteger(steps);
  };
  // The cells are in the order drawn, so going back takes the last match, which is the nearest.
  // Without a match the focus stays, and no page is turned.
  (step > 0 ? cells.find(isOnTheWay) : cells.findLast(isOnTheWay))?.focus();
}

declare global {
  interface VekTypes {
    "vek.me.Calendar": Calendar;
  }
}

export default Calendar;
