import matchLists from "vek/ui/base/matchLists";
import { expect, test } from "vitest";

test.each([
  ["abc", "abc", "012", ""],
  ["abc", "xaybc", "-0-12", ""],
  ["abcde", "adcbe", "03214", "db"],
  ["abcd", "dcba", "3210", "dba"],
  ["axb", "bya", "2-0", "a"],
  ["abcde", "ecdba", "42310", "eba"],
  ["abcd", "bcda", "1230", "a"],
  ["abcd", "dxabc", "3-012", "d"],
  ["aab", "baaa", "201-", "b"],
  ["ab", "", "", ""],
])("%s becomes %s from the positions %s by moving %s", (old, next, positions, movers) => {
  const { from, moved, gone } = matchLists([...old], [...next]);
  expect([...from].map((position) => (position < 0 ? "-" : position)).join("")).toBe(positions);
  expect([...next].filter((_, index) => moved[index]).join("")).toBe(movers);
  expect(gone).toEqual([...old].flatMap((_, position) => (from.includes(position) ? [] : [position])));
});
