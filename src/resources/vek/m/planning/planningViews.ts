/*
 * Offers the views of a planning calendar and the interval calendars for them as functions without
 * state of their own: all that lasts is kept in fields of the planning calendar passed in. `show`
 * fetches or creates the calendar for a view, then scales it and the rows alike. `fillSelect`
 * mirrors the views in the select. Events of an interval calendar are turned into calls on the
 * planning calendar.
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

/**
 * `member` names the field of the planning calendar that keeps the interval calendar of this kind,
 * and `countSetting` the property for its number of intervals. A built-in view takes its key and
 * interval type from the key here.
 */
const KINDS = {
  Hour: {
    member: "_oTimeInterval",
    create: (id: string) => new CalendarTimeInterval(`${id}-TimeInt`),
    countSetting: "items",
    builtIn: { text: "PLANNINGCALENDAR_HOURS", intervalsS: 6, intervalsM: 6, intervalsL: 12 },
  },
  Day: {
    member: "_oDateInterval",
    create: (id: string) => new CalendarDateInterval(`${id}-DateInt`, { showDayNamesLine: false }),
    countSetting: "days",
    builtIn: { text: "PLANNINGCALENDAR_DAYS", intervalsS: 7, intervalsM: 7, intervalsL: 14 },
  },
  Month: {
    member: "_oMonthInterval",
    create: (id: string) => new CalendarMonthInterval(`${id}-MonthInt`),
    countSetting: "months",
    builtIn: { text: "PLANNINGCALENDAR_MONTHS", intervalsS: 3, intervalsM: 6, intervalsL: 12 },
  },
} as const;

/** A planning calendar's views, and the interval calendars that show them. */
const planningViews = {
  // The built-in views serve only while the app has added none. They are kept in `_aViews`, so
  // later calls return the same objects and their ids are not used twice.
  all(planning: PlanningCalendar): PlanningCalendarView[] {
    if (planning.getViews().length > 0) return planning.getViews();
    planning._aViews ??= (["Hour", "Day", "Month"] as const).map((key) => {
      const { text, ...counts } = KINDS[key].builtIn;
      const view = new PlanningCalendarView(`${planning.getId()}-${key}View`, { key, intervalType: key, ...counts });
      return view.setDescription(planning._oRB.getText(text));
    });
    return planning._aViews;
  },

  current: (planning: PlanningCalendar): PlanningCalendarView | undefined =>
    planningViews.all(planning).find((view) => view.getKey() === planning.getViewKey()),

  /** Gives the view's scale to the rows and to its interval calendar, which is made on first use. */
  show(planning: PlanningCalendar, view: PlanningCalendarView): void {
    const { member, countSetting } = KINDS[view.getIntervalType()];
    // `createCalendar` stores its result under `member`, so the next call for this kind finds it
    // there.
    const calendar = planning[member] ?? createCalendar(planning, view.getIntervalType());
    const count = countOf(planning, view);
    if (calendar.getProperty(countSetting) !== count) calendar.applySettings({ [countSetting]: count });
    // `scale` does nothing while this field is empty, so it is set before the loop. The loop takes
    // the view from the current key, which therefore has to belong to `view` by now.
    planning._oIntervalCalendar = calendar;
    for (const row of planning.getRows()) planningViews.scale(planning, row);
  },

  scale(planning: PlanningCalendar, row: PlanningCalendarRow): void {
    // Before the first `show`, or with a key that no view has, the row keeps its scale; `show`
    // reaches it later.
    const view = planning._oIntervalCalendar && planningViews.current(planning);
    if (!view) return;
    const strip = row.getCalendarRow().setIntervalType(view.getIntervalType());
    strip.setIntervals(countOf(planning, view)).setShowSubIntervals(view.getShowSubIntervals());
  },

  fillSelect(planning: PlanningCalendar): void {
    const select = planning._oIntervalTypeSelect;
    const views = planningViews.all(planning);
    // With three items and one view, the second and third item are destroyed and the first is
    // filled anew. Missing items are added below.
    for (const surplus of select.getItems().slice(views.length)) surplus.destroy();
    for (const [index, view] of views.entries()) {
      const item = select.getItems()[index] ?? new Item(`${planning.getId()}-${index}`);
      item.setKey(view.getKey()).setText(view.getDescription()).setTooltip(view.getTooltip_Text());
      // A reused item already has the select as its parent, and adding it again is avoided.
      if (!item.getParent()) select.addItem(item);
    }
    // Waits for the items, so that the key can meet the one it belongs to.
    select.setSelectedKey(planning.getViewKey());
  },
};

/**
 * The size picks the count by position: a built-in day view has 7 intervals at `_iSize` 0 and 1,
 * and 14 at 2.
 */
function countOf(planning: PlanningCalendar, view: PlanningCalendarView): number {
  return [view.getIntervalsS(), view.getIntervalsM(), view.getIntervalsL()][planning._iSize];
}

function createCalendar(planning: PlanningCalendar, type: keyof typeof KINDS): IntervalCalendar {
  const calendar: IntervalCalendar = KINDS[type].create(planning.getId());
  Object.assign(planning, { [KINDS[type].member]: calendar });
  // Replaces the method on this one object, so that the special dates are read from the planning
  // calendar whenever they are asked for.
  Object.assign(calendar, { _oPlanningCalendar: planning, getSpecialDates: () => planning.getSpecialDates() });
  calendar.applySettings({ pickerPopup: true, legend: planning.getLegend() });
  // The dates are in place before anyone listens, so setting them up does not reach
  // `_followStartDate`.
  planningDates.passOn(planning, calendar);
  calendar.attachEvent("startDateChange", () => planning._followStartDate(calendar.getStartDate() as Date));
  calendar.attachEvent("select", () => {
    const [range] = calendar.getSelectedDates();
    const startDate = range.getStartDate() as Date;
    // The end is taken from the start of the next unit, less one millisecond: an hour picked at
    // 10:00 ends at 10:59:59.999, and a month ends on its last day whatever its length.
    const end = units[type].next(units[type].fromLocal(startDate));
    // The range gives up its date once this has been read, so the pick is reported but does not
    // stay selected.
    range.setStartDate(null);
    const endDate = CalendarUtils._createLocalDate(new Date(end.getTime() - 1), true);
    planning.fireIntervalSelect({ startDate, endDate, subInterval: false });
  });
  return calendar;
}

export default planningViews;
