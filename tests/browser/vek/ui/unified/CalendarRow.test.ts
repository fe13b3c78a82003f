import CalendarAppointment from "vek/ui/unified/CalendarAppointment";
import CalendarRow from "vek/ui/unified/CalendarRow";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../../show";

/** A moment of June 2016, whose first Sunday is the 5th. */
const june = (day: number, hours = 0, minutes = 0) => new Date(2016, 5, day, hours, minutes);
const between = (startDate: Date, endDate: Date, title = "") => new CalendarAppointment({ startDate, endDate, title });
const hours = (from: number, to: number) => between(june(1, from), june(1, to));
const levelsOf = (row: CalendarRow) => row.getAppointments().map((one) => one.getDomRef()?.dataset.vekLevel);
const titlesOf = (row: CalendarRow) => row._getVisibleAppointments().map(({ appointment }) => appointment.getTitle());
const showRow = (appointments: CalendarAppointment[], settings = {}) =>
  show(new CalendarRow({ startDate: june(1, 8, 20), width: "1200px", appointments, ...settings }));

test("overlapping appointments are stacked, also when one is moved onto another", () => {
  const unfinished = new CalendarAppointment({ startDate: june(1, 9) });
  const row = showRow([hours(7, 14), hours(9, 10), hours(10, 12), hours(15, 16), hours(6, 8), unfinished]);
  expect(levelsOf(row)).toEqual(["0", "1", "1", "0", undefined, undefined]);
  expect(row._getVisibleAppointments()[0]).toMatchObject({ begin: 0, end: 50 });
  row.getAppointments()[3].setStartDate(june(1, 11));
  draw();
  expect(levelsOf(row).slice(0, 4)).toEqual(["0", "1", "1", "2"]);
});

test("with reduced height an appointment with a text takes two levels", () => {
  const row = showRow([hours(9, 11).setText("Room 1"), hours(10, 12)], { appointmentsReducedHeight: true });
  const [first, second] = row.getAppointments().map((one) => one.getDomRef()?.getBoundingClientRect() as DOMRect);
  expect(levelsOf(row)).toEqual(["0", "2"]);
  expect(second.top).toBeGreaterThan(first.bottom);
});

test("a narrow appointment is widened for as long as it needs to be", () => {
  const row = showRow([between(june(1, 9), june(1, 9, 30)), between(june(1, 9, 30), june(1, 12))], { width: "300px" });
  expect(levelsOf(row)).toEqual(["0", "1"]);
  row.getDomRef()?.style.setProperty("width", "1200px");
  const [record] = row.handleResize()._getVisibleAppointments();
  expect(record.end).toBe(record.calculatedEnd);
});

test.each<[string, [number, number][], string[]]>([
  [
    "three in a week",
    [
      [6, 7],
      [7, 8],
      [8, 9],
    ],
    ["3"],
  ],
  [
    "one in a week, and a long one",
    [
      [6, 7],
      [8, 20],
    ],
    ["6", "8"],
  ],
  [
    "one in two weeks' groups",
    [
      [6, 7],
      [10, 13],
      [14, 15],
    ],
    ["2", "2"],
  ],
  [
    "one until the midnight between two weeks",
    [
      [6, 7],
      [10, 12],
      [14, 15],
    ],
    ["2", "14"],
  ],
  [
    "the last member of a group",
    [
      [10, 13],
      [14, 15],
    ],
    ["10", "14"],
  ],
])("among months: %s", (_, spans, titles) => {
  const appointments = spans.map(([from, to]) => between(june(from), june(to), String(from)));
  expect(titlesOf(showRow(appointments, { intervalType: "Month", intervals: 3 }))).toEqual(titles);
});

test("a week among twelve months shows how many appointments it has", () => {
  const week = Array.from({ length: 12 }, (_, index) => between(june(6, index), june(7, index), `Job ${index}`));
  const row = showRow(week, { intervalType: "Month" });
  const [title] = row.getDomRef()?.querySelectorAll(".vekUiCalendarAppTitle") ?? [];
  expect([title.textContent, getComputedStyle(title).opacity]).toEqual(["12", "1"]);
  expect(title.scrollWidth).toBeLessThanOrEqual(title.clientWidth);
});

test("what lies below another appointment among months moves up among days", () => {
  const row = showRow([between(june(6), june(14)), between(june(16), june(24))], {
    intervalType: "Month",
    width: "600px",
  });
  expect(levelsOf(row)).toEqual(["0", "1"]);
  row.setIntervalType("Day").setStartDate(june(13));
  draw();
  expect(levelsOf(row)).toEqual(["0", "0"]);
});

test("keys lead to an appointment out of sight, select it, and leave the row at its end", async () => {
  const [startDateChange, select, leaveRow] = [vi.fn(), vi.fn(), vi.fn((event) => event.getParameter("type"))];
  const row = showRow([hours(9, 10).setSelected(true), between(june(3, 14, 30), june(3, 16))], {
    startDateChange,
    select,
    leaveRow,
  });
  const [first, second] = row.getAppointments();
  row.focus();
  await userEvent.keyboard("{ArrowRight}");
  await expect.poll(() => document.activeElement?.id).toBe(second.getId());
  expect([row.getStartDate(), startDateChange.mock.calls.length]).toEqual([june(3, 14), 1]);
  await userEvent.keyboard("{Enter}{End}");
  expect([first.getSelected(), second.getDomRef()?.ariaSelected, select.mock.calls.length]).toEqual([false, "true", 1]);
  expect(leaveRow).toHaveLastReturnedWith("vekend");
});

test.each([
  ["Hour", 2, june(1, 9, 30), june(1, 9, 45)],
  ["Day", 23, june(2, 23), june(3)],
  ["Month", 30, june(61), june(62)],
])("a tap on a part of the second %s", (intervalType, part, start, next) => {
  const intervalSelect = vi.fn((event) => ({ ...event.getParameters() }));
  const row = showRow([], { intervalType, showSubIntervals: true, intervalSelect });
  row.getDomRef("AppsInt1")?.querySelectorAll<HTMLElement>(".vekUiCalendarRowAppsSubInt")[part].click();
  expect(intervalSelect.mock.results[0].value).toMatchObject({
    startDate: start,
    endDate: new Date(+next - 1),
    subInterval: true,
  });
});

test("an interval header covers only whole intervals", () => {
  const intervalHeaders = [between(june(1, 9, 30), june(1, 11, 59)), between(june(1, 13, 1), june(1, 14))];
  expect(showRow([], { intervalHeaders })._getVisibleIntervalHeaders()).toMatchObject([{ interval: 2, last: 3 }]);
});
