/*
 * Puts date, range, time and combined pickers through typing, keys, clicks in the calendar and
 * calls of their setters, and compares the text shown, the value, the dates and the change events.
 * An event is noted as the new value followed by whether it was valid, so "20270105 true" is an
 * accepted entry. Most dates are local ones of January 2027, and the calendar's days are found by
 * an attribute in the form yyyyMMdd. Tests that resize the window or imitate a phone check that
 * what matters remains visible and reachable. The last tests combine pickers with bindings whose
 * types, formats or records arrive late.
 */
import DatePicker from "vek/m/DatePicker";
import DateRangeSelection from "vek/m/DateRangeSelection";
import DateTimePicker from "vek/m/DateTimePicker";
import Text from "vek/m/Text";
import TimePicker from "vek/m/TimePicker";
import JSONModel from "vek/ui/model/json/JSONModel";
import DateTime from "vek/ui/model/odata/type/DateTime";
import DateTimeOffset from "vek/ui/model/odata/type/DateTimeOffset";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import DateType from "vek/ui/model/type/Date";
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { draw, own, show } from "../../show";
import { actAsPhone, changesOf, enter, nodeOf, textOf } from "./fieldHelpers";

/**
 * The two formats differ, so that a value confused with the displayed text would be noticed:
 * January 14 is 20270114 in one and 14.01.2027 in the other.
 */
const FORMATS = { valueFormat: "yyyyMMdd", displayFormat: "dd.MM.yyyy" };
const january = (day: number, ...time: number[]) => new Date(2027, 0, day, ...time);
/**
 * The calendar has to exist and show the day's month, otherwise there is no such cell, which the
 * cast conceals.
 */
const dayCell = (picker: DatePicker, day: string) =>
  nodeOf(picker._oCalendar).querySelector(`[data-vek-day="${day}"]`) as HTMLElement;
const open = (picker: DatePicker) => userEvent.click(nodeOf(picker, "icon"));

describe("DatePicker", () => {
  // Typing the date that is already set causes no event. An impossible day or one past the maximum
  // stays in the field as typed and is reported as invalid, while the date keeps its last valid
  // state. An emptied field is valid and has no date; its event begins with a space because the
  // value before it is empty.
  test.each([
    ["5.1.2027", "05.01.2027", ["20270105 true"], january(5)],
    ["14.1.2027", "14.01.2027", [], january(14)],
    ["30.02.2027", "30.02.2027", ["30.02.2027 false"], january(14)],
    ["01.01.2030", "01.01.2030", ["01.01.2030 false"], january(14)],
    ["", "", [" true"], null],
  ])("takes over the typed %j", async (typed, shown, changes, date) => {
    const picker = show(new DatePicker({ value: "20270114", ...FORMATS, maxDate: new Date(2028, 0, 1) }));
    const heard = changesOf(picker);
    await enter(picker, typed);
    // Drawing anew must not lose a text that couldn't be read as a date.
    picker.rerender();
    expect([textOf(picker), heard, picker.getDateValue()]).toEqual([shown, changes, date]);
  });

  test("keeps a date outside the bounds until they admit it, and swaps bounds that cross", async () => {
    const picker = show(new DatePicker({ ...FORMATS, maxDate: january(10), value: "20270105" }));
    const heard = changesOf(picker);
    // January 20 is past the maximum of January 10. The field shows it, but the date remains
    // January 5, and Enter alone reports nothing, as the user typed nothing.
    picker.setValue("20270120").focus();
    await userEvent.keyboard("{Enter}");
    expect([textOf(picker), picker.getDateValue(), heard]).toEqual(["20.01.2027", january(5), []]);
    // The new maximum admits the 20th, so the date that had been waiting is taken over.
    picker.setMaxDate(january(31));
    draw();
    expect(picker.getDateValue()).toEqual(january(20));
    // A later minimum moves the value up to itself: the 20th becomes the 25th.
    expect(picker.setMinDate(january(25)).getValue()).toBe("20270125");
    // The maximum of January 2 now lies before the minimum of January 25, and the two change
    // places. The date is removed first, so just the bounds are at stake.
    picker.setDateValue(null).setMaxDate(january(2));
    draw();
    expect([picker.getMinDate(), picker.getMaxDate()]).toEqual([january(2), january(25)]);
  });

  test("a value format that comes after the date writes the value anew", () => {
    const picker = own(new DatePicker({ dateValue: january(10), valueFormat: "dd/MM/yy" }));
    // The format changes how the value is written, but not the date itself.
    expect([picker.getValue(), picker.getDateValue()]).toEqual(["10/01/27", january(10)]);
    // Under the old format 20270105 can't be read as the intended day. The format that follows
    // makes sense of it.
    expect(picker.setValue("20270105").setValueFormat("yyyyMMdd").getDateValue()).toEqual(january(5));
  });

  test("refuses what is no date, no year or no legend", () => {
    const picker = own(new DatePicker());
    expect(() => picker.setDateValue("today" as never)).toThrow(`date object; ${picker}`);
    expect(() => picker.setMaxDate(new Date(10_000, 0))).toThrow("between 0001-01-01 and 9999-12-31");
    expect(() => picker.setLegend(own(new Text()))).toThrow("is not a vek.ui.unified.CalendarLegend");
  });

  test("takes both formats from a bound type", async () => {
    const model = new JSONModel({ due: january(14) });
    // The type's pattern has to win over both formats set here, in the text as well as in the
    // placeholder. Typing 2027/1/3 shows that leading zeros may be left out.
    const picker = new DatePicker(FORMATS).setModel(model);
    show(picker.bindProperty("value", { path: "/due", type: new DateType({ pattern: "yyyy/MM/dd" }) }));
    expect([textOf(picker), picker._getPlaceholder()]).toEqual(["2027/01/14", "yyyy/MM/dd"]);
    await enter(picker, "2027/1/3");
    expect([model.getProperty("/due"), picker.getDateValue()]).toEqual([january(3), january(3)]);
  });

  // Page keys step by a day, with Shift by a month and with Alt by a year. A day that the target
  // month lacks becomes its last one: January 31 turns into February 28. A month back from January
  // 20 would be before the minimum, so the step ends at January 10. In the last case Escape takes
  // back the typed 9, and Enter then changes nothing.
  test.each([
    ["20271231", "{PageUp}", "20280101"],
    ["20270131", "{Shift>}{PageUp}{/Shift}", "20270228"],
    ["20280229", "{Alt>}{PageUp}{/Alt}", "20290228"],
    ["20270120", "{Shift>}{PageDown}{/Shift}", "20270110"],
    ["20270120", "9{Escape}{Enter}", "20270120"],
  ])("steps from %s by %s to %s", async (value, keys, expected) => {
    const picker = show(new DatePicker({ ...FORMATS, value, minDate: january(10) }));
    picker.focus();
    await userEvent.keyboard(keys);
    expect(picker.getValue()).toBe(expected);
  });

  test("shows typed text in the calendar, takes a picked day and gives the focus back", async () => {
    // The minimum has a time, nine o'clock. Midnight of January 13 would be too early, so picking
    // that day yields the minimum itself, time included.
    const picker = show(new DatePicker({ ...FORMATS, minDate: january(13, 9) }));
    const heard = changesOf(picker);
    await userEvent.fill(nodeOf(picker, "inner"), "14.1.2027");
    await userEvent.keyboard("{F4}");
    expect(document.activeElement).toBe(dayCell(picker, "20270114"));
    // Moving to the next day and pressing Escape doesn't choose it, which is why no event for
    // January 15 appears below.
    await userEvent.keyboard("{ArrowRight}{Escape}");
    expect([picker._isOpen(), document.activeElement]).toEqual([false, nodeOf(picker, "inner")]);
    await open(picker);
    expect(nodeOf(picker, "inner").ariaExpanded).toBe("true");
    const [field, calendar] = [nodeOf(picker), nodeOf(picker._oCalendar)].map((node) => node.getBoundingClientRect());
    // The calendar must open below the field and not cover it.
    expect(calendar.top).toBeGreaterThan(field.bottom);
    await userEvent.click(dayCell(picker, "20270113"));
    expect([heard, picker.getDateValue()]).toEqual([["20270114 true", "20270113 true"], january(13, 9)]);
    expect([picker._isOpen(), document.activeElement]).toEqual([false, nodeOf(picker, "inner")]);
  });

  // Today lies past the maximum in both cases, so the calendar can't open there. Without a minimum
  // it opens at the maximum, otherwise at the minimum.
  test.each([
    [null, "20010520"],
    [new Date(2001, 1, 3), "20010203"],
  ])("with a past maximum and the minimum %s opens at %s", async (minDate, day) => {
    const picker = show(new DatePicker({ minDate, maxDate: new Date(2001, 4, 20) }));
    await open(picker);
    expect(document.activeElement).toBe(dayCell(picker, day));
  });
});

describe("DateRangeSelection", () => {
  // Dates in the wrong order are swapped, and a hyphen without spaces or a space alone may
  // separate them, even where the format itself contains those characters. A single month is a
  // valid range of one date. A start before the minimum or a third date makes the text invalid,
  // and it is then kept as entered.
  test.each([
    ["yyyy-MM-dd", "2027-01-20 - 2027-01-05", "2027-01-05 - 2027-01-20", true],
    ["d.M.yyyy", "05.01.2027-6.1.2027", "5.1.2027 - 6.1.2027", true],
    ["d.M.yyyy", "5.1.2027 6.1.2027", "5.1.2027 - 6.1.2027", true],
    ["MMM yyyy", "Feb 2027", "Feb 2027", true],
    ["d.M.yyyy", "1.1.2027-6.1.2027", "1.1.2027-6.1.2027", false],
    ["d.M.yyyy", "5.1.2027-6.1.2027-7.1.2027", "5.1.2027-6.1.2027-7.1.2027", false],
  ])("reads in %s the text %s, typed or set", async (displayFormat, text, shown, valid) => {
    const typed = show(new DateRangeSelection({ displayFormat, minDate: january(2) }));
    const heard = changesOf(typed);
    await enter(typed, text);
    // The value is given ahead of the display format here, so the text has to be understood in the
    // format that follows it. The result must equal that of typing.
    const set = show(new DateRangeSelection({ minDate: january(2), value: text, displayFormat }));
    expect([textOf(typed), textOf(set), heard]).toEqual([shown, shown, [`${shown} ${valid}`]]);
    expect([set.getFrom(), set.getTo()]).toEqual([typed.getDateValue(), typed.getSecondDateValue()]);
    expect(set.getFrom() !== null).toBe(valid);
  });

  test.each([
    ["dd.MM.", "dd.MM. to dd.MM."],
    ["dd\u200f/MM", "dd\u200f/MM\u200f to \u200fdd\u200f/MM"],
  ])("is named after the format %s that it has now", (displayFormat, name) => {
    const field = show(new DateRangeSelection());
    // Both settings change after the field was drawn. The placeholder and the hidden label have to
    // follow without drawing again.
    field.setDisplayFormat(displayFormat).setDelimiter("to");
    const texts = [field.getFocusDomRef()?.getAttribute("placeholder"), field.getDomRef("labelledby")?.textContent];
    expect(texts).toEqual([name, name]);
  });

  test("refuses foreign characters and page keys, and closes after the second day", async () => {
    const field = show(new DateRangeSelection({ displayFormat: "d.M.yyyy", delimiter: "" }));
    const heard = changesOf(field);
    field.focus();
    // The x is ignored, which leaves 4.1.2027. Page Up after Enter must not shift the range, as
    // the list of events below has no further entry for it.
    await userEvent.keyboard("4.x1.2027 5.1.2027{Enter}{PageUp}");
    await open(field);
    // The first click sets one end and leaves the calendar open. The second day is earlier, so the
    // two are put in order: the 12th to the 20th.
    await userEvent.click(dayCell(field, "20270120"));
    expect(field._isOpen()).toBe(true);
    await userEvent.click(dayCell(field, "20270112"));
    expect([field._isOpen(), heard]).toEqual([false, ["4.1.2027 – 5.1.2027 true", "12.1.2027 – 20.1.2027 true"]]);
    // A maximum inside the range cuts its end off at the 15th and keeps its start.
    expect(field.setMaxDate(january(15)).getValue()).toBe("12.1.2027 – 15.1.2027");
  });
});

describe("DateTimePicker", () => {
  const settings = { displayFormat: "d.M.yyyy HH:mm 'hrs'", valueFormat: "yyyyMMddHHmm" };
  // Opening takes time, so the state is polled until the field says that it is expanded.
  const isOpened = (picker: DatePicker) => expect.poll(() => nodeOf(picker, "inner").ariaExpanded).toBe("true");

  test("joins the day and the wheels within the bounds, and only when confirmed", async () => {
    const picker = show(new DateTimePicker({ ...settings, dateValue: january(14, 16, 30), maxDate: january(15, 12) }));
    const heard = changesOf(picker);
    await open(picker);
    await isOpened(picker);
    expect(picker._oSliders?._getWheels().map((wheel) => wheel.getSelectedValue())).toEqual(["16", "30"]);
    // This choice is dropped with Escape, so the 12th must not appear among the events.
    await userEvent.click(dayCell(picker, "20270112"));
    await userEvent.keyboard("{Escape}");
    await expect.poll(() => picker._isOpen()).toBe(false);
    await open(picker);
    await isOpened(picker);
    // The wheels still say 16:30, which on the 15th is later than the maximum of noon. On
    // confirmation with F4 the result is therefore cut to 12:00.
    await userEvent.click(dayCell(picker, "20270115"));
    await userEvent.keyboard("{F4}");
    await expect.poll(() => picker._isOpen()).toBe(false);
    expect([heard, document.activeElement]).toEqual([["202701151200 true"], nodeOf(picker, "inner")]);
  });

  test.each([DateTimePicker, TimePicker])(
    "in a window as low as a laptop's at 200 % shows what is chosen",
    async (Picker) => {
      const { innerWidth, innerHeight } = window;
      // The size of the window would otherwise carry over to the tests that follow.
      onTestFinished(() => page.viewport(innerWidth, innerHeight));
      await page.viewport(683, 324);
      const picker = show(new Picker({ dateValue: january(28, 14, 35) }));
      nodeOf(picker).style.marginTop = "120px";
      await open(picker as DatePicker);
      await isOpened(picker as DatePicker);
      // Tests the middle of the element: if something else covers that point, or it lies outside
      // the window, the element found there isn't part of the node.
      const isSeen = (node: Element) => {
        const { left, top, width, height } = node.getBoundingClientRect();
        return node.contains(document.elementFromPoint(left + width / 2, top + height / 2));
      };
      const chosen = () =>
        [...document.querySelectorAll('[data-vek-day="20270128"], .vekMTimePickerSlider')].map(isSeen);
      // The count matters as well, because every() is true for an empty list. The time picker has
      // no day cell, so its wheels alone have to exceed two.
      await expect.poll(() => chosen().length > 2 && chosen().every(Boolean)).toBe(true);
    },
  );

  test("on a phone goes from the day to the time", async () => {
    actAsPhone();
    const picker = show(new DateTimePicker({ ...settings, dateValue: january(14, 16, 30) }));
    await open(picker);
    await isOpened(picker);
    await userEvent.click(dayCell(picker, "20270112"));
    // Choosing a day replaces the calendar with the wheels, as a phone shows one at a time.
    expect(nodeOf(picker._oCalendar).checkVisibility()).toBe(false);
    // Moves the hour from 16 to 17, while the minutes stay at 30. The value is then written by the
    // OK button.
    await userEvent.keyboard("{ArrowDown}");
    await userEvent.click(nodeOf(picker, "OK"));
    expect(picker.getValue()).toBe("202701121730");
  });
});

// The date-only type stores midnight in UTC, the other one a moment in local time with its
// seconds. The year 1941 would come out as another century if just two digits of it survived.
test.each([
  [DatePicker, new DateTime(null, { displayFormat: "Date" }), "Mar 8, 1941", new Date(Date.UTC(1941, 2, 8))],
  [DateTimePicker, new DateTimeOffset(), "Mar 8, 1941, 1:02:03 PM", new Date(1941, 2, 8, 13, 2, 3)],
])("a value with an OData type keeps its century and its seconds (%#)", async (Picker, type, typed, stored) => {
  const model = new JSONModel({ date: null });
  await enter(show(new Picker({ value: { path: "/date", type } }).setModel(model)), typed);
  expect(model.getProperty("/date")).toEqual(stored);
});

test("a date is read as the app shows it, though its service's type, which has another format, comes while it is typed", async () => {
  const model = new JSONModel({ date: null });
  const field = show(new DatePicker({ value: "{/date}", displayFormat: "dd/MM/yyyy" }).setModel(model));
  const input = field.getFocusDomRef() as HTMLInputElement;
  await userEvent.type(input, "03/02");
  // The type arrives halfway through the typing. The text must still be read as day/month, so
  // 03/02 is February 3 and not March 2, and the field goes on showing it in the app's format.
  field.getBinding<PropertyBinding>("value")?.setType(new DateTime(null, { displayFormat: "Date" }), "string");
  await userEvent.keyboard("/2027{Enter}");
  expect([model.getProperty("/date"), input.value]).toEqual([new Date(Date.UTC(2027, 1, 3)), "03/02/2027"]);
});

test("a range is read in a display format that comes after it, and reaches bound from and to", async () => {
  // Read day first, as the later display format says, the text means February 1 to April 3. Read
  // month first it would be January 2 to March 4, so the two can't be confused.
  const field = show(new DateRangeSelection({ value: "01/02/2015 - 03/04/2015", displayFormat: "dd/MM/yyyy" }));
  expect([field.getFrom(), field.getTo()]).toEqual([new Date(2015, 1, 1), new Date(2015, 3, 3)]);
  // A new format rewrites the text but keeps both dates.
  expect(field.setDisplayFormat("MM/dd/yyyy").getValue()).toBe("02/01/2015 - 04/03/2015");
  const model = new JSONModel({});
  await enter(field.bindProperty("from", "/from").bindProperty("to", "/to").setModel(model), "01/05/2027 - 01/07/2027");
  expect(model.getData()).toEqual({ from: january(5), to: january(7) });
});

test("both dates of a range that is entered before there is a record are that record's once it comes", async () => {
  const model = new JSONModel({});
  const field = new DateRangeSelection().bindProperty("dateValue", "first").bindProperty("secondDateValue", "second");
  // The path leads to no record yet, so there is nowhere to store what is entered.
  show(field).setModel(model).bindElement("/order");
  await enter(field, "Jan 5, 2027 - Jan 7, 2027");
  // The record comes with empty dates, which must not clear the field. Instead, both typed dates
  // go into it.
  model.setProperty("/order", { first: null, second: null });
  await vi.waitFor(() => expect(model.getData()).toEqual({ order: { first: january(5), second: january(7) } }));
  expect(textOf(field)).toBe("Jan 5, 2027 - Jan 7, 2027");
});

test("an empty field shows what can be typed: an example in place of letters that stand for words", () => {
  // The examples use the current year, so the expected texts can't be fixed.
  const year = new Date().getFullYear();
  const placeholders = [
    new DatePicker(),
    new DateRangeSelection(),
    new DateTimePicker(),
    new TimePicker(),
    new TimePicker({ displayFormat: "HH:mm" }),
  ].map((picker) => show(picker).getFocusDomRef()?.getAttribute("placeholder")?.replace(/\s/g, " "));
  expect(placeholders).toEqual([
    `e.g. Dec 31, ${year}`,
    `e.g. Dec 1, ${year} - Dec 31, ${year}`,
    `e.g. Dec 31, ${year}, 5:30:00 PM`,
    "e.g. 5:30 PM",
    "HH:mm",
  ]);
});

test("a phone on its side shows the focused day of a month that is higher than the window", async () => {
  const { innerWidth: width, innerHeight: height } = window;
  onTestFinished(() => page.viewport(width, height));
  // The window is lower than the calendar's month, so the last weeks can be reached by scrolling
  // alone. January 28 has to be brought into view completely, not just focused.
  await page.viewport(568, 232);
  const picker = show(new DatePicker({ dateValue: new Date(2027, 0, 28) }));
  await userEvent.click(nodeOf(picker, "inner"));
  await userEvent.keyboard("{F4}");
  const day = page.getByRole("gridcell", { name: "January 28, 2027" });
  await expect.element(day).toHaveFocus();
  await expect.element(day).toBeInViewport({ ratio: 1 });
  await userEvent.keyboard("{Escape}");
});
