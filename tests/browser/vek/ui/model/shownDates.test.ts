import Configuration from "vek/ui/core/Configuration";
import cldr from "vek/ui/core/cldr/index";
import ODataDate from "vek/ui/model/odata/type/Date";
import ODataDateTime from "vek/ui/model/odata/type/DateTime";
import DateTimeOffset from "vek/ui/model/odata/type/DateTimeOffset";
import ODataTime from "vek/ui/model/odata/type/Time";
import TimeOfDay from "vek/ui/model/odata/type/TimeOfDay";
import type SimpleType from "vek/ui/model/SimpleType";
import DateType from "vek/ui/model/type/Date";
import DateTime from "vek/ui/model/type/DateTime";
import Time from "vek/ui/model/type/Time";
import type { Value, Values } from "vek/ui/model/types";
import { expect, onTestFinished, test } from "vitest";

type TypeClass = new (formatOptions: Values, constraints?: Values) => SimpleType;

const DAYS = ["0026", "1850", "1950", "2026", "2090", "9999"].map((year) => `${year}-02-28`);
const at = (time: string) => DAYS.map((day) => new Date(`${day}T${time}`));

test.each<[string, TypeClass, Values | undefined, Value[]]>([
  ["a day", DateType, undefined, at("00:00")],
  ["a day as text", ODataDate, undefined, DAYS],
  ["a day of V2", ODataDateTime, { displayFormat: "Date" }, DAYS.map((day) => new Date(day))],
  ["a date with time", DateTime, undefined, at("13:05").slice(2)],
  ["an instant", DateTimeOffset, undefined, at("00:30").slice(2)],
  ["a time", Time, undefined, [new Date(1970, 0, 1, 0, 5), new Date(1970, 0, 1, 12, 30)]],
  [
    "a time of V2",
    ODataTime,
    undefined,
    [0, 12.5, 23.75].map((hours) => ({ __edmType: "Edm.Time", ms: hours * 3.6e6 })),
  ],
  ["a time of V4", TimeOfDay, undefined, ["00:00:00", "12:30:00", "23:59:00"]],
])("%s, typed as any language shows it, is the same value", (_name, Type, constraints, values) => {
  onTestFinished(() => void Configuration.current.setFormatLocale(null));
  const changed: string[] = [];
  const typeAgain = (type: SimpleType, value: Value) => {
    const shown = type.formatValue(value, "string");
    const stored = type.parseValue(shown, "string");
    if (JSON.stringify(stored) !== JSON.stringify(value)) changed.push(shown);
  };
  for (const language of cldr.locales) {
    Configuration.current.setFormatLocale(language);
    for (const calendarType of ["Gregorian", "Islamic", "Persian", "Buddhist", "Japanese"]) {
      // The other calendars began later.
      const known = calendarType === "Gregorian" ? values : values.slice(-4);
      for (const style of ["short", "medium", "long", "full"]) {
        const type = new Type({ style, calendarType }, constraints);
        for (const value of known) typeAgain(type, value);
      }
    }
  }
  expect(changed).toEqual([]);
});

test("a moment that is typed again as it is shown keeps its hidden seconds", () => {
  const moment = new Date(2027, 0, 14, 9, 30, 15);
  const type = new DateTime({ style: "short" });
  const shown = type.formatValue(moment, "string");
  expect(type.parseValue(shown, "string", [moment])).toEqual(moment);
});
