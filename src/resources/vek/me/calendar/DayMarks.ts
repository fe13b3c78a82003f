import type Calendar from "../Calendar";
import library from "../library";
import days, { type Day } from "./days";

const SELECTED = "vekMeCalendarSelected";

/** The members of a calendar that mark days. A mark is a style class, kept by day whether that is shown or not. */
export default {
  getSelectedDates(this: Calendar): string[] {
    return Object.keys(this._oDatesClasses).filter((day) => this._isSelected(day));
  },

  _isSelected(this: Calendar, day: string): boolean {
    return this._oDatesClasses[day]?.includes(SELECTED) ?? false;
  },

  /** @param dates Its entries are replaced by their date strings. */
  toggleDatesSelection(this: Calendar, dates: Day[], isSelected: boolean): void {
    this._toggleDatesStyleClass(dates, SELECTED, isSelected);
  },

  toggleDatesType(this: Calendar, dates: Day[], type: VekTypes["vek.me.CalendarEventType"], hasType: boolean): void {
    this._toggleDatesStyleClass(dates, `vekMeCalendar${type}`, hasType);
  },

  /** Both ends are included, and may come in any order. */
  toggleDatesRangeSelection(this: Calendar, from: string | Date, to: string | Date, isSelected: boolean): void {
    this._toggleDatesRangeStyleClass(from, to, SELECTED, isSelected);
  },

  unselectAllDates(this: Calendar): void {
    this._removeStyleClassOfAllDates(SELECTED);
  },

  removeTypesOfAllDates(this: Calendar): void {
    for (const type of Object.values(library.CalendarEventType))
      this._removeStyleClassOfAllDates(`vekMeCalendar${type}`);
  },

  _toggleDatesStyleClass(this: Calendar, dates: Day[], mark: string, add: boolean): void {
    for (const [index, given] of dates.entries()) {
      const date = days.from(given);
      if (!days.isValid(date)) continue;
      const day = days.toText(date);
      dates[index] = day;
      this._updateDatesWithClass(mark, day, add);
    }
    this._showMark(mark);
  },

  _toggleDatesRangeStyleClass(
    this: Calendar,
    from: string | Date,
    to: string | Date,
    mark: string,
    add: boolean,
  ): void {
    if (![from, to].every((end) => typeof end === "string" || end instanceof Date)) return;
    const [first, last] = [days.from(from), days.from(to)].sort((one, other) => one.getTime() - other.getTime());
    if (!days.isValid(first) || !days.isValid(last)) return;
    this._toggleDatesStyleClass(days.series(first, days.between(first, last) + 1), mark, add);
  },

  _removeStyleClassOfAllDates(this: Calendar, mark: string): void {
    for (const day of Object.keys(this._oDatesClasses)) this._updateDatesWithClass(mark, day, false);
    this._showMark(mark);
  },

  _updateDatesWithClass(this: Calendar, mark: string, day: string, add: boolean): void {
    const marks = new Set(this._oDatesClasses[day]);
    if (add) marks.add(mark);
    else marks.delete(mark);
    if (marks.size > 0) this._oDatesClasses[day] = [...marks];
    else delete this._oDatesClasses[day];
  },

  /** Brings the drawn days in line with what is kept. */
  _showMark(this: Calendar, mark: string): void {
    for (const cell of this._$interactiveDates ?? []) {
      const isMarked = this._oDatesClasses[days.ofCell(cell)]?.includes(mark) ?? false;
      cell.classList.toggle(mark, isMarked);
      if (mark === SELECTED && cell.role) cell.ariaPressed = String(isMarked);
    }
  },

  _showAllMarks(this: Calendar): void {
    for (const mark of new Set([SELECTED, ...Object.values(this._oDatesClasses).flat()])) this._showMark(mark);
  },
};
