import type { ControlEvent } from "vek.util.events";
import type CalendarAppointment from "../CalendarAppointment";
import type CalendarRow from "../CalendarRow";
import units from "../calendar/units";
import rowTime from "./rowTime";

/** Which of a row's appointments has its tab stop, and the ways from there to another. */
const appointmentFocus = {
  /** The bar that stands for the appointment: its own, or its group's. */
  barOf(row: CalendarRow, id?: string): CalendarAppointment | undefined {
    const isMeant = (appointment: CalendarAppointment) => appointment.getId() === id;
    const bars = row._getVisibleAppointments().map(({ appointment }) => appointment);
    return bars.find((bar) => isMeant(bar) || bar._aAppointments?.some(isMeant));
  },

  setTabStop(row: CalendarRow, bar: CalendarAppointment): void {
    row.getFocusedAppointment()?.getDomRef()?.setAttribute("tabindex", "-1");
    bar.getDomRef()?.setAttribute("tabindex", "0");
    row._sFocusedAppointmentId = bar.getId();
  },

  /** The row moves to an appointment that it doesn't show. */
  moveTo(row: CalendarRow, appointment: CalendarAppointment): void {
    const bar = appointmentFocus.barOf(row, appointment.getId());
    const start = appointment.getStartDate();
    if (bar) {
      appointmentFocus.setTabStop(row, bar);
      bar.focus();
    } else if (start && row._getAppointmentsSorted().includes(appointment)) {
      row._sFocusedAppointmentId = appointment.getId();
      row._bTakesFocus = true;
      row.setStartDate(rowTime.decode(row._getUnit().floor(rowTime.encode(start))));
      row.fireStartDateChange();
    }
  },

  step(row: CalendarRow, steps: number): void {
    const sorted = row._getAppointmentsSorted();
    const focused = row.getFocusedAppointment();
    const from = focused?._aAppointments?.at(steps > 0 ? -1 : 0) ?? focused;
    const index = Math.max(sorted.indexOf(from as CalendarAppointment), 0) + steps;
    const target = sorted[Math.max(0, Math.min(index, sorted.length - 1))];
    if (target) appointmentFocus.moveTo(row, target);
  },

  /** Of two that are equally near, the earlier. */
  nearest(row: CalendarRow, date: Date): CalendarAppointment | undefined {
    const distance = (appointment: CalendarAppointment) =>
      Math.abs(Number(appointment.getStartDate()) - date.getTime());
    return row._getAppointmentsSorted().sort((first, second) => distance(first) - distance(second))[0];
  },

  /** Home or End, within the whole days, months or years that the row touches. Where the focus is at that end already, it leaves the row. */
  jump(row: CalendarRow, event: ControlEvent & { _bPlanningCalendar?: boolean }, position: 0 | -1): void {
    const unit = units.largerThan[row.getIntervalType()];
    const isNear = (appointment: CalendarAppointment) =>
      unit.touches(rowTime.encode(appointment.getStartDate() as Date), row._oUTCStartDate, row._oUTCEndDate);
    const target = row._getAppointmentsSorted().filter(isNear).at(position);
    const isThere = appointmentFocus.barOf(row, target?.getId()) === row.getFocusedAppointment();
    if (target && (!isThere || !row.getFocusedAppointment() || event._bPlanningCalendar))
      appointmentFocus.moveTo(row, target);
    else row.fireLeaveRow({ type: event.type });
  },
};

export default appointmentFocus;
