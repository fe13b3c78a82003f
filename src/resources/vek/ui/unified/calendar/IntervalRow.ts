import type UniversalDate from "vek/ui/core/date/UniversalDate";
import log from "vek.util.log";
import script from "vek.util.script";
import CalendarBase from "./CalendarBase";
import CalendarUtils from "./CalendarUtils";
import type { Row } from "./rowMembers";

/** What happens to a row that new limits leave outside. */
export interface LimitRules {
  earlyWarning: string;
  lateWarning: string;
  /** Where the limits leave no room for the whole row. */
  staysWithoutRoom: boolean;
}

/** For rows of months and of hours. */
const USUAL_RULES: LimitRules = {
  earlyWarning: "start date < minDate -> minDate set as start date",
  lateWarning: "end date > maxDate -> maxDate set as end date",
  staysWithoutRoom: true,
};

/** Where the one row of cells of an interval calendar starts, and how it moves. */
export default class IntervalRow {
  private start?: UniversalDate;

  constructor(
    private readonly calendar: CalendarBase,
    private readonly rules = USUAL_RULES,
  ) {}

  private get row(): Row {
    return this.calendar._getGrids()[0] as Row;
  }

  /** The start of the row whose last cell is the maximum. */
  private get latestStart(): UniversalDate {
    const { _oUnit: unit, _oMaxDate: max } = this.calendar;
    return unit.add(unit.floor(max), 1 - this.row._getCount());
  }

  getStart(): UniversalDate {
    this.getFocusedDate();
    return this.row._getStartDate();
  }

  /** Always one of the row's cells. A calendar without a start begins there. */
  getFocusedDate(force?: boolean): UniversalDate {
    const { calendar } = this;
    const focused = CalendarBase.prototype._getFocusedDate.call(calendar, force);
    if (!this.start) this.moveTo(focused, false, true);
    else if (!calendar._getGridOf(focused)) calendar._setFocusedDate(this.row._getStartDate());
    return calendar._oFocusedDate as UniversalDate;
  }

  getShownRange(date: UniversalDate): [first: UniversalDate, last: UniversalDate] {
    const first = this.calendar._getGridOf(date) ? this.row._getStartDate() : date;
    return [first, this.calendar._oUnit.add(first, this.row._getCount() - 1)];
  }

  /** Doesn't keep the row within the limits, and fires nothing. */
  setStart(date?: Date | null): void {
    const { calendar } = this;
    const start = CalendarUtils.checkDate(date, calendar);
    if (script.equal(start, calendar.getProperty("startDate"))) return;
    this.store(start);
    calendar._renderMonth();
  }

  /** Moves the row, but not past the limits. */
  moveTo(wanted: UniversalDate, refocus?: boolean, noEvent?: boolean): void {
    const { calendar } = this;
    const start = CalendarUtils.clamp(wanted, calendar._oMinDate, calendar._clamp(this.latestStart));
    this.store(CalendarUtils._createLocalDate(start, true));
    calendar._updateHeader(start);
    if (refocus) this.row.setDate(calendar._getLocalFocusedDate());
    if (!noEvent) calendar.fireStartDateChange();
  }

  private store(local: Date): void {
    this.start = this.calendar._fromLocal(local);
    this.row.setStartDate(local);
    this.calendar.setProperty("startDate", local, true);
  }

  /** Moves the row so that the focus stays in its column. @returns Whether the caller has to tell of the move. */
  followFocus(date: UniversalDate, isOutside: boolean, noEvent: boolean): boolean {
    if (!isOutside) return false;
    const unit = this.calendar._oUnit;
    const column = unit.between(this.getStart(), this.getFocusedDate());
    this.focus(date);
    this.moveTo(unit.add(date, -column), false, true);
    return !noEvent;
  }

  page(direction: number): void {
    const unit = this.calendar._oUnit;
    const distance = direction * this.row._getCount();
    const start = unit.add(this.getStart(), distance);
    this.focus(this.calendar._clamp(unit.add(this.getFocusedDate(), distance)));
    this.moveTo(start, true);
  }

  private focus(date: UniversalDate): void {
    this.calendar._setFocusedDate(date);
    // The row gives the focus back as soon as it is drawn anew.
    this.row._oDate = date;
  }

  keepWithinLimits(): void {
    const { calendar, start, rules, latestStart: latest } = this;
    if (!start) return;
    if (start < calendar._oMinDate) {
      log.warning(rules.earlyWarning, String(calendar));
      this.moveTo(calendar._oMinDate, true, true);
    } else if (start > latest && !(rules.staysWithoutRoom && latest < calendar._oMinDate)) {
      log.warning(rules.lateWarning, String(calendar));
      this.moveTo(latest, true, true);
    }
  }

  onCountChange(): void {
    const { calendar } = this;
    calendar._renderMonth();
    calendar.getDomRef()?.classList.toggle("vekUiCalIntHead", calendar._getShowMonthHeader());
  }

  /** The years that a picker has room for over the row. */
  get yearsInPlace(): number {
    return Math.max(1, Math.min(Math.floor(this.row._getCount() / 2), 20));
  }

  hasPickerPopup(): boolean {
    return this.calendar.getProperty("pickerPopup");
  }
}
