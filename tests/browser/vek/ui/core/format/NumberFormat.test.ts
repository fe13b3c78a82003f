import NumberFormat, { type NumberFormatKind, type NumberFormatOptions } from "vek/ui/core/format/NumberFormat";
import Locale from "vek/ui/core/Locale";
import { expect, test } from "vitest";

type Case = [locale: string, kind: NumberFormatKind, options: NumberFormatOptions];

test.each<[...Case, Parameters<NumberFormat["format"]>[0], string]>([
  ["de", "float", {}, 1234.5678, "1.234,5678"],
  ["en", "float", { decimalSeparator: "," }, 1234.5, "1.234,5"],
  ["en", "integer", {}, -1234.9, "-1234"],
  ["en", "float", { decimals: 2 }, "12345678901234567890.125", "12,345,678,901,234,567,890.13"],
  ["en", "float", { decimals: 1 }, -0.01, "0.0"],
  ["en", "float", { style: "short" }, 1_250_000, "1.3M"],
  ["en", "float", { style: "short", shortRefNumber: 1000, decimals: 1 }, -1_250_000, "-1,250.0K"],
  ["en", "percent", {}, 0.075, "7.5%"],
  ["de", "currency", {}, [3, "EUR"], "3,00 EUR"],
  ["en", "currency", { showMeasure: false }, [1200.4, "JPY"], "1,200"],
  ["en", "currency", {}, [5, "US"], "US 5.00"],
  ["hu", "currency", {}, [1234, "HUF"], "1234 HUF"],
  ["hu", "currency", {}, ["12345.5", "HUF"], "12 345,50 HUF"],
  ["sr", "currency", { showMeasure: false }, [1234.5, "RSD"], "1.234,50"],
  ["en", "float", {}, "abc", ""],
])("%s %s %j writes %j as '%s'", (locale, kind, options, value, text) => {
  expect(new NumberFormat(kind, options, new Locale(locale)).format(value).replace(/\s/g, " ")).toBe(text);
});

test.each<[...Case, string, unknown]>([
  ["de", "float", {}, "-1.234,5", -1234.5],
  ["de", "float", {}, "1.5", Number.NaN],
  ["fr", "float", {}, "1 234,5", 1234.5],
  ["de-CH", "float", {}, "1'234.5", 1234.5],
  ["en", "integer", {}, "1.5", Number.NaN],
  ["en", "float", {}, "12abc", Number.NaN],
  ["en", "float", { parseAsString: true }, "009007199254740993.10", "9007199254740993.1"],
  ["en", "integer", { style: "short" }, "1.2K", 1200],
  ["en", "percent", {}, "7%", 0.07],
  ["en", "currency", {}, "EUR 1,000.50", [1000.5, "EUR"]],
])("%s %s %j reads '%s' as %j", (locale, kind, options, text, value) => {
  expect(new NumberFormat(kind, options, new Locale(locale)).parse(text)).toEqual(value);
});

test.each([
  ["de-AT", {}],
  ["fr-CH", {}],
  ["en", { currencyCode: false }],
])("an amount of money written in %s with %j is read back", (locale, options) => {
  const format = NumberFormat.getCurrencyInstance(options, new Locale(locale));
  expect(format.parse(format.format(-1234.5, "CAD"))).toEqual([-1234.5, "CAD"]);
});
