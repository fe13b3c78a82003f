import ParseException from "vek/ui/model/ParseException";
import type SimpleType from "vek/ui/model/SimpleType";
import ValidateException from "vek/ui/model/ValidateException";
import { expect, test } from "vitest";

function create(name: string, formatOptions: object = {}, constraints: object = {}) {
  const path = name.startsWith("Edm.") ? `odata/type/${name.slice(4)}` : `type/${name}`;
  const Type = vek.ui.requireSync(`vek/ui/model/${path}`) as typeof SimpleType;
  return new Type(formatOptions, constraints);
}

test.each<[string, object, object, unknown, string]>([
  ["Float", { decimals: 2 }, {}, 1234.5, "1,234.50"],
  ["Float", { source: {} }, {}, "1234.5", "1,234.5"],
  ["Integer", {}, {}, -12, "-12"],
  ["Currency", { showMeasure: false }, {}, [3, undefined], "3.00"],
  ["Currency", {}, {}, [12.5, "HUF"], "HUF\u00a012.50"],
  ["Date", {}, {}, new Date(2020, 1, 29), "Feb 29, 2020"],
  ["Date", { source: { pattern: "yyyyMMdd" }, style: "long" }, {}, "20200229", "February 29, 2020"],
  ["Date", { source: { pattern: "timestamp" }, UTC: true }, {}, 0, "Jan 1, 1970"],
  ["Time", { source: {}, style: "short" }, {}, "13:05:00", "1:05 PM"],
  ["Edm.Int64", {}, {}, "9223372036854775807", "9,223,372,036,854,775,807"],
  ["Edm.Decimal", {}, { precision: "22", scale: "2" }, "12345678901234567890.1", "12,345,678,901,234,567,890.10"],
  ["Edm.String", {}, { maxLength: 5, isDigitSequence: true }, "00420", "420"],
  ["String", {}, { minLength: 3, maxLength: 3 }, "abc", "abc"],
  ["Edm.String", {}, { maxLength: 3 }, "abc", "abc"],
  ["Edm.String", {}, {}, null, ""],
  ["Edm.Boolean", {}, {}, false, "No"],
  ["Edm.Date", {}, {}, "2020-02-29", "Feb 29, 2020"],
  ["Edm.DateTime", {}, { displayFormat: "Date" }, new Date("2020-02-29"), "Feb 29, 2020"],
  ["Edm.TimeOfDay", {}, { precision: 2 }, "13:05:09.00", "1:05:09 PM"],
  ["Edm.Time", {}, {}, { __edmType: "Edm.Time", ms: 60_000 }, "12:01:00 AM"],
])("%s %j %j shows %j as '%s' and reads it back", (name, formatOptions, constraints, value, text) => {
  const type = create(name, formatOptions, constraints);
  expect(type.formatValue(value, "string")).toBe(text);
  expect(type.parseValue(text, "string")).toEqual(value);
  type.validateValue(value);
});

test.each<[string, object, unknown, string]>([
  ["Int32", {}, 1500, "1500"],
  ["Decimal", { scale: 2 }, "1500.25", "1500.25"],
  ["String", { maxLength: 5, isDigitSequence: true }, "00420", "00420"],
  ["Boolean", {}, false, "false"],
  ["Date", {}, "2020-02-29", "2020-02-29"],
])("within a key, Edm.%s %j writes %j as '%s'", (name, constraints, value, text) => {
  const type = create(`Edm.${name}`, {}, constraints);
  expect([type.formatValue(value, "plain"), type.parseValue(text, "plain")]).toEqual([text, value]);
});

test.each(["String", "Edm.String"])("a flag that is held as a text of %s keeps its form", (name) => {
  const turn = (current: string | null, maxLength?: number) => {
    const type = create(name, {}, { maxLength });
    return type.parseValue(!type.formatValue(current, "boolean"), "boolean", [current]);
  };
  const turned = [turn("X"), turn(""), turn("true"), turn("false"), turn(null, 1), turn(null)];
  expect(turned).toEqual(["", "X", "false", "true", "X", "true"]);
});

test.each<[string, object, string, typeof ParseException | typeof ValidateException, string]>([
  ["Integer", {}, "1.5", ParseException, "Enter a whole number."],
  ["Float", { minimum: 0 }, "-1", ValidateException, "Enter a number of at least 0."],
  ["String", { minLength: 2, search: "^a" }, "b", ValidateException, "Enter at least 2 characters. Enter a valid"],
  ["String", { minLength: 1 }, "", ValidateException, "Enter a value."],
  ["String", { maxLength: 3 }, "abcd", ValidateException, "characters: 3"],
  ["Edm.String", { maxLength: 3 }, "abcd", ValidateException, "characters: 3"],
  ["Date", { maximum: new Date(2020, 0, 1) }, "Jan 2, 2020", ValidateException, "Enter Jan 1, 2020 at the latest."],
  ["Edm.Byte", {}, "256", ValidateException, "at most 255"],
  ["Edm.Int64", {}, "9223372036854775808", ValidateException, "at most 9,223,372,036,854,775,807"],
  ["Edm.Int32", { nullable: "false" }, "", ValidateException, "Enter a value."],
  ["Edm.Decimal", { precision: 3, scale: 1 }, "100", ValidateException, "before the decimal separator: 2"],
  ["Edm.Decimal", { scale: 1 }, "1.25", ValidateException, "decimal places: 1"],
  ["Edm.Guid", {}, "1234", ValidateException, "32 characters"],
  ["Edm.Date", {}, "Feb 30, 2020", ParseException, "such as"],
])("%s %j refuses '%s'", (name, constraints, text, exception, message) => {
  const type = create(name, {}, constraints);
  const enter = () => type.validateValue(type.parseValue(text, "string"));
  expect(enter).toThrow(exception);
  expect(enter).toThrow(message);
});

test.each(["00000000", "n/a", "20260231", new Date("")])(
  "the date %s is none, and another one can take its place",
  (held) => {
    const type = create("Date", { source: { pattern: "yyyyMMdd" } });
    expect(() => type.formatValue(held, "string")).toThrow("it is no Date");
    expect(type.parseValue("Feb 3, 2026", "string", [held])).toBe("20260203");
  },
);

test("an instant is a date in OData V2 and a text in V4", () => {
  const type = create("Edm.DateTimeOffset", { UTC: true }) as VekTypes["vek.ui.model.odata.type.DateTimeOffset"];
  const text = type.formatValue("2020-03-01T01:00:00.1234567+02:00", "string");
  expect(type.parseValue(text, "string")).toEqual(new Date("2020-02-29T23:00Z"));
  expect(type.setV4().parseValue(text, "string")).toBe("2020-02-29T23:00:00Z");
});
