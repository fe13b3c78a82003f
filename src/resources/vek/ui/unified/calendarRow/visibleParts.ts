import type UniversalDate from "vek/ui/core/date/UniversalDate";
import LocaleData from "vek/ui/core/LocaleData";
import CalendarAppointment from "../CalendarAppointment";
import type CalendarRow from "../CalendarRow";
import units from "../calendar/units";
import rowTime from "./rowTime";

export interface VisibleAppointment {
  appointment: CalendarAppointment;
  /** From the leading and the trailing edge, in percent of the row. */
  begin: number;
  end: number;
  /** The end before a narrow bar was widened. */
  calculatedEnd: number;
  /** -1 until the bar is placed. */
  level: number;
}

export interface VisibleHeader {
  appointment: CalendarAppointment;
  /** The first and the last interval that it covers completely. */
  interval: number;
  last: number;
}

const MINUTE = 60_000;
const WEEK = 7 * 24 * 60 * MINUTE;

/** Finds what a row shows of its appointments and interval headers. */
const visibleParts = {
  /** Among months, appointments shorter than a week are gathered in a group for each week. */
  appointments(row: CalendarRow): VisibleAppointment[] {
    const { _oUTCStartDate: rowStart, _oUTCEndDate: rowEnd } = row;
    const levels = new Map(row._getVisibleAppointments().map(({ appointment, level }) => [appointment, level]));
    const records: VisibleAppointment[] = [];
    const grouped = new Map<CalendarAppointment, VisibleAppointment>();
    row.destroyAggregation("groupAppointments", "KeepDom");

    for (const appointment of row._getAppointmentsSorted()) {
      const span = rowTime.spanOf(appointment);
      if (!span || span[0] > rowEnd || span[1] < rowStart) continue;
      const [isCutAtStart, isCutAtEnd] = [span[0] < rowStart, span[1] > rowEnd];
      const start = isCutAtStart ? rowStart : rowTime.snap(span[0], row._iMinDelta);
      const end = isCutAtEnd ? rowEnd : span[1];
      const length = end.getTime() - start.getTime();
      if (isCutAtStart && length === 0) continue;

      const record = place(row, appointment, start, end, levels.get(appointment));
      if (row.getIntervalType() !== "Month" || length >= WEEK) {
        records.push(record);
        continue;
      }
      grouped.set(appointment, record);
      // What lasts until midnight takes nothing of the next day.
      const last = rowTime.snap(end, 1);
      if (length > 0) last.setTime(end.getTime() - 1);
      for (const group of new Set([start, last].map((date) => groupOfWeek(row, date, records)))) {
        group._aAppointments?.push(appointment);
        Object.assign(group, { _iBegin: record.begin, _iEnd: record.end, _iLevel: record.level });
      }
    }
    dissolveSmallGroups(records, grouped);
    for (const group of row._getGroups()) describeGroup(group);
    return records;
  },

  headers(row: CalendarRow): VisibleHeader[] {
    if (!row.getShowIntervalHeaders()) return [];
    const intervals = rowTime.intervalsOf(row);
    return row.getIntervalHeaders().flatMap((appointment) => {
      const span = rowTime.spanOf(appointment);
      const isCovered = (start: UniversalDate) =>
        span && span[0] <= start && span[1].getTime() >= row._getUnit().next(start).getTime() - MINUTE;
      const interval = intervals.findIndex(isCovered);
      return interval < 0 ? [] : { appointment, interval, last: intervals.findLastIndex(isCovered) };
    });
  },
};

function place(row: CalendarRow, appointment: CalendarAppointment, from: UniversalDate, to: UniversalDate, level = -1) {
  const end = rowTime.trailing(row, to);
  return { appointment, begin: rowTime.leading(row, from), end, calculatedEnd: end, level };
}

/** A new group gets its record at once. */
function groupOfWeek(row: CalendarRow, date: UniversalDate, records: VisibleAppointment[]): CalendarAppointment {
  const daysIntoWeek = (date.getUTCDay() - LocaleData.getInstance().getFirstDayOfWeek() + 7) % 7;
  const start = units.Day.add(units.Day.floor(date), -daysIntoWeek);
  const startDate = rowTime.decode(start);
  const groups = row._getGroups();
  const known = groups.find((group) => group.getStartDate()?.getTime() === startDate.getTime());
  if (known) return known;

  const end = units.Day.add(start, 7);
  end.setTime(end.getTime() - 1);
  const group = new CalendarAppointment(`${row.getId()}-Group${groups.length}`);
  // The first and the last week may reach beyond the dates that an app can set.
  group.setProperty("startDate", startDate).setProperty("endDate", rowTime.decode(end))._aAppointments = [];
  row.addAggregation("groupAppointments", group, true);
  records.push(place(row, group, start, end));
  return group;
}

/** The only member of a group is shown by itself. It leaves its other group, which may then be too small as well. */
function dissolveSmallGroups(records: VisibleAppointment[], own: Map<CalendarAppointment, VisibleAppointment>): void {
  const findSmall = () => records.findIndex(({ appointment }) => (appointment._aAppointments?.length ?? 2) <= 1);
  for (let index = findSmall(); index >= 0; index = findSmall()) {
    const group = records[index].appointment;
    const members = group._aAppointments ?? [];
    records.splice(index, 1, ...members.flatMap((member) => own.get(member) ?? []));
    for (const { appointment: other } of records) {
      other._aAppointments &&= other._aAppointments.filter((member) => member !== members[0]);
    }
    group.destroy("KeepDom");
  }
}

function describeGroup(group: CalendarAppointment): void {
  const members = group._aAppointments ?? [];
  const types = new Set(members.map((member) => member.getType()));
  const isSelected = members.every((member) => member.getSelected());
  group.setProperty("title", String(members.length), true).setProperty("selected", isSelected, true);
  group.setProperty("type", types.size === 1 ? members[0].getType() : "None", true);
}

export default visibleParts;
