import Calendar from "vek/ui/unified/Calendar";
import CalendarDateInterval from "vek/ui/unified/CalendarDateInterval";
import CalendarLegend from "vek/ui/unified/CalendarLegend";
import CalendarLegendItem from "vek/ui/unified/CalendarLegendItem";
import CalendarMonthInterval from "vek/ui/unified/CalendarMonthInterval";
import CalendarTimeInterval from "vek/ui/unified/CalendarTimeInterval";
import type CalendarBase from "vek/ui/unified/calendar/CalendarBase";
import YearPicker from "vek/ui/unified/calendar/YearPicker";
import DateRange from "vek/ui/unified/DateRange";
import DateTypeRange from "vek/ui/unified/DateTypeRange";
import { describe, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { createHost, draw, own, show } from "../../../show";

const at = (text: string) => new Date(text.includes("T") ? text : `${text}T00:00`);
const selecting = (text: string) => ({ selectedDates: [new DateRange({ startDate: at(text) })] });
const all = (control: { getDomRef(): Element | null }, selector: string) => [
  ...(control.getDomRef()?.querySelectorAll<HTMLElement>(selector) ?? []),
];
const dayOf = (calendar: CalendarBase, key: string) => all(calendar, `[data-vek-day="${key}"]`)[0];
const headerPart = (calendar: CalendarBase, suffix: string) =>
  calendar._getHeader().getDomRef(suffix) as HTMLButtonElement;
const focused = () => document.activeElement as HTMLElement;
const pickerCell = (calendar: CalendarBase, text: string) =>
  all(calendar._oOpenPicker ?? calendar, ".vekUiCalItem").find((cell) => cell.textContent === text) as HTMLElement;

test.each([["2016-01-01"], [0], [new Date(Number.NaN)], [at("0000-12-31")], [new Date(10000, 0, 1)]])(
  "%s is refused as a date",
  (value) => {
    const range = own(new DateRange({ startDate: at("2016-05-04") }));
    expect(() => range.setStartDate(value as Date)).toThrow(`; ${range}`);
    expect(() => own(new Calendar()).setMinDate(value as Date)).toThrow();
    expect(range.getStartDate()).toEqual(at("2016-05-04"));
  },
);

test("legend items without a type take the colours that are left", () => {
  const items = (["Type02", "None", "None"] as const).map((type) => new CalendarLegendItem({ type }));
  const legend = show(new CalendarLegend({ items }));
  expect(all(legend, ".vekUiUnifiedLegendItem")).toHaveLength(7);
  expect(items.map((item) => item.getDomRef()?.className.slice(-2))).toEqual(["02", "01", "03"]);
});

describe("Calendar", () => {
  test.each([
    ["2015-02-10", 0, "20150201", 28],
    ["2015-02-10", 1, "20150126", 35],
    ["2016-10-10", 0, "20160925", 42],
  ])("the month of %s with weeks from day %i", (date, firstDayOfWeek, first, count) => {
    const days = all(show(new Calendar({ firstDayOfWeek, ...selecting(date) })), "[data-vek-day]");
    expect([days[0].dataset.vekDay, days.length]).toEqual([first, count]);
  });

  test("a special day is named by the legend, in both calendars", () => {
    const legend = own(new CalendarLegend({ items: [new CalendarLegendItem({ type: "Type04", text: "Fair" })] }));
    const specialDates = [new DateTypeRange({ type: "Type04", startDate: at("2016-06-07") })];
    const types = { primaryCalendarType: "Islamic", secondaryCalendarType: "Gregorian" } as const;
    const calendar = show(new Calendar({ legend, specialDates, ...types, ...selecting("2016-06-10") }));
    expect(dayOf(calendar, "20160607").ariaLabel).toMatch(/^Ramadan 2, 1437.*; Fair June 7, 2016/);
    expect(all(calendar, ".vekUiCalWeekNum")).toEqual([]);
  });

  test.each([
    ["2016-01-31", "{PageDown}", "20160229"],
    ["2016-01-31", "{ArrowRight}", "20160201"],
    ["2016-01-31", "{ArrowDown}", "20160207"],
    ["2016-05-01", "{ArrowLeft}", "20160430"],
    ["2016-02-29", "{Shift>}{PageUp}{/Shift}", "20150228"],
    ["2016-12-20", "{PageDown}", "20161224"],
  ])("from %s, %s leads to %s", async (date, keys, expected) => {
    show(new Calendar({ maxDate: at("2016-12-24") })).focusDate(at(date));
    await userEvent.keyboard(keys);
    expect(focused().dataset.vekDay).toBe(expected);
    expect(focused().classList).not.toContain("vekUiCalItemOtherMonth");
  });

  test("an interval is picked backwards and across months; days beyond the limits are not", async () => {
    const select = vi.fn();
    const calendar = show(new Calendar({ intervalSelection: true, maxDate: at("2016-06-20"), select }));
    calendar.focusDate(at("2016-06-01"));
    dayOf(calendar, "20160621").click();
    await userEvent.click(dayOf(calendar, "20160603"));
    await userEvent.click(dayOf(calendar, "20160530"), { force: true });
    const [range] = calendar.getSelectedDates();
    expect([range.getStartDate(), range.getEndDate()]).toEqual([at("2016-05-30"), at("2016-06-03")]);
    expect(select).toHaveBeenCalledTimes(2);
    expect([headerPart(calendar, "B1").textContent, focused().dataset.vekDay]).toEqual(["May", "20160530"]);
    expect(all(calendar, ".vekUiCalItemSelBetween")).toHaveLength(3);
  });

  test("several months move only when the focus leaves them", async () => {
    const calendar = show(new Calendar({ months: 2, ...selecting("2016-11-30") }));
    calendar.focus();
    await userEvent.keyboard("{ArrowRight}");
    expect([headerPart(calendar, "B2").textContent, focused().id]).toEqual([
      "2016",
      `${calendar.getId()}--Month1-20161201`,
    ]);
    await userEvent.keyboard("{PageDown}");
    expect(all(calendar, ".vekUiCalHeadText").map((name) => name.textContent)).toEqual(["December", "January"]);
  });

  test("the pickers keep the day and the limits, and Escape closes them before it cancels", async () => {
    const cancel = vi.fn();
    const calendar = show(new Calendar({ minDate: at("2015-02-10"), cancel, ...selecting("2016-03-31") }));
    await userEvent.click(headerPart(calendar, "B2"));
    expect(headerPart(calendar, "prev").disabled).toBe(true);
    await userEvent.click(pickerCell(calendar, "2015"));
    await userEvent.click(headerPart(calendar, "B1"));
    expect(pickerCell(calendar, "January").ariaDisabled).toBe("true");
    await userEvent.keyboard("{ArrowLeft}{Enter}");
    expect(focused().dataset.vekDay).toBe("20150228");
    await userEvent.click(headerPart(calendar, "B1"));
    await userEvent.keyboard("{Escape}");
    expect([focused().dataset.vekDay, cancel.mock.calls.length]).toEqual(["20150228", 0]);
    await userEvent.keyboard("{Escape}");
    expect(cancel).toHaveBeenCalledOnce();
  });

  test("Tab leads through the header and out, and back the same way", async () => {
    const calendar = show(new Calendar(selecting("2016-03-09")));
    const after = createHost().appendChild(document.createElement("button"));
    const stops = () => [dayOf(calendar, "20160309"), headerPart(calendar, "B1"), headerPart(calendar, "B2"), after];
    calendar.focus();
    for (const index of [1, 2, 3]) {
      await userEvent.tab();
      expect(focused()).toBe(stops()[index]);
    }
    await expect.poll(() => calendar.getDomRef("end")?.tabIndex).toBe(0);
    for (const index of [2, 1, 0]) {
      await userEvent.tab({ shift: true });
      expect(focused()).toBe(stops()[index]);
    }
  });
});

test("the year picker's pages end at the last year", async () => {
  const pageChange = vi.fn();
  const picker = show(new YearPicker({ year: 9980, pageChange }));
  picker._oItemNavigation.focusItem(5);
  await userEvent.keyboard("{PageDown}{PageDown}");
  expect([all(picker, ".vekUiCalItem")[0].textContent, focused().textContent]).toEqual(["9980", "9995"]);
  expect(pageChange).toHaveBeenCalledOnce();
});

describe("rows", () => {
  test("days page up to the limits, in place", async () => {
    const startDateChange = vi.fn();
    const limits = { minDate: at("2016-03-01"), maxDate: at("2016-03-12") };
    const calendar = show(new CalendarDateInterval({ startDate: at("2016-03-03"), ...limits, startDateChange }));
    const root = calendar.getDomRef();
    await userEvent.click(headerPart(calendar, "prev"));
    expect([calendar.getStartDate(), headerPart(calendar, "prev").disabled]).toEqual([at("2016-03-01"), true]);
    await userEvent.click(headerPart(calendar, "next"));
    expect([calendar.getStartDate(), headerPart(calendar, "next").disabled]).toEqual([at("2016-03-06"), true]);
    calendar.setStartDate(at("2016-03-01T00:30")).setDays(40);
    draw();
    expect(startDateChange).toHaveBeenCalledTimes(2);
    expect(calendar.getDomRef()).toBe(root);
    expect(all(calendar, ".vekUiCalHeadText").map((name) => name.style.width)).toEqual(["77.5%", "22.5%"]);
    expect(() => calendar.setStartDate(at("2016-03-13"))).toThrow("minDate and maxDate");
  });

  test("a key beyond the last day moves the row by one, and a picked month keeps the column", async () => {
    const calendar = show(new CalendarDateInterval({ startDate: at("2016-03-03"), pickerPopup: true }));
    calendar.focusDate(at("2016-03-09"));
    await userEvent.keyboard("{ArrowRight}");
    expect([calendar.getStartDate(), focused().dataset.vekDay]).toEqual([at("2016-03-04"), "20160310"]);
    await userEvent.click(headerPart(calendar, "B1"));
    expect(calendar._oPopup?.isOpen()).toBe(true);
    await userEvent.click(pickerCell(calendar, "May"));
    expect([calendar.getStartDate(), focused().dataset.vekDay]).toEqual([at("2016-05-04"), "20160510"]);
    expect(calendar._oPopup?.isOpen()).toBe(false);
  });

  test("over the days, the month picker pages up to the limit without moving the row", async () => {
    const calendar = show(new CalendarDateInterval({ startDate: at("2016-03-03"), maxDate: at("2016-05-20") }));
    await userEvent.click(headerPart(calendar, "B1"));
    await userEvent.click(headerPart(calendar, "next"));
    expect([calendar.getStartDate(), headerPart(calendar, "next").disabled]).toEqual([at("2016-03-03"), true]);
    await userEvent.click(pickerCell(calendar, "May"));
    expect([calendar.getStartDate(), focused().dataset.vekDay]).toEqual([at("2016-05-03"), "20160503"]);
  });

  test("months: limits are whole months and push each other and the row", async () => {
    const calendar = show(new CalendarMonthInterval({ startDate: at("2014-11-01"), maxDate: at("2015-12-31") }));
    expect(headerPart(calendar, "B2").textContent).toMatch(/2014.+2015/);
    calendar.setMinDate(at("2016-05-15"));
    draw();
    expect([calendar.getStartDate(), calendar.getMaxDate()]).toEqual([at("2016-05-01"), at("2016-05-31")]);
    expect(() => calendar.focusDate(at("2016-06-01"))).toThrow("minDate and maxDate");
    await userEvent.click(all(calendar, ".vekUiCalItem:not(.vekUiCalItemDsbl)")[0]);
    expect(calendar.getSelectedDates()[0].getStartDate()).toEqual(at("2016-05-01"));
  });

  test("hours: another day is picked from a calendar, at the same time of day", async () => {
    const calendar = show(new CalendarTimeInterval({ startDate: at("2016-03-03T08:20"), items: 6, pickerPopup: true }));
    await userEvent.click(headerPart(calendar, "B2"));
    await userEvent.keyboard("{ArrowDown}{Enter}");
    expect(calendar.getStartDate()).toEqual(at("2016-03-10T08:00"));
    await userEvent.keyboard("{ArrowRight}{Enter}");
    expect(calendar.getSelectedDates()[0].getStartDate()).toEqual(at("2016-03-10T09:00"));
  });
});
