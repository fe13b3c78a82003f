/*
 * Ties each row, its strip of appointments and its table line to the planning calendar. `adopt`
 * attaches the listeners, hands over dates, settings and scale and inserts the line; `release`
 * takes listeners and line away again. The strip's events then arrive with the planning calendar
 * as `this`, and what concerns several rows is settled here, such as a single selection or the
 * focus moving between rows.
 */
import type { VekEvent } from "vek/ui/base/Event";
import type CalendarRow from "vek/ui/unified/CalendarRow";
import events, { type ControlEvent } from "vek.util.events";
import type PlanningCalendar from "../PlanningCalendar";
import type PlanningCalendarRow from "../PlanningCalendarRow";
import planningDates from "./planningDates";
import planningSelection from "./planningSelection";

type Handler = (this: PlanningCalendar, event: VekEvent) => void;

/**
 * The keys are event names. `adopt` and `release` go through the same entries, because detaching
 * needs the very function that was attached.
 */
const STRIP_HANDLERS: Record<string, Handler> = {
  select(event) {
    const { appointment, appointments, multiSelect } = event.getParameters();
    // Without multiple selection, only the other rows are cleared; the selection in the event's
    // own row is left to its strip.
    const others = multiSelect ? [] : this.getRows().filter((row) => row !== rowOf(event));
    for (const other of others.flatMap((row) => row.getAppointments())) other.setSelected(false);
    this.fireAppointmentSelect({ appointment, appointments, multiSelect });
  },

  startDateChange(event) {
    this._followStartDate(event.getSource().getStartDate());
  },

  intervalSelect(event) {
    const { startDate, endDate, subInterval } = event.getParameters();
    this.fireIntervalSelect({ startDate, endDate, subInterval, row: rowOf(event) });
  },

  leaveRow(event) {
    const strip: CalendarRow = event.getSource();
    const type = event.getParameter("type");
    const start = strip.getFocusedAppointment()?.getStartDate();
    // The neighbour is searched by the time of the focused appointment, so without one there is
    // nowhere to go.
    if (!start) return;
    // A row without appointments has nothing that could take the focus.
    const strips = stripsOf(this).filter((other) => other._getAppointmentsSorted().length > 0);
    if (type === "vekup" || type === "vekdown") {
      // With three strips, down from index 1 leads to index 2. Beyond either end the index is -1
      // or 3, which finds nothing, and the focus stays in the same strip.
      (strips[strips.indexOf(strip) + (type === "vekup" ? -1 : 1)] ?? strip).focusNearestAppointment(start);
    } else if (strip !== outermostStrip(this, type)) planningRows.focusOutermost(this, type);
  },
};

function onRowChange(this: PlanningCalendar, event: VekEvent): void {
  if (event.getParameter("name") === "selected") planningSelection.updateCheckBox(this);
}

/** Ties the rows to their planning calendar. */
const planningRows = {
  /** Gives a row that has just been added its line in the table. */
  adopt(planning: PlanningCalendar, row?: PlanningCalendarRow | null): void {
    if (!row) return;
    const strip = row.getCalendarRow();
    // A row that is adopted twice would otherwise have each listener double and its line in the
    // table already.
    planningRows.release(planning, row);
    row.attachEvent("_change", onRowChange, planning);
    for (const [name, handler] of Object.entries(STRIP_HANDLERS)) strip.attachEvent(name, handler, planning);
    strip.setStartDate(new Date(planning.getStartDate()));
    planningRows.passSettings(planning, row);
    planning._oViews.scale(row);
    // The line takes the row's index, so the row must already be among the planning calendar's
    // rows.
    planning._getTable().insertItem(row.getColumnListItem(), planning.indexOfRow(row));
    // The table's mode and the check box for all depend on the rows, so they are worked out again.
    planningSelection.update(planning);
    // A pending timer asks for the rows when it fires and so includes this one; only a missing
    // timer has to be started.
    if (!planning.lifetime.isPending("now")) planningDates.watchNow(planning);
  },

  release(planning: PlanningCalendar, row: PlanningCalendarRow): void {
    const strip = row.getCalendarRow();
    row.detachEvent("_change", onRowChange, planning);
    for (const [name, handler] of Object.entries(STRIP_HANDLERS)) strip?.detachEvent(name, handler, planning);
    // A new row's line has no parent yet when `adopt` calls this, so there is nothing to remove.
    if (row.getColumnListItem().getParent()) planning._getTable().removeItem(row.getColumnListItem());
  },

  passSettings(planning: PlanningCalendar, row: PlanningCalendarRow): void {
    row
      .getCalendarRow()
      .setShowIntervalHeaders(planning.getShowIntervalHeaders())
      .setShowEmptyIntervalHeaders(planning.getShowEmptyIntervalHeaders())
      .setAppointmentsReducedHeight(planning.getAppointmentsReducedHeight())
      .setAppointmentsVisualization(planning.getAppointmentsVisualization())
      .setLegend(planning.getLegend());
  },

  /** To the first appointment of the first row, or the last of the last. */
  focusOutermost(planning: PlanningCalendar, type: "vekhome" | "vekend"): void {
    // The strip's own key handler is called directly with a made event. Without rows there is no
    // strip, and nothing happens.
    const event = events.createEvent(type, { _bPlanningCalendar: true } as Partial<ControlEvent>);
    outermostStrip(planning, type)?.[`on${type}`](event);
  },
};

const rowOf = (event: VekEvent): PlanningCalendarRow => event.getSource()._oPlanningCalendarRow;
const stripsOf = (planning: PlanningCalendar) => planning.getRows().map((row) => row.getCalendarRow());
/**
 * `at(-1)` gives the last strip for every type but `vekhome`, and undefined if there are no rows.
 */
const outermostStrip = (planning: PlanningCalendar, type: string) => stripsOf(planning).at(type === "vekhome" ? 0 : -1);

export default planningRows;
