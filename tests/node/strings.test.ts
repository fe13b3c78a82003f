import strings from "vek.util.strings";
import { expect, test } from "vitest";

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

test("a lone brace is refused", () => {
  expect(() => strings.formatMessage("a}b")).toThrow("formatMessage: pattern syntax error at pos. 1");
});

test("filling uses whole copies and always ends", () => {
  const filled = [strings.padLeft("x", "ab", 4), strings.padRight(null, "0", 2), strings.padLeft("x", "", 4)];
  expect(filled).toEqual(["ababx", "00", "x"]);
});
