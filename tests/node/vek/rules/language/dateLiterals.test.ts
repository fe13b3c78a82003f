import dateLiterals from "vek/rules/ui/parser/businessLanguage/services/dateLiterals";
import { expect, test } from "vitest";

test.each([
  ["1:30:00 PM", "13:30:00"],
  ["1:30:00 AM", "01:30:00"],
  ["12:05:00 PM", "12:05:00"],
  ["12:05:00 AM", "00:05:00"],
])("%s is %s", (text, time) => {
  expect(dateLiterals.buildKelvoDateString(`'${text}'`, "", "HHMISSAMPM")).toBe(`'${time}.000000'`);
});
