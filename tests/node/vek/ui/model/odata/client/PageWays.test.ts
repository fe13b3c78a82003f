import PageWays from "vek/ui/model/odata/client/PageWays";
import { expect, test } from "vitest";

test.each([
  ["passes over the position", "a", true],
  ["heeds it", "m", false],
])("before the first page is there, nobody knows whether a service %s", (_, first, mustFollow) => {
  const ways = new PageWays();
  const answer = { list: "", goal: 38, isCut: true };
  expect(ways.accept({ ...answer, position: 38, records: [first] })).toBe(false);
  expect(ways.startFor(38)).toBe(0);
  ways.accept({ ...answer, position: 0, records: ["a", "b"] });
  expect(ways.mustFollow).toBe(mustFollow);
});
