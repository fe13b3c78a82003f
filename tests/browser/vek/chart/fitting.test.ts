/*
 * Checks how dimensions and measures are shared out among the feeds of a chart type, and what the
 * layout function reports for similar input. Fields are written as short texts, which two helpers
 * turn into plain settings or into dimension objects: RoleFitter.fit takes objects,
 * getChartTypeLayout the settings. The fitted feeds are then flattened into one line of text, so
 * that a table row states the whole result.
 */
import Dimension from "vek/chart/data/Dimension";
import Measure from "vek/chart/data/Measure";
import TimeDimension from "vek/chart/data/TimeDimension";
import library from "vek/chart/library";
import RoleFitter from "vek/chart/utils/RoleFitter";
import { expect, test } from "vitest";
import { own } from "../../show";

const { getChartTypeLayout, getChartTypes } = library.api;

/** "A B:series" are two fields, of which the second has a role. "T" is a time dimension. */
const settings = (text: string) =>
  (text.match(/\S+/g) ?? []).map((word) => word.split(":")).map(([name, role]) => ({ name, role }));
/**
 * The name alone picks the class, so "T:series" is a time dimension that also has a role.
 */
const dimensions = (text: string) =>
  settings(text).map((one) => own(one.name === "T" ? new TimeDimension(one) : new Dimension(one)));

// A row holds the type, the dimensions, the measures, the dimensions in the result and the
// outcome. A role outweighs the order: with "x:axis2 y" the later y gets the first value axis.
// Without roles the last of "x y z" goes to the second.
test.each([
  ["column", "A B:series", "x y:axis2", "R", "categoryAxis=A,R color=B valueAxis=x,y"],
  ["bar", "B:series", "x", "", "categoryAxis=MND color=B valueAxis=x"],
  ["dual_line", "A", "x:axis2 y", "", "categoryAxis=A valueAxis=y valueAxis2=x"],
  ["dual_line", "A", "x y z", "", "categoryAxis=A valueAxis=x,y valueAxis2=z"],
  ["pie", "A B:series", "x y", "R", "color=A,B,R size=x unused=y"],
  ["bubble", "A B:series C:category2", "x y z", "", "color=B shape=C valueAxis=x valueAxis2=y bubbleWidth=z context=A"],
  ["heatmap", "A B:series", "x", "", "categoryAxis=A categoryAxis2=B color=x"],
  ["bullet", "B:series", "x y:axis2 z:axis3", "", "categoryAxis=B actualValues=x targetValues=y forecastValues=z"],
  ["timeseries_line", "A T", "x", "R", "timeAxis=T color=R valueAxis=x context=A"],
  ["timeseries_line", "A T:series", "x", "R", "color=T valueAxis=x context=A invalid"],
])("%s of %s and %s", (type, shown, measures, inResult, expected) => {
  const feeds = RoleFitter.fit(
    type,
    dimensions(shown),
    settings(measures).map((one) => own(new Measure(one))),
    dimensions(inResult),
  );
  for (const element of [...feeds, ...feeds._def.dim, ...feeds._def.msr]) own(element);
  // Parts that are undefined, 0 or false fall out in the filter below.
  const words = [
    ...feeds.map((feed) => `${feed.getUid()}=${feed.getValues()}`),
    feeds._context && `context=${feeds._context}`,
    feeds._unused.length && `unused=${feeds._unused}`,
    !feeds._valid && "invalid",
  ];
  expect(words.filter(Boolean).join(" ")).toBe(expected);
});

test("a layout names the fields in use, or what is missing", () => {
  expect(getChartTypeLayout("pie", settings("A"), settings("x y"))).toEqual({
    dimensions: ["A"],
    measures: ["x"],
    errors: [],
  });
  const missing = (type: string) => getChartTypeLayout(type, null, settings("x")).errors;
  expect(missing("bar")).toEqual([]);
  expect(missing("heatmap")).toEqual([{ cause: "missing", detail: { dim: 1, msr: 0, time: 0 } }]);
  expect(missing("timeseries_bubble")).toEqual([{ cause: "missing", detail: { dim: 0, msr: 1, time: 1 } }]);
  expect(missing("unknown")).toHaveLength(1);
  // Malformed input throws, while too few fields come back as errors in the result.
  expect(() => getChartTypeLayout("")).toThrow("Invalid chart type: ");
  expect(() => getChartTypeLayout("bar", [{ name: "A" }, null as never])).toThrow("Invalid Dimension at [1]: null.");
  expect(() => dimensions("A")[0].setRole("axis1")).toThrow("Invalide Dimension role: axis1");
});

test("each type has a name of its own", () => {
  const names = Object.values(getChartTypes());
  expect(new Set(names.filter((name) => !name.startsWith("info/"))).size).toBe(30);
});
