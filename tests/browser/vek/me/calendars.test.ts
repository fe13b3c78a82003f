import Calendar from "vek/me/Calendar";
import CalendarLegend from "vek/me/CalendarLegend";
import OverlapCalendar from "vek/me/OverlapCalendar";
import OverlapCalendarEvent from "vek/me/OverlapCalendarEvent";
import type Control from "vek/ui/core/Control";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../show";

/** A day of March 2015, which begins on a Sunday. */
const march = (day: number) => new Date(2015, 2, day).toDateString();
const all = (control: Control, selector: string) => control.$().find(selector).toArray();
const textsOf = (control: Control, selector: string) => all(control, selector).map((node) => node.textContent);
const cellOf = (calendar: Calendar, day: number) => calendar.getDomRef(march(day).replaceAll(" ", "-")) as HTMLElement;
const showCalendar = (settings = {}) => show(new Calendar({ currentDate: march(10), ...settings }));

test("date strings are read whatever their week day and case, and others are refused", () => {
  expect(Calendar.parseDate("mon feb 31 2017")).toEqual(new Date(2017, 2, 3, 12));
  expect(() => Calendar.parseDate("Tue Jan 03 2017 ")).toThrow("Unparseable string provided: Tue Jan 03 2017 ");
});

test.each([
  [{}, 28, "Sun Feb 01 2015", ["Feb 2015"]],
  [{ firstDayOffset: 8 }, 35, "Mon Jan 26 2015", ["Feb 2015"]],
  [{ monthsToDisplay: 2 }, 63, "Sun Dec 28 2014", ["Jan 2015", "Feb 2015"]],
  [{ singleRow: true, weeksPerRow: 2, firstDayOffset: 1 }, 14, "Mon Jan 26 2015", ["Jan 2015 – Feb 2015"]],
])("1 February 2015 with %o", (settings, count, first, titles) => {
  const calendar = showCalendar({ currentDate: "Sun Feb 01 2015", ...settings });
  const dates = all(calendar, "input").map((input) => input.getAttribute("value"));
  expect([dates.length, dates[0]]).toEqual([count, first]);
  expect(textsOf(calendar, ".vekMeCalendarMonthName").map((title) => title?.replace(/\s/g, " "))).toEqual(titles);
});

test.each([
  ["SINGLE", [3, 5], [5]],
  ["SINGLE", [3, 3], []],
  ["MULTIPLE", [3, 5, 6, 3], [5, 6]],
  ["MULTIPLE", [1, 20], []],
  ["RANGE", [5, 3], [5, 3, 4]],
  ["RANGE", [3, 5, 9], [9]],
  ["RANGE", [3, 5, 4], []],
])("in mode %s, taps on %j leave %j", (selectionMode, taps, selected) => {
  const calendar = showCalendar({ selectionMode, disabledWeekDays: [0], disabledDates: [new Date(2015, 2, 20)] });
  for (const day of taps) cellOf(calendar, day).click();
  expect(calendar.getSelectedDates()).toEqual(selected.map(march));
  expect(textsOf(calendar, ".vekMeCalendarSelected").map(Number)).toEqual(selected.toSorted());
});

test("a drag selects the days between its ends, and a trembling press only its own day", () => {
  const calendar = showCalendar({ enableMultiselection: true });
  const ranges: unknown[] = [];
  calendar.attachChangeRange((event) => ranges.push([event.getParameter("fromDate"), event.getParameter("toDate")]));
  const mouse = (type: string, day: number) => {
    const { x, y } = cellOf(calendar, day).getBoundingClientRect();
    cellOf(calendar, day).dispatchEvent(new MouseEvent(type, { bubbles: true, clientX: x + 20, clientY: y + 20 }));
  };
  for (const type of ["mousedown", "mousemove", "mouseup", "click"]) mouse(type, 20);
  mouse("mousedown", 7);
  mouse("mousemove", 5);
  expect(textsOf(calendar, ".vekMeCalendarHighlight")).toEqual(["5", "7"]);
  mouse("mouseup", 5);
  expect(calendar.getSelectedDates()).toEqual([20, 5, 6, 7].map(march));
  expect(ranges).toEqual([[march(7), march(5)]]);
});

test("keys pass over disabled days, and marks outlast turning the page", async () => {
  const calendar = showCalendar({ disabledDates: [march(11)] });
  calendar.toggleDatesRangeSelection(new Date(2015, 2, 31, 18), new Date(2015, 3, 1, 6), true);
  expect(calendar.getSelectedDates()).toEqual([march(31), march(32)]);
  calendar.focus();
  await userEvent.keyboard("{ArrowRight}{ArrowDown}{Enter}");
  calendar._oNextBtn.focus();
  await userEvent.keyboard("{Shift}{Enter}");
  draw();
  expect([calendar.getCurrentDate(), document.activeElement]).toEqual([march(32), calendar._oNextBtn.getDomRef()]);
  calendar._gotoPrevious();
  draw();
  expect(textsOf(calendar, ".vekMeCalendarSelected")).toEqual(["19"]);
});

test("a legend's lines keep their first order, and an emptied one leaves nothing behind", async () => {
  const legend = show(new CalendarLegend({ legendForToday: "A", legendForType04: "B", legendForNormal: "C" }));
  legend.setLegendForToday("").setLegendForType04("");
  expect(vek.ui.getCore().byId(`${legend.getId()}-ColorForToday`)).toBeFalsy();
  legend.setLegendForType04("B");
  draw();
  expect(textsOf(legend, ".vekUIMeLegendLine")).toEqual(["B", "C"]);
  legend._getIcon().getDomRef()?.click();
  await expect.poll(() => legend.getDomRef("LegendMenu")?.style.display).toBe("none");
  expect(legend.setExpandable(false).getExpanded()).toBe(true);
});

function showOverlap(...events: [row: number, from: number, to: number, settings?: object][]) {
  const calendarEvents = events.map(
    ([row, from, to, more]) =>
      new OverlapCalendarEvent({ row, startDay: march(from), endDay: march(to), type: "01", ...more }),
  );
  const overlap = new OverlapCalendar({ showOverlapIndicator: true, calendarEvents });
  overlap.getCalendar()?.setCurrentDate(march(10));
  return show(overlap);
}

const columnsOf = (overlap: OverlapCalendar, selector: string) =>
  all(overlap, selector).map(({ id }) => id.slice(overlap.getId().length + 1));

test("events are cut to the shown weeks, and only whole days in rows overlap", () => {
  const overlap = showOverlap(
    [0, 6, 9, { typeName: "<Leave>" }],
    [2, 9, 9],
    [-1, 8, 8],
    [2, 8, 8, { halfDay: true, type: "04" }],
  );
  const painted = overlap.getDomRef()?.innerHTML;
  overlap._renderCalendarEvents();
  expect(overlap.getDomRef()?.innerHTML).toBe(painted);
  expect(columnsOf(overlap, ".vekMeOverlapCalendarType01")).toEqual(["0-0", "0-1", "2-1"]);
  expect(columnsOf(overlap, ".vekMeOverlapCalendarOverlap:not([style*=transparent])")).toEqual(["overlap-1"]);
  expect(all(overlap, ".vekMeOverlapCalendarHalfDay").map(({ classList }) => classList[1])).toEqual([
    "vekMeOverlapCalendarType04HalfDayStart",
    "vekMeOverlapCalendarTypeHalfDayEnd",
  ]);
  expect(textsOf(overlap, ".vekMeOverlapCalendarTypeLbl")).toEqual(["<Leave>"]);
});

test("the rows follow the calendar and the settings, and tell when the events run out", () => {
  const overlap = showOverlap([0, 14, 15]);
  const endOfData = vi.fn();
  overlap.attachEndOfData((event) => endOfData(event.getParameter("before")));
  overlap.getCalendar()?._gotoNext();
  draw();
  expect(columnsOf(overlap, ".vekMeOverlapCalendarType01")).toEqual(["0-0"]);
  overlap.setWeeksPerRow(1).getCalendar()?.setCurrentDate(march(1));
  draw();
  expect(all(overlap, ".vekMeOverlapCalendarDay")).toHaveLength(7);
  expect(endOfData.mock.calls).toEqual([[false], [true]]);
});
