/*
 * Translates keys, taps and focus in a calendar row into moves of the tab stop, selections and
 * events of the row. `barAt` finds the bar an event belongs to, `appointmentFocus` does the
 * moving, and `select` is shared by taps and keys. Handled keys pass through `take`, which stops
 * the browser's default and marks the event. The functions run with the row as `this`, or get it
 * as an argument.
 */
import type { ControlEvent } from "vek.util.events";
import type CalendarAppointment from "../CalendarAppointment";
import type CalendarRow from "../CalendarRow";
import cellNavigation from "../calendar/cellNavigation";
import appointmentFocus from "./appointmentFocus";
import rowTime from "./rowTime";

/**
 * Appointments that a page key steps over.
 */
const PAGE_SIZE = 5;
const SUB_INTERVAL = "vekUiCalendarRowAppsSubInt";

/** What keys and taps do in a calendar row. */
const rowInput = {
  onfocusin(this: CalendarRow, event: ControlEvent): void {
    const bar = barAt(this, event);
    if (bar) appointmentFocus.setTabStop(this, bar);
  },

  ontap(this: CalendarRow, event: ControlEvent): void {
    const bar = barAt(this, event);
    const interval = event.target.closest(".vekUiCalendarRowAppsInt");
    // A tap that hits neither is left unmarked for others to handle.
    if (bar || interval) event.setMarked();
    if (bar) select(this, bar, event);
    else if (interval) selectInterval(this, interval, event.target);
  },

  onvekselect: selectByKey,
  onvekselectmodifiers: selectByKey,
  onveknext: moveByKey,
  onvekprevious: moveByKey,
  onvekpagedown: moveByKey,
  onvekpageup: moveByKey,
  onvekup: leave,
  onvekdown: leave,

  onvekhome(this: CalendarRow, event: ControlEvent): void {
    appointmentFocus.jump(this, take(event), 0);
  },

  onvekend(this: CalendarRow, event: ControlEvent): void {
    appointmentFocus.jump(this, take(event), -1);
  },
};

function take(event: ControlEvent): ControlEvent {
  event.preventDefault();
  event.setMarked();
  return event;
}

/**
 * A target outside the appointments gives no id and thus no bar; for a grouped appointment the
 * group's bar is found.
 */
const barAt = (row: CalendarRow, { target }: ControlEvent) =>
  appointmentFocus.barOf(row, target.closest(".vekUiCalendarApp")?.id);

function moveByKey(this: CalendarRow, event: ControlEvent): void {
  // Checked before `take`, so that vertical arrows stay unmarked here and are left to `leave`.
  if (cellNavigation.isVertical(event)) return;
  const steps = cellNavigation.isPageKey(take(event)) ? PAGE_SIZE : 1;
  appointmentFocus.step(this, cellNavigation.directionOf(event) * steps);
}

function leave(this: CalendarRow, event: ControlEvent): void {
  this.fireLeaveRow({ type: take(event).type });
}

function selectByKey(this: CalendarRow, event: ControlEvent): void {
  const bar = barAt(this, event);
  if (bar) select(this, bar, take(event));
}

function select(row: CalendarRow, bar: CalendarAppointment, event: ControlEvent): void {
  const multiSelect = Boolean(event.ctrlKey || event.metaKey);
  const members = bar._aAppointments;
  // Without Ctrl or Meta everything is cleared first, groups included; the chosen bar is marked
  // again right after.
  if (!multiSelect) for (const other of [...row.getAppointments(), ...row._getGroups()]) mark(other, false);
  // A group's bar passes its mark on to its members, which are also what the event reports.
  for (const appointment of [bar, ...(members ?? [])]) mark(appointment, true);
  appointmentFocus.moveTo(row, bar);
  row.fireSelect(members ? { appointments: members, multiSelect } : { appointment: bar, multiSelect });
}

/**
 * Sets the property without a redraw and patches the node directly; an appointment that isn't
 * drawn just keeps the property.
 */
function mark(appointment: CalendarAppointment, selected: boolean): void {
  if (appointment.getSelected() === selected) return;
  const node = appointment.setProperty("selected", selected, true).getDomRef();
  node?.classList.toggle("vekUiCalendarAppSel", selected);
  node?.setAttribute("aria-selected", String(selected));
}

function selectInterval(row: CalendarRow, interval: Element, target: Element): void {
  // The interval's index is the end of its id: for a row `r1`, `r1-AppsInt3` is the fourth
  // interval.
  const start = rowTime.intervalsOf(row)[Number(interval.id.slice(`${row.getId()}-AppsInt`.length))];
  const part = [...interval.getElementsByClassName(SUB_INTERVAL)].indexOf(target);
  // The next interval's start closes the list, so the last part has an end too. For the second
  // quarter of the hour from 10:00, `part` is 1 and the borders from there begin with 10:15 and
  // 10:30. A tap outside the parts gives -1 and the whole hour.
  const borders = [...(part < 0 ? [start] : rowTime.subIntervalsOf(row, start)), row._getUnit().next(start)];
  const [from, to] = borders.slice(Math.max(part, 0)).map(Number);
  // The end is inclusive, one millisecond before the next border: 10:29:59.999 for that quarter.
  row.fireIntervalSelect({ startDate: rowTime.decode(from), endDate: rowTime.decode(to - 1), subInterval: part >= 0 });
}

export default rowInput;
