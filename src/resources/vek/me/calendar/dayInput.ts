/*
 * Turns taps, drags and keys on the drawn days into selections and events of the calendar.
 * `_prepareCells` has to run on the drawn cells first: it disables some and sets the one tab stop,
 * and the handlers then ignore disabled cells through `cellAround`. A drag keeps its two ends in
 * `_$fromDate` and `_$toDate` from touch start to touch end, and ends in the same range selection
 * as two taps in RANGE mode.
 */
import jQuery from "vek/ui/thirdparty/jquery";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import type Calendar from "../Calendar";
import days from "./days";

const CELLS = ".vekMeCalendarMonthDays > .vekMeCalendarMonthDay";
const HIGHLIGHT = "vekMeCalendarHighlight";

/** The members of a calendar that let the user pick days: by tap, by dragging and by keys. */
export default {
  /** Sorts the drawn days into those that take marks and input, and those that don't. */
  _prepareCells(this: Calendar): void {
    const selectors = this.getDisabledWeekDays().map((weekDay) => `.vekMeCalendarWeekDay${weekDay}`);
    if (this._getMonthCount() > 1) selectors.push(".vekMeCalendarDayNotInCurrentMonth");
    const isLeftOut = (cell: HTMLElement) => selectors.some((selector) => cell.matches(selector));
    const cells = this.$().find(CELLS);
    const disabledDates = new Set(this.getDisabledDates());
    for (const cell of cells) {
      if (!isLeftOut(cell) && !disabledDates.has(days.ofCell(cell))) continue;
      cell.style.pointerEvents = "none";
      cell.ariaDisabled = "true";
    }
    // Dates disabled one by one stay in this set, unlike disabled week days, so code that wants
    // enabled cells must filter again, as `moveFocus` does.
    this._$interactiveDates = cells.filter((_, cell) => !isLeftOut(cell));
    const enabled = cells.toArray().filter(isEnabled);
    // Just one day can be reached by the tab key: the current date if it is enabled, else the
    // first enabled day.
    setTabStop(this, enabled.find((cell) => days.ofCell(cell) === this.getCurrentDate()) ?? enabled[0]);
  },

  ontap(this: Calendar, event: ControlEvent): void {
    this._gestureSelect(event);
  },

  onvekselect(this: Calendar, event: ControlEvent): void {
    if (!cellAround(this, event.target)) return;
    event.preventDefault();
    this._gestureSelect(event);
  },

  _gestureSelect(this: Calendar, event: ControlEvent): void {
    const cell = cellAround(this, event.target);
    if (!cell) return;
    event.setMarked();
    const date = days.ofCell(cell);
    // Read before anything is cleared; otherwise a second tap on the selected day in SINGLE mode
    // would select it again instead of clearing it.
    const didSelect = !this._oMarks.isSelected(date);
    const mode = this.getSelectionMode();
    // In RANGE mode the first tap selects one day, the second completes the range and fires
    // `changeRange` instead of `tapOnDate`, and a third clears the range and starts over.
    if (mode === "SINGLE" || (mode === "RANGE" && this.getSelectedDates().length > 1)) this.unselectAllDates();
    const selected = this.getSelectedDates();
    if (mode === "RANGE" && selected.length === 1) {
      selectRange(this, selected[0], date);
      return;
    }
    this.toggleDatesSelection([date], didSelect);
    this.fireTapOnDate({ didSelect, date });
  },

  ontouchstart(this: Calendar, event: ControlEvent): void {
    // Touches have no `button` and the main mouse button is 0, so both may start a drag, while
    // other buttons may not.
    const canDrag = !this.getSwipeToNavigate() && this.getSelectionMode() === "MULTIPLE" && !event.button;
    const cell = canDrag ? cellAround(this, event.target) : null;
    this.ontouchcancel();
    this._$fromDate = cell ? jQuery(cell) : null;
  },

  ontouchmove(this: Calendar, event: ControlEvent): void {
    if (!this._$fromDate) return;
    event.stopPropagation();
    event.preventDefault();
    const point = event.touches?.[0];
    // A touch keeps the element on which it began as its target, so the day under the finger has
    // to be found by its coordinates.
    const cell = cellAround(this, point ? document.elementFromPoint(point.clientX, point.clientY) : event.target);
    this._$toDate?.removeClass(HIGHLIGHT);
    // Away from enabled days the last day reached remains the end of the range.
    this._$toDate = cell ? jQuery(cell) : (this._$toDate ?? this._$fromDate);
    this._$toDate.add(this._$fromDate).addClass(HIGHLIGHT);
  },

  ontouchend(this: Calendar, event: ControlEvent): void {
    // Both ends are taken first, since `ontouchcancel` sets the fields to null.
    const [from, to] = [this._$fromDate?.[0], this._$toDate?.[0]];
    this.ontouchcancel();
    // A finger that has only trembled on one day is a tap, which follows.
    if (!from || !to || from === to) return;
    event.stopPropagation();
    event.preventDefault();
    selectRange(this, days.ofCell(from), days.ofCell(to));
  },

  ontouchcancel(this: Calendar): void {
    for (const end of [this._$fromDate, this._$toDate]) end?.removeClass(HIGHLIGHT);
    this._$fromDate = this._$toDate = null;
  },

  onveknext(this: Calendar, event: ControlEvent): void {
    moveFocus(this, event, event.keyCode === KeyCodes.ARROW_DOWN ? this._getDaysPerRow() : 1);
  },

  onvekprevious(this: Calendar, event: ControlEvent): void {
    moveFocus(this, event, event.keyCode === KeyCodes.ARROW_UP ? -this._getDaysPerRow() : -1);
  },

  onfocusin(this: Calendar, event: ControlEvent): void {
    const cell = cellAround(this, event.target);
    if (cell) setTabStop(this, cell);
  },

  getFocusDomRef(this: Calendar): HTMLElement | null {
    return this.getDomRef()?.querySelector(`${CELLS}[tabindex="0"]`) ?? null;
  },
};

const isEnabled = (cell: HTMLElement) => cell.style.pointerEvents !== "none";

/**
 * Gives null for disabled days and for days outside this calendar, which a drag can reach.
 */
function cellAround(calendar: Calendar, node: Element | null): HTMLElement | null {
  const cell = node?.closest<HTMLElement>(CELLS);
  return cell && calendar.getDomRef()?.contains(cell) && isEnabled(cell) ? cell : null;
}

function selectRange(calendar: Calendar, fromDate: string, toDate: string): void {
  calendar.toggleDatesRangeSelection(fromDate, toDate, true);
  calendar.fireChangeRange({ fromDate, toDate });
}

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
  // From the 10th with step 7, the 17th is 7 / 7 = 1 step away and the 24th 2 steps; if the 17th
  // is disabled, the 24th is taken. Going back, both numbers are negative and the quotient is
  // positive again.
  const isOnTheWay = (cell: HTMLElement) => {
    const steps = days.between(start, days.from(days.ofCell(cell))) / step;
    return steps > 0 && Number.isInteger(steps);
  };
  // Takes the nearest match, which relies on cells in date order. Focusing it moves the tab stop
  // through `onfocusin`; without a match the focus stays.
  (step > 0 ? cells.find(isOnTheWay) : cells.findLast(isOnTheWay))?.focus();
}
