import log from "vek.util.log";
import strings from "vek.util.strings";
import { expect, test, vi } from "vitest";

test.each<[string, unknown[], string]>([
  ["{0} of {1}", [3, 7], "3 of 7"],
  ["{0} of {1}", [[null]], "null of undefined"],
  ["{0,number} $&", ["$&"], "$& $&"],
  ["'{0}' It''s {0}", ["A"], "{0} It's A"],
  ["it's {0}", ["A"], "its {0}"],
  ["'a''b'c", [], "a'bc"],
])("the pattern %s with %j", (pattern, values, expected) => {
  expect(strings.formatMessage(pattern, ...values)).toBe(expected);
});

test("an apostrophe that was meant to be shown is told once; what is quoted on purpose is not", () => {
  const error = vi.spyOn(log, "error").mockImplementation(() => {});
  const faulty = ["It isn't done for {0} days", "L'ordre {0} n'est pas là", "l'{0} e l'{1}", "l'{0}"];
  const sound = ["It’s {0}", "It''s {0}", "'{0}' of '{ab}'", "a'{'0'}'"];
  for (const pattern of [...faulty, ...faulty, ...sound]) strings.formatMessage(pattern, 1, 2);
  expect(error.mock.calls.map(([message]) => /text "(.*)", and/.exec(String(message))?.[1])).toEqual(faulty);
});

test("a lone brace is refused", () => {
  expect(() => strings.formatMessage("a}b")).toThrow("formatMessage: pattern syntax error at pos. 1");
});

test("filling uses whole copies and always ends", () => {
  const filled = [strings.padLeft("x", "ab", 4), strings.padRight(null, "0", 2), strings.padLeft("x", "", 4)];
  expect(filled).toEqual(["ababx", "00", "x"]);
});
