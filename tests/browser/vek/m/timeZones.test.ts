/*
 * Checks that pickers keep the right day or instant across time zones and clock changes, whether a
 * value is shown, typed or confirmed in the popup. A test sets its zone with liveIn before it
 * creates dates and controls, because local times are reckoned in the zone of that moment.
 */
import DatePicker from "vek/m/DatePicker";
import DateTimePicker from "vek/m/DateTimePicker";
import type InputBase from "vek/m/InputBase";
import TimePicker from "vek/m/TimePicker";
import JSONModel from "vek/ui/model/json/JSONModel";
import ODataDateTime from "vek/ui/model/odata/type/DateTime";
import DateTimeOffset from "vek/ui/model/odata/type/DateTimeOffset";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { liveIn } from "../../liveIn";
import { show } from "../../show";
import { changesOf, enter, nodeOf, textOf } from "./fieldHelpers";

async function confirm(picker: InputBase & { _isOpen(): boolean }, key: string): Promise<void> {
  await userEvent.click(nodeOf(picker, "icon"));
  await expect.poll(() => nodeOf(picker, "inner").ariaExpanded).toBe("true");
  await userEvent.keyboard(key);
  await expect.poll(() => picker._isOpen()).toBe(false);
}

test.each(["America/Los_Angeles", "Asia/Tokyo", "Pacific/Auckland", "America/Havana"])(
  "a service's day is the same day in %s, shown and typed",
  async (zone) => {
    await liveIn(zone);
    const model = new JSONModel({ due: new Date("2026-03-08") });
    const type = new ODataDateTime({ pattern: "dd.MM.yyyy" }, { displayFormat: "Date" });
    const picker = show(new DatePicker({ value: { path: "/due", type } }).setModel(model));
    expect(textOf(picker)).toBe("08.03.2026");
    // Another day is typed first, so that the way back to the 8th is a real change. Midnight UTC
    // of that day is still 7 March in Los Angeles, and in Havana the clocks skip local midnight.
    for (const day of ["29.3.26", "8.3.26"]) await enter(picker, day);
    expect(model.getProperty("/due")).toEqual(new Date("2026-03-08"));
  },
);

test("the hour that a clock change repeats keeps its instant, and the one that it skips is refused", async () => {
  await liveIn("Europe/Berlin");
  // In Berlin this is the second 02:30 of the night; the first was an hour earlier, at 00:30 UTC.
  // The text is the same for both, so neither a confirmation nor the same text typed again may
  // replace the instant.
  const second = new Date("2026-10-25T01:30:00Z");
  const model = new JSONModel({ start: second });
  const value = { path: "/start", type: new DateTimeOffset({ pattern: "dd.MM.yyyy HH:mm" }) };
  const bound = show(new DateTimePicker({ value }).setModel(model));
  const heard = changesOf(bound);
  await confirm(bound, "{F4}");
  await enter(bound, "25.10.26 2:30");
  expect([model.getProperty("/start"), textOf(bound), heard]).toEqual([second, "25.10.2026 02:30", []]);
  for (const [Picker, key] of [
    [DateTimePicker, "{F4}"],
    [TimePicker, "{Enter}"],
  ] as const) {
    const picker = show(new Picker({ dateValue: second }));
    await confirm(picker, key);
    expect(picker.getDateValue()).toEqual(second);
  }
  // On this day Berlin goes from 02:00 straight to 03:00.
  await enter(bound, "29.03.2026 02:30");
  expect([textOf(bound), model.getProperty("/start")]).toEqual(["29.03.2026 02:30", second]);
});

test("a time that stands with its zone keeps its hour in summer, and a day that a country has left out is refused", async () => {
  await liveIn("Europe/Berlin");
  const time = show(new TimePicker({ dateValue: new Date(2026, 6, 1, 14, 30), displayFormat: "long" }));
  await enter(time, "3:45:00 PM GMT+02:00");
  expect(time.getDateValue()).toEqual(new Date(2026, 6, 1, 15, 45));
  await liveIn("Pacific/Apia");
  const day = show(new DatePicker());
  // Samoa went from 29 to 31 December 2011 when it changed sides of the date line.
  await enter(day, "12/30/2011");
  expect([textOf(day), day.getDateValue()]).toEqual(["12/30/2011", null]);
});
