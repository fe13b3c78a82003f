/*
 * Keeps a row of cells tied to its start date, from which the shown dates and the range check are
 * derived. The start is stored in `_oUTCStartDate`, floored to the row's unit, and `_getDate`
 * falls back to it when the focused date is outside the row. Moving past an edge doesn't shift the
 * row: it fires a focus event and leaves the move to whoever listens.
 */
import type { VekEvent } from "vek/ui/base/Event";
import type UniversalDate from "vek/ui/core/date/UniversalDate";
import type { ControlEvent } from "vek.util.events";
import CalendarUtils from "./CalendarUtils";
import cellNavigation from "./cellNavigation";
import DateCells from "./DateCells";

export interface RowState {
  _oUTCStartDate?: UniversalDate;
  /** While the row moves to another start, no cell counts as shown. */
  _bNoRangeCheck?: boolean;
}

export interface Row extends DateCells, RowState {
  _getCount(): number;
  _getStartDate(): UniversalDate;
  setStartDate(date: Date): unknown;
}

/**
 * The range is half open: in a row of 7 days from 3 May, 9 May has index 6 and is held, 10 May has
 * index 7 and isn't.
 */
function holds(row: Row, date: UniversalDate): boolean {
  const index = row._oUnit.between(row._getStartDate(), date);
  return index >= 0 && index < row._getCount();
}

/** The members of the grids that are one row of cells from a start date on. */
const rowMembers = {
  setStartDate<This>(this: This, date?: Date | null): This {
    const row = this as Row;
    const start = row._fromLocal(CalendarUtils.checkDate(date, row));
    // Must be compared before the new start is stored, as `_getStartDate` reads that field.
    const hasMoved = start.getTime() !== row._getStartDate().getTime();
    row.setProperty("startDate", date, true);
    row._oUTCStartDate = start;
    if (!hasMoved || !row.getDomRef()) return this;
    // With the flag set, `displayDate` skips its check and `checkDateFocusable` refuses every
    // date. It is reset even after an error, or no date would be focusable afterwards.
    row._bNoRangeCheck = true;
    try {
      row.displayDate(CalendarUtils._createLocalDate(row._getDate(), true));
    } finally {
      row._bNoRangeCheck = false;
    }
    return this;
  },

  _getStartDate(this: DateCells & RowState): UniversalDate {
    // A row without a start begins at the current moment's unit; the result is stored, so later
    // calls keep to it.
    const start = this._oUTCStartDate ?? this._fromLocal(new Date());
    // The calendar type may have changed since.
    this._oUTCStartDate = this._oUnit.floor(this._newUniversalDate(start));
    return this._oUTCStartDate;
  },

  /** The start stands in for a date that the row has left behind. */
  _getDate(this: DateCells): UniversalDate {
    const row = this as Row;
    // `_oDate` itself isn't changed here, so it counts again once the row returns to it.
    return row._oDate && holds(row, row._oDate) ? row._oDate : row._getStartDate();
  },

  _getShownDates(this: DateCells): UniversalDate[] {
    const row = this as Row;
    return row._oUnit.series(row._getStartDate(), row._getCount());
  },

  checkDateFocusable(this: DateCells, date: Date): boolean {
    const row = this as Row;
    return holds(row, row._fromLocal(CalendarUtils.checkDate(date, row))) && !row._bNoRangeCheck;
  },

  displayDate<This>(this: This, date: Date): This {
    const row = this as Row;
    if (!row._bNoRangeCheck && !row.checkDateFocusable(date))
      throw new Error(`Date must be in visible date range; ${row}`);
    DateCells.prototype.displayDate.call(row, date);
    return this;
  },

  _handleBorderReached(this: DateCells, border: VekEvent): void {
    const row = this as Row;
    const event: ControlEvent = border.getParameter("event");
    if (!event?.type) return;
    // In a row of 7 days a page key leads 7 days on from the current date, another key 1 day.
    const date = row._oUnit.add(
      row._getDate(),
      cellNavigation.directionOf(event) * (cellNavigation.isPageKey(event) ? row._getCount() : 1),
    );
    row.fireFocus({ date: CalendarUtils._createLocalDate(date, true), otherMonth: true });
  },
};

export default rowMembers;
