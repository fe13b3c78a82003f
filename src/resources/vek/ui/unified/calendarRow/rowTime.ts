import type UniversalDate from "vek/ui/core/date/UniversalDate";
import type CalendarAppointment from "../CalendarAppointment";
import type CalendarRow from "../CalendarRow";
import CalendarUtils from "../calendar/CalendarUtils";
import units from "../calendar/units";

const MINUTE = 60_000;

/** Where moments lie in a row. */
const rowTime = {
  encode: (local: Date): UniversalDate => CalendarUtils._createUniversalUTCDate(local, null, true),

  decode: (date: UniversalDate | number): Date => CalendarUtils._createLocalDate(new Date(Number(date)), true),

  /** Start and end, to the minute. Nothing while one of them is missing. */
  spanOf(appointment: CalendarAppointment): [start: UniversalDate, end: UniversalDate] | undefined {
    const [start, end] = [appointment.getStartDate(), appointment.getEndDate()];
    return start && end ? [rowTime.snap(rowTime.encode(start), 1), rowTime.snap(rowTime.encode(end), 1)] : undefined;
  },

  /** Back to a multiple of some minutes since midnight. */
  snap(date: UniversalDate, minutes: number): UniversalDate {
    const result = units.Hour.floor(date);
    result.setTime(Math.floor(date.getTime() / (minutes * MINUTE)) * minutes * MINUTE);
    return result;
  },

  /** The distance from the row's leading edge, in percent. */
  leading: (row: CalendarRow, date: UniversalDate): number => tidy(shareBefore(row, date)),

  /** The distance from the row's trailing edge, in percent. */
  trailing: (row: CalendarRow, date: UniversalDate): number => tidy(100 - shareBefore(row, date)),

  /** The starts of the row's intervals. */
  intervalsOf: (row: CalendarRow): UniversalDate[] => row._getUnit().series(row._getStartDate(), row._getIntervals()),

  /** The starts of the quarter hours, hours or days in the interval that begins at the date. */
  subIntervalsOf(row: CalendarRow, start: UniversalDate): Date[] {
    const step = { Hour: 15, Day: 60, Month: 24 * 60 }[row.getIntervalType()] * MINUTE;
    const length = (row._getUnit().next(start).getTime() - start.getTime()) / step;
    return Array.from({ length }, (_, index) => new Date(start.getTime() + index * step));
  },
};

/** Months take equal shares, however long they are. */
function shareBefore(row: CalendarRow, date: UniversalDate): number {
  const start = row._getStartDate();
  if (row.getIntervalType() !== "Month") return (100 * (date.getTime() - start.getTime())) / row._iRowSize;
  const month = units.Month.floor(date).getTime();
  const part = (date.getTime() - month) / (units.Month.next(date).getTime() - 1 - month);
  return (100 * (units.Month.between(start, date) + part)) / row._getIntervals();
}

const tidy = (percent: number) => Math.round(Math.max(percent, 0) * 100_000) / 100_000;

export default rowTime;
