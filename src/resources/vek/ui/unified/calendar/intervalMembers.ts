import type UniversalDate from "vek/ui/core/date/UniversalDate";
import log from "vek.util.log";
import script from "vek.util.script";
import CalendarBase from "./CalendarBase";
import CalendarUtils from "./CalendarUtils";
import type { Row } from "./rowMembers";

export interface IntervalState {
  _oUTCStartDate?: UniversalDate;
}

interface Interval extends CalendarBase, IntervalState {
  _currentUTCStart(): UniversalDate;
  _applyStartDate(start: UniversalDate, refocus?: boolean, noEvent?: boolean): void;
  _getStartWarnings(): { early: string; late: string };
  _mayMoveStartTo(start: UniversalDate): boolean;
}

const rowOf = (calendar: CalendarBase) => calendar._getGrids()[0] as Row;
const toLocal = (date: UniversalDate) => CalendarUtils._createLocalDate(date, true);

/** The start of the row whose last cell is the maximum. */
const latestStart = (calendar: CalendarBase) =>
  calendar._oUnit.add(calendar._oUnit.floor(calendar._oMaxDate), 1 - rowOf(calendar)._getCount());

function storeStart(calendar: Interval, local: Date): void {
  calendar._oUTCStartDate = calendar._fromLocal(local);
  rowOf(calendar).setStartDate(local);
  calendar.setProperty("startDate", local, true);
}

/** The members of the calendars that show one row of cells from a start date on. */
const common = {
  _currentUTCStart(this: CalendarBase): UniversalDate {
    this._getFocusedDate();
    return rowOf(this)._getStartDate();
  },

  /** Always one of the row's cells. A calendar without a start begins there. */
  _getFocusedDate(this: CalendarBase, force?: boolean): UniversalDate {
    const calendar = this as Interval;
    const focused = CalendarBase.prototype._getFocusedDate.call(calendar, force);
    if (!calendar._oUTCStartDate) calendar._applyStartDate(focused, false, true);
    else if (!calendar._getGridOf(focused)) calendar._setFocusedDate(rowOf(calendar)._getStartDate());
    return calendar._oFocusedDate as UniversalDate;
  },

  _getShownRange(this: CalendarBase, date: UniversalDate): [first: UniversalDate, last: UniversalDate] {
    const first = this._getGridOf(date) ? rowOf(this)._getStartDate() : date;
    return [first, this._oUnit.add(first, rowOf(this)._getCount() - 1)];
  },

  /** Moves the row, but not past the limits. */
  _applyStartDate(this: CalendarBase, wanted: UniversalDate, refocus?: boolean, noEvent?: boolean): void {
    const latest = this._clamp(latestStart(this));
    const start = CalendarUtils.clamp(wanted, this._oMinDate, latest);
    storeStart(this as Interval, toLocal(start));
    this._updateHeader(start);
    if (refocus) rowOf(this).setDate(this._getLocalFocusedDate());
    if (!noEvent) this.fireStartDateChange();
  },

  /** Moves the row so that the focus stays in its column. */
  _focusDateExtend(this: CalendarBase, date: UniversalDate, otherMonth: boolean, noEvent: boolean): boolean {
    const calendar = this as Interval;
    if (!otherMonth) return false;
    const column = calendar._oUnit.between(calendar._currentUTCStart(), calendar._getFocusedDate());
    const start = calendar._oUnit.add(date, -column);
    // The row gives the focus back as soon as it is drawn anew.
    calendar._setFocusedDate(date);
    rowOf(calendar)._oDate = date;
    calendar._applyStartDate(start, false, true);
    return !noEvent;
  },

  _pageCells(this: CalendarBase, direction: number): void {
    const calendar = this as Interval;
    const distance = direction * rowOf(calendar)._getCount();
    const start = calendar._oUnit.add(calendar._currentUTCStart(), distance);
    const focused = calendar._clamp(calendar._oUnit.add(calendar._getFocusedDate(), distance));
    calendar._setFocusedDate(focused);
    rowOf(calendar)._oDate = focused;
    calendar._applyStartDate(start, true);
  },

  _setMinMaxDateExtend(this: CalendarBase): void {
    const calendar = this as Interval;
    const start = calendar._oUTCStartDate;
    const latest = latestStart(calendar);
    if (start && start < calendar._oMinDate) {
      log.warning(calendar._getStartWarnings().early, String(calendar));
      calendar._applyStartDate(calendar._oMinDate, true, true);
    } else if (start && start > latest && calendar._mayMoveStartTo(latest)) {
      log.warning(calendar._getStartWarnings().late, String(calendar));
      calendar._applyStartDate(latest, true, true);
    }
  },

  _hasPickerPopup(this: CalendarBase): boolean {
    return this.getProperty("pickerPopup");
  },

  /** After the number of cells has changed. */
  _updateRow(this: CalendarBase): void {
    this._renderMonth();
    this.getDomRef()?.classList.toggle("vekUiCalIntHead", this._getShowMonthHeader());
  },

  /** The years that a picker has room for over the row. */
  _getYearsInPlace(this: CalendarBase): number {
    return Math.max(1, Math.min(Math.floor(rowOf(this)._getCount() / 2), 20));
  },
};

/** For rows of months and of hours; a row of days has stricter rules of its own. */
const freeStart = {
  /** Doesn't keep the row within the limits, and fires nothing. */
  setStartDate<This>(this: This, date?: Date | null): This {
    const calendar = this as Interval;
    if (script.equal(CalendarUtils.checkDate(date, calendar), calendar.getProperty("startDate"))) return this;
    storeStart(calendar, date as Date);
    calendar._renderMonth();
    return this;
  },

  _getStartWarnings: (): { early: string; late: string } => ({
    early: "start date < minDate -> minDate set as start date",
    late: "end date > maxDate -> maxDate set as end date",
  }),

  /** Where the limits leave no room for the whole row, it stays. */
  _mayMoveStartTo(this: CalendarBase, start: UniversalDate): boolean {
    return start >= this._oMinDate;
  },
};

export default { common, freeStart };
