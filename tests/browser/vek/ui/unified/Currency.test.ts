import Currency from "vek/ui/unified/Currency";
import { expect, test } from "vitest";
import { show } from "../../../show";

test.each([
  [{ value: "12840.5", currency: "EUR" }, "EUR12,840.50"],
  [{ value: "12840.5", currency: "EUR", useSymbol: true }, "€12,840.50"],
  [{ value: "12840.5", currency: "JPY" }, "JPY12,841"],
  [{ value: "12345678901234567.89", currency: "EUR" }, "EUR12,345,678,901,234,567.89"],
  [{ value: "0" }, "0.00"],
  [{ currency: "EUR" }, ""],
])("%o reads %j", (settings, expected) => {
  expect(show(new Currency(settings)).$().text().replace(/\s/g, "")).toBe(expected);
});
