import bandAround from "vek/gantt/chart/bandAround";
import areaSizes from "vek/gantt/container/areaSizes";
import countFitting from "vek/gantt/drawer/countFitting";
import shareNameRoom from "vek/gantt/drawer/shareNameRoom";
import rowsToCollapse from "vek/gantt/withTable/rowsToCollapse";
import { expect, test } from "vitest";

test.each([
  ["in the middle", 2000, { offset: 1618, width: 1764 }],
  ["at the start", 100, { offset: 0, width: 1482 }],
  ["at the end", 4000, { offset: 3618, width: 1382 }],
])("the band around a window %s of the axis", (_, left, band) => {
  expect(bandAround(left, 1000, 5000)).toEqual(band);
});

test.each([
  [1, [], ["100%"]],
  [1, ["auto"], ["100%"]],
  [3, [], ["33%", "auto", "33%"]],
  [3, ["20rem", "10rem"], ["20rem", "auto", "33%"]],
])("%i areas configured as %j", (count, configured, sizes) => {
  expect(areaSizes(count, configured)).toEqual(sizes);
});

test.each([
  ["even characters", [10, 10, 10, 10], 25, 2],
  ["an exact fit", [10, 10, 10, 10], 30, 3],
  ["a wide start", [90, 1, 1, 1, 1, 1, 1, 1], 89, 0],
  ["a narrow start", [1, 1, 1, 1, 1, 1, 1, 90], 8, 7],
  ["no room", [10], 0, 0],
])("characters that fit: %s", (_, widths, room, count) => {
  const measure = (length: number) => widths.slice(0, length).reduce((sum, width) => sum + width, 0);
  expect(countFitting(widths.length, measure(widths.length), room, measure)).toBe(count);
});

test.each([
  ["one behind the other", ["0-100", "100-200"], ["0-100", "100-200"]],
  ["one over the end of another", ["60-200", "0-100"], ["60-200", "0-60"]],
  ["a short one within a long one", ["0-300", "100-150"], ["0-100", "100-150"]],
  ["two at the same time", ["0-200", "0-100"], ["0-50", "50-100"]],
])("the names of bars don't overlap: %s", (_, bars, names) => {
  const spans = bars.map((bar) => bar.split("-").map(Number)).map(([left, right]) => ({ left, right }));
  const rooms = shareNameRoom(spans).map(({ offset, width }, at) => [spans[at].left + offset, width]);
  expect(rooms.map(([left, width]) => `${left}-${left + width}`)).toEqual(names);
});

test("open rows of other types or deeper levels are collapsed, from the bottom", () => {
  const rows = ["0A+", "1a", "1A+", "2x", "0B+", "1b"].map(([level, type, open]) => ({
    level: +level,
    type,
    isExpanded: !!open,
  }));
  expect(rowsToCollapse(rows, [["A"]])).toEqual([4, 2]);
});
