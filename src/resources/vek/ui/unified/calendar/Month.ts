/*
 * Works out which days a month grid shows and keeps the weekday names short enough to fit. Each
 * rendering starts with the abbreviated names, measures them once they are drawn, and rewrites
 * them in place as narrow ones if one is cut off. Keys that lead past the border of the grid are
 * turned into a target date and passed on as a focus request.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import type { CalendarName } from "vek/ui/core/date/calendars";
import type UniversalDate from "vek/ui/core/date/UniversalDate";
import DateFormat from "vek/ui/core/format/DateFormat";
import type { ControlEvent } from "vek.util.events";
import CalendarUtils from "./CalendarUtils";
import cellNavigation from "./cellNavigation";
import DateCells from "./DateCells";
import units from "./units";

interface Month extends Declared<typeof Month> {
  _oFormatYyyymmdd: DateFormat;
  _oFormatSecondaryLong?: DateFormat;
  /**
   * The result of the last measurement; false takes effect only while _bNamesLengthChecked is
   * true.
   */
  _bLongWeekDays: boolean;
  _bNamesLengthChecked: boolean;
}

/** The days of one month, in weeks. */
const Month = defineClass("vek.ui.unified.calendar.Month").extends(
  DateCells,
  {
    library: "vek.ui.unified",
    properties: {
      /** 0 is Sunday; -1 leaves it to the locale. */
      firstDayOfWeek: { type: "int", group: "Appearance", defaultValue: -1 },
      /** Weekdays; without them the locale's weekend. */
      nonWorkingDays: { type: "int[]", group: "Appearance", defaultValue: null },
      secondaryCalendarType: { type: "vek.ui.core.CalendarType", group: "Appearance", defaultValue: null },
    },
  },
  {
    init() {
      DateCells.prototype.init.call(this);
      this._oUnit = units.Day;
      this._iColumns = 7;
      this._bLongWeekDays = true;
      this._bNamesLengthChecked = false;
      this._oFormatYyyymmdd = DateFormat.getInstance({ pattern: "yyyyMMdd", calendarType: "Gregorian" });
    },

    checkDateFocusable(date: Date): boolean {
      // Zero months apart means the same month, so the grid's days from neighbouring months are
      // refused.
      return units.Month.between(this._getDate(), this._fromLocal(CalendarUtils.checkDate(date, this))) === 0;
    },

    _getShownDates(): UniversalDate[] {
      return this._getWeeksOf(this._getDate());
    },

    /** The days of all weeks that the date's month touches. */
    _getWeeksOf(date: UniversalDate): UniversalDate[] {
      const first = units.Month.floor(date);
      // Steps back to the start of the week. A first on Sunday (0) with weeks from Monday (1)
      // gives (0 - 1 + 7) % 7 = 6 days; adding 7 keeps the remainder from going negative.
      const start = units.Day.add(first, -((first.getUTCDay() - this._getFirstDayOfWeek() + 7) % 7));
      // Rounds up to whole weeks: 6 days before and 31 in the month are 37, which makes 42 cells.
      return units.Day.series(start, Math.ceil(units.Day.between(start, units.Month.next(date)) / 7) * 7);
    },

    _getFirstDayOfWeek(): number {
      const day = this.getFirstDayOfWeek();
      // Any value outside 0 to 6 falls back to the locale, not just -1.
      return day >= 0 && day <= 6 ? day : this._getLocaleData().getFirstDayOfWeek();
    },

    /** The weekday of the first column. */
    _getFirstWeekDay(): number {
      return this._getFirstDayOfWeek();
    },

    _getNonWorkingDays(): number[] | undefined {
      return this.getNonWorkingDays() ?? undefined;
    },

    _getSecondaryCalendarType(): CalendarName | undefined {
      const type = this.getSecondaryCalendarType();
      return type && type !== this.getPrimaryCalendarType() ? type : undefined;
    },

    _getFormatLong(): DateFormat {
      return DateFormat.getInstance({ style: "long", calendarType: this.getPrimaryCalendarType() });
    },

    /** Sunday first. */
    _getShortDayNames(): string[] {
      const width = this._bLongWeekDays || !this._bNamesLengthChecked ? "abbreviated" : "narrow";
      return this._getLocaleData().getDaysStandAlone(width);
    },

    onBeforeRendering() {
      const calendarType = this._getSecondaryCalendarType();
      this._oFormatSecondaryLong = calendarType && DateFormat.getInstance({ style: "long", calendarType });
      // Without this reset, names once found too long would stay narrow even after the cells have
      // grown wider.
      this._bNamesLengthChecked = false;
    },

    onAfterRendering() {
      DateCells.prototype.onAfterRendering.call(this);
      // One name that is cut off shortens them all. With no name nodes the result is true.
      this._bLongWeekDays = this._getNameNodes().every((node) => node.scrollWidth <= node.clientWidth);
      // Has to be set before the names are rewritten, or _getShortDayNames would still return the
      // abbreviated ones.
      this._bNamesLengthChecked = true;
      if (!this._bLongWeekDays) this._renderHeader();
    },

    _getNameNodes(): Element[] {
      return [...(this.getDomRef()?.querySelectorAll(".vekUiCalWH, .vekUiCalDayName") ?? [])];
    },

    /** Brings the names above the days up to date in place. */
    _renderHeader(): void {
      const names = this._getShortDayNames();
      const wideNames = this._getLocaleData().getDaysStandAlone("wide");
      for (const [index, node] of this._getNameNodes().entries()) {
        // Wraps around the week: with a first weekday of 3, the node at index 5 gets (5 + 3) % 7 =
        // 1, Monday.
        const weekday = (index + this._getFirstWeekDay()) % 7;
        node.textContent = names[weekday];
        if (node.ariaLabel) node.ariaLabel = wideNames[weekday];
      }
    },

    _handleBorderReached(border: VekEvent): void {
      const event: ControlEvent = border.getParameter("event");
      const isVertical = cellNavigation.isVertical(event);
      const unit = cellNavigation.isPageKey(event) ? units.Month : units.Day;
      // With the day as unit, a vertical key goes to the same weekday a week on or back.
      this._requestFocus(unit.add(this._getDate(), cellNavigation.directionOf(event) * (isVertical ? 7 : 1)));
    },

    /** Shift with a page key moves by a year. */
    onvekpageupmodifiers(event: ControlEvent): void {
      if (!event.shiftKey) return;
      event.preventDefault();
      event.setMarked();
      this._requestFocus(units.Year.add(this._getDate(), cellNavigation.directionOf(event)));
    },

    onvekpagedownmodifiers(event: ControlEvent): void {
      // The direction is read from the event, so one handler serves both keys.
      this.onvekpageupmodifiers(event);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.calendar.Month": Month;
  }
}

export default Month;
