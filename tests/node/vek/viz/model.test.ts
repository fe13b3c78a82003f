/*
 * Checks the numbers behind a chart before it is laid out: the ticks of its axes, where each point
 * starts and ends, how units and rules affect series and legend, and how properties merge. The
 * last test plays a paged list against a `ScrollState`, which keeps its position from step to
 * step. Models come from `modelOf`, whose wording returns text keys as they are, hence names such
 * as `NOT_ASSIGNED`.
 */
import ScrollState from "vek/viz/model/ScrollState";
import ticks from "vek/viz/model/ticks";
import type { Model } from "vek/viz/model/types";
import vizProperties from "vek/viz/vizProperties";
import { expect, test } from "vitest";
import { modelOf, sceneOf, tableOf } from "./charts";

test.each([
  ["bars", [[3.8, 1.2]], true, "0 1 2 3 4"],
  ["a sum's rounding error", [[0.1 + 0.2]], true, "0 0.1 0.2 0.3"],
  ["counts", [[1, 2]], true, "0 1 2 3"],
  ["zeros", [[0, 0]], true, "0 1 2 3"],
  ["losses", [[-70, -20]], true, "-80 -60 -40 -20 0"],
  ["both signs", [[-140, 420]], true, "-200 0 200 400 600"],
  ["a line far from zero", [[83.5, 97]], false, "80 85 90 95 100"],
  ["a flat line", [[7, 7]], false, "0 2 4 6 8"],
  [
    "two axes share their zero",
    [
      [-10, 20],
      [0, 400],
    ],
    true,
    "-10 0 10 20 / -200 0 200 400",
  ],
])("ticks of %s", (_, axes, needsZero, expected) => {
  // All axes are fitted in one call because they depend on each other: -10 to 20 and 0 to 400 both
  // get four ticks, with zero as the second, so that one line can serve both. The sum 0.1 + 0.2 is
  // slightly above 0.3 but must not add a tick at 0.4.
  const found = ticks.fit(axes.map((values) => ticks.extentOf(values, needsZero)));
  expect(found.map((axis) => axis.join(" ")).join(" / ")).toBe(expected);
});

/**
 * Writes a category as its name and the start and end of each point, so `a: 0>1 1>3` is a stack of
 * 1 and 2. A point without a value doesn't appear.
 */
const spans = ({ categories }: Model) =>
  categories.map(
    ({ group, name, points }) => `${group}${name}: ${points.map(({ from, to }) => `${from}>${to}`).join(" ")}`,
  );
/**
 * Feeds may name columns that the data lacks: without `y` only `x` is drawn, and without `A` the
 * measures' names become the categories.
 */
const byA = { categoryAxis: "A", valueAxis: "x,y" };

// In the waterfall, 5 and then -7 lead to `5>-2`, and a total without a value takes the running
// sum, `0>-2`. In the combination the last measure is the line, so it starts at 0 and not on top
// of the stack at 3.
test.each([
  [
    "gains and losses stack apart",
    "stacked_bar",
    { A: ["a"], x: [2], y: [-3], z: ["4"] },
    { ...byA, valueAxis: "x,y,z" },
    ["a: 0>2 0>-3 2>6"],
  ],
  [
    "shares of nothing",
    "100_stacked_bar",
    { A: ["a", "b"], x: [1, 0], y: [3, 0] },
    byA,
    ["a: 0>0.25 0.25>1", "b: 0>0 0>0"],
  ],
  [
    "each axis has its stack",
    "dual_stacked_bar",
    { A: ["a"], x: [1], y: [2], z: [5] },
    { ...byA, valueAxis2: "z" },
    ["a: 0>1 1>3 0>5"],
  ],
  [
    "a line rests on nothing",
    "stacked_combination",
    { A: ["a"], x: [1], y: [2], z: [5] },
    { ...byA, valueAxis: "x,y,z" },
    ["a: 0>1 1>3 0>5"],
  ],
  [
    "a total without a value",
    "waterfall",
    { A: ["a", "b", "c"], T: ["total", "", "total"], x: [5, -7, null] },
    { ...byA, waterfallType: "T" },
    ["a: 0>5", "b: 5>-2", "c: 0>-2"],
  ],
  [
    "alike records are not lost",
    "column",
    { A: ["a", "a", null], x: [1, 2, ""] },
    byA,
    ["a: 0>1", "a: 0>2", "NOT_ASSIGNED: "],
  ],
  [
    "groups gather",
    "column",
    { A: ["p", "q", "p"], B: [1, 1, 2], x: [1, 2, 3] },
    { ...byA, categoryAxis: "A,B" },
    ["p1: 0>1", "p2: 0>3", "q1: 0>2"],
  ],
  ["measures stand in for a category", "column", { x: [1], y: [2] }, byA, ["x: 0>1", "y: 0>2"]],
  [
    "a name with a comma",
    "column",
    { A: ["a"], "net, EUR": [1], y: [2] },
    { ...byA, valueAxis: "net, EUR, y" },
    ["a: 0>1 0>2"],
  ],
])("%s", (_, type, data, feeds, expected) => {
  expect(spans(modelOf(type, data, feeds))).toEqual(expected);
});

const SALES = { A: ["a", "a", "b"], B: ["p", "q", "p"], Unit: ["EUR", "JPY", "EUR"], x: [1, 200, 3], y: [2, 300, 4] };

// Stacks split by unit: `a` has 1 and 2 in EUR, ending at 3, and 200 and 300 in JPY, ending at
// 500. Where the category can't tell the unit, the legend does. A measure that is fed twice, as in
// `x,y,x`, counts once.
test.each([
  ["a column's name", "column", byA, "a (EUR): 0>1 0>2, a (JPY): 0>200 0>300, b (EUR): 0>3 0>4", "x, y"],
  ["a stack's name", "stacked_bar", byA, "a (EUR): 0>1 1>3, a (JPY): 0>200 200>500, b (EUR): 0>3 3>7", "x, y"],
  ["a line's name", "line", { ...byA, valueAxis: "x" }, "a: 0>1 0>200, b: 0>3", "x (EUR), x (JPY)"],
  [
    "the name of a stack with a line over it",
    "stacked_combination",
    { ...byA, valueAxis: "x,y,x" },
    "a: 0>1 0>2 0>200 0>300, b: 0>3 0>4",
    "x (EUR), y (EUR), x (JPY), y (JPY)",
  ],
  ["a kind of dot", "scatter", { valueAxis: "x", valueAxis2: "y" }, ": 0>1, : 0>200, : 0>3", "EUR, JPY"],
  ["a slice's name", "donut", { size: "x", color: "A" }, ": 0>1, : 0>200, : 0>3", "a (EUR), a (JPY), b (EUR)"],
  [
    "no name that has it",
    "column",
    { ...byA, categoryAxis: "Unit" },
    "EUR: 0>1 0>2, JPY: 0>200 0>300, EUR: 0>3 0>4",
    "x, y",
  ],
])("different units: each is told in %s, and nothing is added up across them", (_, type, feeds, categories, legend) => {
  const model = modelOf(type, SALES, feeds);
  expect([spans(model).join(", "), model.legend.map(({ name }) => name).join(", ")]).toEqual([categories, legend]);
});

test("a ring has one unit: its sum and its shares are of that", () => {
  const model = modelOf("donut", SALES, { size: "x", color: "A" });
  // EUR adds up to 4 and JPY to 200, so the shares are 1/4, 200/200 and 3/4, and each unit has a
  // ring with its own sum.
  expect(model.points.map(({ share }) => share)).toEqual([0.25, 1, 0.75]);
  expect(sceneOf(model).labels.map(({ text }) => text)).toEqual(["4", "EUR", "200", "JPY"]);
});

test("rules colour points in their order, and the legend keeps the series that still need it", () => {
  // The first rule that matches wins: `y` with 8 fits both "High" and "Plan" and becomes "Bad". A
  // rule about a column that the data doesn't have matches nothing and stays out of the legend.
  const rules = [
    {
      // `measureNames` holds the name of the point's measure, under which its value is found.
      callback: (data: Record<string, number>) => data[data.measureNames] > 5,
      displayName: "High",
      properties: { color: "vekUiChartPaletteSemanticBadLight1" },
    },
    {
      dataContext: { MeasureNamesDimension: "y" },
      displayName: "Plan",
      properties: { color: "teal", pattern: "diagonalLightStripe" },
    },
    { dataContext: { Unknown: { equal: 1 } }, properties: { color: "red" } },
  ];
  const model = modelOf("column", { A: ["a", "b"], x: [1, 9], y: [2, 8] }, byA, {
    "plotArea.dataPointStyle.rules": rules,
  });
  expect(model.points.map(({ paint }) => paint.state ?? paint.color ?? paint.tone)).toEqual([
    "vekVizSeries1",
    "teal",
    "Bad",
    "Bad",
  ]);
  expect(model.points.map(({ paint }) => paint.isStriped)).toEqual([false, true, false, false]);
  // `x` keeps its entry because its value 1 matches no rule, while both points of `y` are covered
  // by rules.
  expect(model.legend.map(({ name }) => name)).toEqual(["High", "Plan", "x"]);
});

test("viz properties merge by path, replace lists, and cannot reach the prototype", () => {
  const base = { a: { list: [1, 2], kept: true } };
  // Dots in a key are a path, except in the keys of `formatString`, where `net.EUR` is a measure's
  // name. Followed blindly, `__proto__.bad` would give every object a `bad`, which the last line
  // looks for on a fresh one.
  const change = JSON.parse('{ "a.list": [3], "__proto__.bad": 1, "t": { "formatString": { "net.EUR": "0" } } }');
  expect(vizProperties.merge(base, change)).toEqual({
    a: { list: [3], kept: true },
    t: { formatString: { "net.EUR": "0" } },
  });
  expect(base.a.list).toEqual([1, 2]);
  expect("bad" in {}).toBe(false);
});

test.each([1001, 1500, 2750])(
  "wherever the thumb is among %i records, the page of its position covers the view",
  (total) => {
    const pagedList = { total, pageSize: 500 };
    const state = new ScrollState();
    // The last page also takes the remainder: 2750 records make pages 0 to 4, the last with 750
    // rows.
    const lastPage = Math.floor(total / 500) - 1;
    // Tells the state which rows are loaded, and that 40 of them fit into the view. The table
    // itself needs no values.
    const show = (firstRow: number, length: number) => {
      state.follow({ ...tableOf({ A: [] }), firstRow, length, pagedList }, true);
      state.fit(length, 40);
    };
    show(0, 500);
    for (let step = 0; step <= 200; step++) {
      state.moveTo(step / 200);
      const page = Math.min(Math.floor((total * state.position) / 500), lastPage);
      const extent = page === lastPage ? 500 + (total % 500) : 500;
      const offset = (total * state.position - page * 500) / extent;
      // The page before is loaded too, except on page 0. Record 1375, for example, is on page 2,
      // so rows 500 to 1499 are held, and the offset in the page is 375/500.
      const start = Math.max(page - 1, 0) * 500;
      show(start, page ? 500 + extent : 500);
      state.moveInPage(page ? {} : null, offset);
      // The first visible row, counted in the whole list, must be where the thumb is: halfway
      // through 2750 records that is 0.5 * 2710 = 1355. The tolerance is half a row for rounding
      // to whole rows, and a little for floating point.
      expect(Math.abs(start + state.first - (step / 200) * (total - 40))).toBeLessThanOrEqual(0.501);
    }
  },
);
