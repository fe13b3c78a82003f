/*
 * Types dates, ranges and times into pickers and checks what they are taken for under different
 * languages, formats, bounds and bindings. Most tests enter a text and compare the text then shown
 * with the date or the model behind it. Some change state that all tests share, namely the format
 * locale and the clock. They register its return with onTestFinished, which runs after a failed
 * expectation too. Only Date is faked, so timers go on as usual.
 */
import DatePicker from "vek/m/DatePicker";
import DateRangeSelection from "vek/m/DateRangeSelection";
import DateTimePicker from "vek/m/DateTimePicker";
import TimePicker from "vek/m/TimePicker";
import cldr from "vek/ui/core/cldr/index";
import JSONModel from "vek/ui/model/json/JSONModel";
import ODataDate from "vek/ui/model/odata/type/Date";
import DateTimeOffset from "vek/ui/model/odata/type/DateTimeOffset";
import DateType from "vek/ui/model/type/Date";
import TimeType from "vek/ui/model/type/Time";
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { own, show } from "../../show";
import { changesOf, enter, nodeOf, textOf } from "./fieldHelpers";

test.each([
  [DatePicker, new Date(1950, 1, 1), "1950-02-01", "2/1/1950"],
  [DateTimePicker, new Date(1950, 1, 1, 14, 30, 15), "1950-02-01T14:30:15", "2/1/1950, 2:30:15 PM"],
  [TimePicker, new Date(1970, 0, 1, 14, 30, 15), "14:30:15", "2:30:15 PM"],
])("without a format the value is %#: the same text in all languages", (Picker, date, text, american) => {
  const configuration = vek.ui.getCore().getConfiguration();
  onTestFinished(() => void configuration.setFormatLocale(""));
  const read = (value: string) => own(new Picker({ value })).getDateValue();
  configuration.setFormatLocale("en-US");
  // The American text is no longer what a picker writes, but it has to remain readable under its
  // own locale.
  expect(read(american)).toEqual(date);
  // Collects the locales that fail, so that one run names them all. The dates are compared as
  // numbers, since two Date objects are never identical; a missing date becomes 0 and counts as
  // wrong.
  const wrong = cldr.locales.filter((locale: string) => {
    configuration.setFormatLocale(locale);
    const written = own(new Picker({ dateValue: date })).getValue();
    return written !== text || Number(read(written)) !== Number(date);
  });
  expect(wrong).toEqual([]);
});

test.each([
  ["short", "1/4/27 - 2/3/27", "04/01/2027 - 03/02/2027"],
  ["medium", "Jan 4, 2027 - May 3, 2027", "4 Jan 2027 - 3 May 2027"],
  ["MMM d, y", "Jan 4, 2027", "Jan 4, 2027"],
  ["MM/dd/yyyy", "01/04/2027 - 02/03/2027", "01/04/2027 - 02/03/2027"],
])(
  "a range that a record keeps is the same in New York, Berlin and London (%s)",
  async (displayFormat, typed, seen) => {
    const configuration = vek.ui.getCore().getConfiguration();
    onTestFinished(() => void configuration.setFormatLocale(""));
    const model = new JSONModel({ x: null });
    const create = (locale: string) => {
      configuration.setFormatLocale(locale);
      return show(new DateRangeSelection({ displayFormat, value: "{/x}" }).setModel(model));
    };
    const field = create("en-US");
    await enter(field, typed);
    expect(textOf(field)).toBe(typed);
    const others = ["de", "en-GB"].map(create);
    const rangeOf = (one: DateRangeSelection) => [one.getDateValue(), one.getSecondDateValue()];
    // Typed in New York, 1/4/27 - 2/3/27 means 4 January to 3 February. A British field that read
    // this very text from the model would take it for 1 April to 2 March, so equal dates prove
    // that the stored text does not depend on the language.
    expect(others.map(rangeOf)).toEqual([rangeOf(field), rangeOf(field)]);
    expect(textOf(others[1])).toBe(seen);
  },
);

test.each([
  ["no type", undefined, "20270114"],
  ["a date type", new DateType({ pattern: "dd.MM.yyyy", source: { pattern: "yyyyMMdd" } }), "20270114"],
  ["an OData type", new ODataDate({ pattern: "dd.MM.yyyy" }), "2027-01-14"],
])("what is beyond the bounds or no date stays out of a model with %s, and is told", async (_name, type, stored) => {
  const model = new JSONModel({ due: stored });
  const messages = vek.ui.getCore().getMessageManager();
  const settings = { valueFormat: "yyyyMMdd", displayFormat: "dd.MM.yyyy", maxDate: new Date(2027, 0, 31) };
  const picker = show(new DatePicker({ ...settings, value: { path: "/due", type } }).setModel(model));
  const heard = changesOf(picker);
  messages.registerObject(picker, true);
  // The first text is one day beyond maxDate, the second is a day that February does not have.
  for (const typed of ["01.02.2027", "30.02.2027"]) {
    await enter(picker, typed);
    expect([textOf(picker), picker.getValueState(), model.getProperty("/due")]).toEqual([typed, "Error", stored]);
  }
  await enter(picker, "14.1.27");
  // The typed day is the stored one, so the model looks as before, and the state shows that the
  // entry was accepted.
  expect([textOf(picker), picker.getValueState(), model.getProperty("/due")]).toEqual(["14.01.2027", "None", stored]);
  expect(heard.map((change) => change.split(" ")[1])).toEqual(["false", "false", "true"]);
});

test.each([
  [DatePicker, "1/1/2030"],
  [DateRangeSelection, "13/13/13"],
  [TimePicker, "25:00"],
])(
  "what is refused for a bound date is told, and gives way to the next record's equal date (%#)",
  async (Picker, typed) => {
    const due = new Date(2027, 0, 14, 9, 30);
    // Both records hold the same Date object, so the value of the binding is equal before and
    // after the move. The refused text has to go nevertheless.
    const model = new JSONModel([{ due }, { due }]);
    // 25:00 is refused without any bound, as no clock has that hour.
    const settings = Picker === TimePicker ? { displayFormat: "HH:mm" } : { maxDate: new Date(2028, 0, 1) };
    const picker = show(new Picker({ ...settings, dateValue: "{due}" }).setModel(model).bindElement("/0"));
    const shown = textOf(picker);
    vek.ui.getCore().getMessageManager().registerObject(picker, true);
    await enter(picker, typed);
    expect([textOf(picker), picker.getValueState(), model.getProperty("/0/due")]).toEqual([typed, "Error", due]);
    picker.bindElement("/1");
    expect([textOf(picker), picker.getValueState(), model.getData()]).toEqual([shown, "None", [{ due }, { due }]]);
  },
);

test("today can be typed where now is the earliest date", async () => {
  const now = new Date();
  const picker = show(new DatePicker({ minDate: now, displayFormat: "yyyy-MM-dd" }));
  const today = [now.getFullYear(), now.getMonth() + 1, now.getDate()].map((part) => String(part).padStart(2, "0"));
  await enter(picker, today.join("-"));
  // Midnight of today is before now, so a plain comparison with minDate would refuse the entry.
  // The date becomes now itself, the earliest moment allowed.
  expect([picker._bValid, picker.getDateValue()]).toEqual([true, now]);
});

test.each([
  ["13/2/27-15/2/27", "13.02.2027 – 15.02.2027"],
  ["24.12.-3.1.", "24.12.2026 – 03.01.2027"],
  ["24.12.-3.1.28", "24.12.2027 – 03.01.2028"],
  ["1.2.-3.2.28", "01.02.2028 – 03.02.2028"],
  ["010227 030227", "01.02.2027 – 03.02.2027"],
  ["13-2-27", "13.02.2027"],
  ["13.-15.2.27", "13.02.2027 – 15.02.2027"],
  ["13-15 Feb", "13.02.2027 – 15.02.2027"],
  ["Feb 13-15, 2028", "13.02.2028 – 15.02.2028"],
  ["Feb-13-15", "13.02.2015"],
  ["5 - 9", "5 - 9"],
  ["13/2-15", "13/2-15"],
  ["14 Feb 12", "14.02.2012"],
])("a range takes the keys %s", async (keys, shown) => {
  // Years that are left out are found from this day. 24.12.-3.1. is the turn of the year just
  // past, 2026 to 2027. A year at the end also settles the start: 24.12.-3.1.28 begins in 2027,
  // since a start in December 2028 would be after the end. 5 - 9 names no month and is left as
  // typed.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date(2027, 0, 5, 12) });
  onTestFinished(() => void vi.useRealTimers());
  const field = show(new DateRangeSelection({ displayFormat: "dd.MM.yyyy", delimiter: "–" }));
  await userEvent.click(nodeOf(field, "inner"));
  await userEvent.keyboard(`${keys}{Enter}`);
  expect(textOf(field)).toBe(shown);
});

// A year on one side settles the other: from Dec 28, 2027 the next Jan 3 is in 2028, while Jan 14
// - Jan 20, 2028 needs no change of year.
test.each([
  ["Dec 28 - Jan 3, 2028", "Dec 28, 2027 - Jan 3, 2028"],
  ["Dec 28, 2027 – Jan 3", "Dec 28, 2027 - Jan 3, 2028"],
  ["Jan 14 - Jan 20, 2028", "Jan 14, 2028 - Jan 20, 2028"],
  ["3 Jan 01 - 4 Feb 03", "Jan 3, 2001 - Feb 4, 2003"],
  ["1/1/28~5/1/28", "Jan 1, 2028 - May 1, 2028"],
])("of a range, %s means the years nearest to each other", async (typed, shown) => {
  const field = show(new DateRangeSelection());
  await enter(field, typed);
  expect(textOf(field)).toBe(shown);
});

test("a range of days without a year is in one year in Thailand too", async () => {
  const configuration = vek.ui.getCore().getConfiguration();
  onTestFinished(() => void configuration.setFormatLocale(""));
  onTestFinished(() => void vi.useRealTimers());
  // So late in December, the February and May that come next are both in 2027, and this year has
  // to be given to both ends.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date(2026, 11, 28, 12) });
  configuration.setFormatLocale("th");
  const field = show(new DateRangeSelection());
  await enter(field, "3 ก.พ. - 7 พ.ค.");
  expect(textOf(field)).toBe("3 ก.พ. 2027 - 7 พ.ค. 2027");
});

test("a typed or picked day keeps the time of the appointment", async () => {
  const picker = show(new DatePicker({ dateValue: new Date(2027, 0, 14, 9, 30) }));
  await enter(picker, "1/15/2027");
  expect(picker.getDateValue()).toEqual(new Date(2027, 0, 15, 9, 30));
  // The popup starts from the 15th, and one step to the right makes it the 16th, still at 09:30.
  await userEvent.keyboard("{F4}{ArrowRight}{Enter}");
  expect(picker.getDateValue()).toEqual(new Date(2027, 0, 16, 9, 30));
});

// The maximum of the first type is midnight of 15 January, yet 09:30 on that day has to pass, as
// the bound is meant by the day.
test.each([
  ["day", DatePicker, new DateType({ pattern: "dd.MM.yyyy" }, { maximum: new Date(2027, 0, 15) }), "15.01.2027"],
  ["day over OData", DatePicker, new DateTimeOffset({ pattern: "dd.MM.yyyy" }).setV4(), "15.01.2027"],
  ["time", TimePicker, new TimeType({ pattern: "HH:mm" }), "10:15"],
])("a type that shows only the %s leaves the rest of the model's date alone", async (_name, Picker, type, typed) => {
  const former = new Date(2027, 0, 14, 9, 30);
  // The OData type gets its date as ISO text and the others as a Date; new Date at the end reads
  // both.
  const model = new JSONModel({ x: type instanceof DateTimeOffset ? former.toISOString() : former });
  await enter(show(new Picker({ value: { path: "/x", type } }).setModel(model)), typed);
  const expected = Picker === TimePicker ? new Date(2027, 0, 14, 10, 15) : new Date(2027, 0, 15, 9, 30);
  expect(new Date(model.getProperty("/x"))).toEqual(expected);
});

test("a typed time keeps the day of the appointment", async () => {
  const picker = show(new TimePicker({ dateValue: new Date(2027, 0, 14, 9, 30), displayFormat: "HH:mm" }));
  await enter(picker, "10:15");
  expect(picker.getDateValue()).toEqual(new Date(2027, 0, 14, 10, 15));
});
