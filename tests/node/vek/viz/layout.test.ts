/*
 * Lays out charts from small tables and checks the resulting scene, whose marks, lines, labels and
 * grid are plain data, so nothing has to be drawn. `sceneWith` builds one table that suits all
 * chart types, while tests with exact numbers go through `modelOf` and `sceneOf` themselves.
 * Positions are pixels, with y growing downwards.
 */
import chartTypes from "vek/viz/chartTypes";
import labels from "vek/viz/layout/labels";
import shapes from "vek/viz/layout/shapes";
import timeTicks from "vek/viz/layout/timeTicks";
import type { Scene } from "vek/viz/layout/types";
import { expect, test } from "vitest";
import { measure, modelOf, sceneOf, wording } from "./charts";

const DAY = 86_400_000;
/**
 * One set of feeds serves all chart types, so the same column stands under several ids, and a type
 * finds its own among them.
 */
const FEEDS = {
  ...{ categoryAxis: "A", categoryAxis2: "B", timeAxis: "T", shape: "B" },
  ...{ valueAxis: "x,y", valueAxis2: "z", size: "x", bubbleWidth: "z", actualValues: "x,y", targetValues: "z" },
};

/**
 * Derives all columns from one list of values: `y` is the list reversed, `B` alternates between
 * two groups, and the dates in `T` lie 0, 1, 4, 9 days from the start, so that time charts get
 * uneven gaps.
 */
function sceneWith(type: string, values: (number | null)[], size: [number, number], name = (row: number) => `n${row}`) {
  const data = {
    A: values.map((_, row) => name(row)),
    B: values.map((_, row) => row % 2),
    T: values.map((_, row) => new Date(row * row * DAY)),
    x: values,
    y: values.toReversed(),
    z: values,
  };
  const color = { pie: "A", donut: "A", heatmap: "x" }[type] ?? "";
  return sceneOf(modelOf(type, data, { ...FEEDS, color }), ...size);
}

test.each(Object.keys(chartTypes))("%s keeps to its sheet whatever the data", (type) => {
  // Mixed but repeatable values: 37 and 101 have no common factor, so the first 101 rows take each
  // number from 0 to 100 once, beginning with 0, 37, 74, 10.
  const many = Array.from({ length: 300 }, (_, row) => (row * 37) % 101);
  const cases = [[5], [0, 0, 0], [-4, -1e9, 3], [1, null, 2, null], [1e-12, 3e-12], [1e300, 1], [3, 3, 3], many];
  const sizes: [number, number][] = [
    [600, 300],
    [280, 160],
    [1, 1],
  ];
  for (const values of cases) {
    for (const [width, height] of sizes) {
      // `undefined` lets `sceneWith` fall back to its short names. The long ones have over 300
      // characters, which is more than 2100 pixels and wider than any sheet here.
      for (const name of [undefined, (row: number) => `${"Very long name ".repeat(20)}${row}`]) {
        const scene = sceneWith(type, values, [width, height], name);
        const note = `${values.slice(0, 4)} at ${width}`;
        // JSON would write NaN and Infinity as null, so numbers are turned into strings to keep
        // them visible. The keys left out lead from the scene back to the model's own data.
        const written = JSON.stringify(scene, (key, value) =>
          /^(point|points|category)$/.test(key) ? undefined : typeof value === "number" ? `${value}` : value,
        );
        // Up to 60 characters before the bad value are matched too, so that a failure shows where
        // in the scene it sits.
        expect(written.match(/.{0,60}(NaN|Infinity|undefined)/)?.[0], note).toBeUndefined();
        // A sheet of one pixel has no room for anything, so there only the numbers are checked.
        if (width === 1) continue;
        // Boxes may stick out by 5 pixels. A distance of 0 means that a corner lies inside, and
        // two opposite corners are enough for a box. Bubbles are exempt from this.
        const sheet = shapes.grow({ x: 0, y: 0, width, height }, 5);
        const solid = scene.marks.filter(({ point }) => point.series.shape !== "bubble");
        const boxes = [...solid.map(({ box }) => box), ...scene.labels.map((label) => labels.boxOf(label, measure))];
        const outside = boxes.filter(
          ({ x, y, width, height }) => shapes.distance(sheet, x, y) || shapes.distance(sheet, x + width, y + height),
        );
        expect(outside[0], note).toBeUndefined();
      }
    }
  }
});

/**
 * Takes the last class name of each mark and line without its prefix, so `vekVizLine` becomes
 * `Line`. The set keeps the order of first appearance, with marks before lines, which is why
 * `Point Line` is expected and not the reverse.
 */
const kinds = ({ marks, lines }: Scene) =>
  [...new Set([...marks, ...lines].map(({ className }) => className.split(" ").at(-1)?.slice("vekViz".length)))]
    .filter((kind) => kind !== "Axis")
    .join(" ");

test.each([
  [
    "bar column stacked_bar dual_column 100_dual_stacked_bar waterfall timeseries_column timeseries_stacked_column",
    "Bar",
  ],
  ["line dual_line timeseries_line", "Point Line"],
  ["combination horizontal_stacked_combination dual_stacked_combination dual_timeseries_combination", "Bar Point Line"],
  ["bullet vertical_bullet", "Bar Target"],
  ["scatter timeseries_scatter", "Point"],
  ["bubble timeseries_bubble", "Bubble"],
  ["pie", "Slice Leader"],
  ["donut", "Slice"],
  ["heatmap", "Cell"],
])("%s: drawn as %s", (types, expected) => {
  for (const type of types.split(" ")) expect(kinds(sceneWith(type, [1, 2, 3], [600, 300])), type).toBe(expected);
});

test.each(["column", "bar", "pie", "heatmap", "scatter"])(
  "%s: names that begin alike stay apart when they are cut",
  (type) => {
    const towns = ["Hamburg", "Kassel", "Bremen", "Ulm"];
    const scene = sceneWith(type, [4, 5, 6, 7], [420, 260], (row) => `Gesellschaft für Anlagenbau, Werk ${towns[row]}`);
    // Values are labels of the same points, so texts with a digit are left out to get at the
    // names.
    const namesOf = (row: number) =>
      scene.labels.filter(({ text, points }) => points?.[0].row === row && !/\d/.test(text)).map(({ text }) => text);
    // A name may be missing for lack of room, and such rows are dropped; only two equal names
    // among the visible ones would fail.
    const names = towns.map((_, row) => namesOf(row).join(" ")).filter(Boolean);
    expect(new Set(names).size).toBe(names.length);
  },
);

test("a bar's length is its value from zero, and a bubble's area is its value", () => {
  const [short, long] = sceneOf(modelOf("bar", { A: ["a", "b"], x: [90, 100] }, FEEDS)).marks;
  expect([short.box.width / long.box.width, short.box.height]).toEqual([expect.closeTo(0.9), 22]);
  // The areas are 4 to 1, so the widths are 2 to 1. The larger bubble comes first in the marks
  // although its row is the second.
  const [large, small] = sceneOf(modelOf("bubble", { x: [1, 2], z: [1, 4] }, FEEDS)).marks;
  expect(large.box.width / small.box.width).toBeCloseTo(2);
});

test.each(["bullet", "vertical_bullet"])("%s: a target that has just been reached cuts nothing off its bar", (type) => {
  // A target counts as reached if the bar ends at it or slightly beyond, away from zero: 4.1 and 4
  // for a target of 4, and -4.1 for -4. It doesn't at 3.9, which falls short, nor at 8, far
  // beyond, nor if both are 0.
  const data = { A: [..."abcdefg"], x: [4.1, 4, 3.9, 8, -4.1, -3.9, 0], z: [4, 4, 4, 4, -4, -4, 0] };
  const { marks } = sceneOf(modelOf(type, data, { categoryAxis: "A", actualValues: "x", targetValues: "z" }));
  const targets = marks.filter(({ className }) => className.endsWith("vekVizTarget"));
  expect(targets.map(({ className }) => /Reached/.test(className))).toEqual([
    true,
    true,
    false,
    false,
    true,
    false,
    false,
  ]);
});

test("on a phone too, the value axis ends close to the longest bar", () => {
  const { marks, plot } = sceneOf(modelOf("bar", { A: ["a"], x: [8] }, FEEDS), 350, 300);
  // An axis up to 10 would give 0.8 for the value 8, but one up to 20 only 0.4.
  expect(marks[0].box.width / plot.width).toBeGreaterThan(0.75);
});

test("no line runs through the series' names over the first stacked bar", () => {
  const { grid, labels: texts } = sceneOf(modelOf("stacked_bar", { A: ["a", "b"], x: [100, 50], y: [100, 50] }, FEEDS));
  const names = texts.filter(({ text }) => text === "x" || text === "y");
  expect(names).toHaveLength(2);
  // Reads the upper end of each vertical grid line from its path, where the second number after
  // `M` is y. As y grows downwards, the smallest one belongs to the line that reaches highest, and
  // even that must start below the names.
  const tops = grid.flatMap(({ d }) => [...d.matchAll(/M\S+ (\S+)V/g)].map(([, top]) => Number(top)));
  expect(Math.min(...tops)).toBeGreaterThan(names[0].y + 6);
});

test("a line breaks at a missing value", () => {
  // The gap at `c` leaves two lines, from `a` to `b` and from `d` to `e`.
  const { lines } = sceneOf(modelOf("line", { A: [..."abcde"], x: [1, 2, null, 4, 5] }, FEEDS));
  expect(lines.filter(({ className }) => className === "vekVizLine")).toHaveLength(2);
});

// The count is of labels, not names: six names wrapped into two lines each make 12. Thinning out
// keeps every third one, which is 10 of 30 years, or 34 of 100 names in the full window.
test.each([
  ["wrap", Array(6).fill("Steel and aluminium"), {}, { shown: 12, turned: 0, scrolls: false }],
  ["turn", Array(12).fill("Aluminium"), {}, { shown: 12, turned: 12, scrolls: false }],
  [
    "thin out if they are numbers",
    Array.from({ length: 30 }, (_, at) => 2000 + at),
    {},
    { shown: 10, turned: 0, scrolls: false },
  ],
  ["scroll", Array(100).fill("Aluminium"), {}, { shown: 39, turned: 39, scrolls: true }],
  [
    "all stay in a full window",
    Array(100).fill("Aluminium"),
    { "plotArea.window": { start: "firstDataPoint", end: "lastDataPoint" } },
    { shown: 34, turned: 34, scrolls: false },
  ],
])("crowded names %s", (_, names, given, expected) => {
  const scene = sceneOf(modelOf("column", { A: names, x: names.map(() => 1) }, FEEDS, given));
  const shown = scene.labels.filter(({ isOnAxis }) => isOnAxis);
  expect({
    shown: shown.length,
    turned: shown.filter(({ isTurned }) => isTurned).length,
    scrolls: Boolean(scene.scroll),
  }).toEqual(expected);
});

// The width covers the whole span of time. From 31 May to 3 June, 120 pixels make 40 a day, too
// few for "May 2027" with its 56, so only June is named. In the half year a month has about 34
// pixels, and "Sept", the longest name, makes all months go by twos.
test.each([
  ["days", "2027-12-28", "2028-01-04", DAY, 180, "28 30 1 3", "Dec 2027|Jan 2028"],
  ["a month that has no room for its name", "2027-05-31", "2027-06-03", DAY, 120, "31 1 2 3", "Jun 2027"],
  ["months, though days would fit", "2027-11-01", "2028-02-01", 30 * DAY, 6000, "Nov Dec Jan Feb", "2027|2028"],
  ["months whose longest name has no room", "2027-07-01", "2027-12-31", 30 * DAY, 204, "Jul Sept Nov", "2027"],
  ["years", "2000-01-01", "2020-01-01", DAY, 200, "2000 2005 2010 2015 2020", ""],
])("time labels: %s", (_, start, end, resolution, width, small, large) => {
  const [from, to] = [Date.parse(start), Date.parse(end)];
  const found = timeTicks(
    { from, to, resolution, pixelsPerMillisecond: width / (to - from), isUtc: true },
    wording,
    measure,
  );
  expect([found.small.map(({ text }) => text).join(" "), found.large.map(({ text }) => text).join("|")]).toEqual([
    small,
    large,
  ]);
});
