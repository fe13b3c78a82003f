/*
 * Holds the views of one planning calendar and up to three interval calendars, for hours, days and
 * months. `show` picks the calendar for a view, sets its number of intervals and brings the rows
 * to the same scale; `scale` does this for a single row that comes later. What the user does in an
 * interval calendar goes to the planning calendar, which follows the start date or fires
 * `intervalSelect`.
 */
import Item from "vek/ui/core/Item";
import CalendarDateInterval from "vek/ui/unified/CalendarDateInterval";
import CalendarMonthInterval from "vek/ui/unified/CalendarMonthInterval";
import CalendarTimeInterval from "vek/ui/unified/CalendarTimeInterval";
import CalendarUtils from "vek/ui/unified/calendar/CalendarUtils";
import units from "vek/ui/unified/calendar/units";
import type PlanningCalendar from "../PlanningCalendar";
import type PlanningCalendarRow from "../PlanningCalendarRow";
import PlanningCalendarView from "../PlanningCalendarView";
import planningDates from "./planningDates";

export type IntervalCalendar = CalendarTimeInterval | CalendarDateInterval | CalendarMonthInterval;
type Kind = keyof typeof KINDS;

/**
 * The keys serve as interval types of views and as keys of `units`, so all three have to agree.
 * `countSetting` names the property in which each calendar class keeps its number of intervals.
 */
const KINDS = {
  Hour: {
    create: (id: string) => new CalendarTimeInterval(`${id}-TimeInt`),
    countSetting: "items",
    builtIn: { text: "PLANNINGCALENDAR_HOURS", intervalsS: 6, intervalsM: 6, intervalsL: 12 },
  },
  Day: {
    create: (id: string) => new CalendarDateInterval(`${id}-DateInt`, { showDayNamesLine: false }),
    countSetting: "days",
    builtIn: { text: "PLANNINGCALENDAR_DAYS", intervalsS: 7, intervalsM: 7, intervalsL: 14 },
  },
  Month: {
    create: (id: string) => new CalendarMonthInterval(`${id}-MonthInt`),
    countSetting: "months",
    builtIn: { text: "PLANNINGCALENDAR_MONTHS", intervalsS: 3, intervalsM: 6, intervalsL: 12 },
  },
} as const;

/** A planning calendar's views, and the interval calendars that show them. */
export default class PlanningViews {
  /** The calendar that the view needs. */
  shown?: IntervalCalendar;
  /**
   * A calendar stays here after a switch to another view, so `planningDates` keeps the dates of
   * hidden ones up to date too.
   */
  readonly calendars: Partial<Record<Kind, IntervalCalendar>> = {};
  builtIn?: PlanningCalendarView[];

  constructor(private readonly planning: PlanningCalendar) {}

  /**
   * Views of the app replace the built-in ones altogether. The latter are made once, on the first
   * call that finds no others; in a calendar with the id `cal` the first is `cal-HourView`.
   */
  getAll(): PlanningCalendarView[] {
    if (this.planning.getViews().length > 0) return this.planning.getViews();
    this.builtIn ??= (["Hour", "Day", "Month"] as const).map((key) => {
      const { text, ...counts } = KINDS[key].builtIn;
      const settings = { key, intervalType: key, ...counts };
      const view = new PlanningCalendarView(`${this.planning.getId()}-${key}View`, settings);
      return view.setDescription(this.planning._oRB.getText(text));
    });
    return this.builtIn;
  }

  /**
   * Undefined if no view has the current key; `scale` then leaves the row as it is.
   */
  getCurrent(): PlanningCalendarView | undefined {
    return this.getAll().find((view) => view.getKey() === this.planning.getViewKey());
  }

  getCalendars(): IntervalCalendar[] {
    return Object.values(this.calendars);
  }

  /** Gives the view's scale to the rows and to its interval calendar, which is made on first use. */
  show(view: PlanningCalendarView): void {
    const kind: Kind = view.getIntervalType();
    const { countSetting } = KINDS[kind];
    this.calendars[kind] ??= this.createCalendar(kind);
    // Has to be set before the rows are scaled, because `scale` does nothing without it. `scale`
    // also goes by the view key and not by `view`, so the key must be set before `show` is called.
    this.shown = this.calendars[kind];
    const count = this.countIntervals(view);
    if (this.shown.getProperty(countSetting) !== count) this.shown.applySettings({ [countSetting]: count });
    for (const row of this.planning.getRows()) this.scale(row);
  }

  scale(row: PlanningCalendarRow): void {
    const view = this.shown && this.getCurrent();
    if (!view) return;
    const strip = row.getCalendarRow().setIntervalType(view.getIntervalType());
    strip.setIntervals(this.countIntervals(view)).setShowSubIntervals(view.getShowSubIntervals());
  }

  /**
   * `_iSize` is an index from 0 to 2: the built-in month view gives 3, 6 or 12 intervals.
   */
  private countIntervals(view: PlanningCalendarView): number {
    return [view.getIntervalsS(), view.getIntervalsM(), view.getIntervalsL()][this.planning._iSize];
  }

  private createCalendar(kind: Kind): IntervalCalendar {
    const { planning } = this;
    const calendar: IntervalCalendar = KINDS[kind].create(planning.getId());
    // The calendar's own method is covered by one that asks the planning calendar at each call, so
    // no list of special dates has to be kept in step.
    Object.assign(calendar, { _oPlanningCalendar: planning, getSpecialDates: () => planning.getSpecialDates() });
    calendar.applySettings({ pickerPopup: true, legend: planning.getLegend() });
    // Comes before the listeners, so that these first dates do not return as a change of the start
    // date.
    planningDates.passOn(planning, calendar);
    calendar.attachEvent("startDateChange", () => planning._followStartDate(calendar.getStartDate() as Date));
    calendar.attachEvent("select", () => {
      const [range] = calendar.getSelectedDates();
      const startDate = range.getStartDate() as Date;
      // The interval ends one millisecond before the next one starts: for a picked 5 March, `end`
      // is 6 March 00:00 and `endDate` 5 March 23:59:59.999.
      const end = units[kind].next(units[kind].fromLocal(startDate));
      // Emptied only after `startDate` has been read; the calendar thus keeps no selected
      // interval.
      range.setStartDate(null);
      const endDate = CalendarUtils._createLocalDate(new Date(end.getTime() - 1), true);
      planning.fireIntervalSelect({ startDate, endDate, subInterval: false });
    });
    return calendar;
  }

  fillSelect(): void {
    const select = this.planning._oIntervalTypeSelect;
    const views = this.getAll();
    // Items are reused by position. Going from three views to two destroys the third item and
    // relabels the others. `slice` gives an array of its own, so destroying does not disturb the
    // loop.
    for (const surplus of select.getItems().slice(views.length)) surplus.destroy();
    for (const [index, view] of views.entries()) {
      const item = select.getItems()[index] ?? new Item(`${this.planning.getId()}-${index}`);
      item.setKey(view.getKey()).setText(view.getDescription()).setTooltip(view.getTooltip_Text());
      if (!item.getParent()) select.addItem(item);
    }
    // Comes last, when the item with this key is sure to be up to date.
    select.setSelectedKey(this.planning.getViewKey());
  }

  /**
   * Views that the app has added are not destroyed here, only what this class has made.
   */
  destroy(): void {
    for (const element of [...this.getCalendars(), ...(this.builtIn ?? [])]) element.destroy();
  }
}
