// 1,500 records from a list in memory to a chart with axes in the page, against the same picture in plain d3.
const core = vek.ui.getCore();
core.loadLibrary("vek.viz");
const [VizFrame, FeedItem, Dataset, Dimension, Measure, JSONModel, d3Selection, d3Scale, d3Shape] =
  await vek.ui.requireAsync(
    "vek/viz/pelto/controls/VizFrame",
    "vek/viz/pelto/controls/common/feeds/FeedItem",
    "vek/viz/pelto/data/FlattenedDataset",
    "vek/viz/pelto/data/DimensionDefinition",
    "vek/viz/pelto/data/MeasureDefinition",
    "vek/ui/model/json/JSONModel",
    "vek/ui/thirdparty/d3-selection",
    "vek/ui/thirdparty/d3-scale",
    "vek/ui/thirdparty/d3-shape",
  );
// Top-level await holds the module back, a frame at a time, until the theme is applied, so that no
// case is drawn or timed without its styles.
while (!core.isThemeApplied()) await new Promise(requestAnimationFrame);

const [COUNT, WIDTH, HEIGHT] = [1500, 1200, 400];
/**
 * Asks for a window from the first to the last point. The case that uses it must show all 1,500
 * columns; the same chart without it has to show 70.
 */
const WHOLE = { "plotArea.window": { start: "firstDataPoint", end: "lastDataPoint" } };
/**
 * Nothing is random, so both sides and all runs get equal data: row 1 has x 919 and y 44. The
 * names must differ, because the band scale in drawPlain gives equal names one band.
 */
const createRows = () =>
  Array.from({ length: COUNT }, (_, row) => ({
    name: `Item ${row}`,
    x: (row * 7919) % 1000,
    y: (row * 104_729) % 997,
  }));

function drawPlain(host, rows, type) {
  const svg = d3Selection.select(host).append("svg").attr("width", WIDTH).attr("height", HEIGHT);
  const greatest = (name) => Math.max(...rows.map((row) => row[name]));
  // The range runs backwards since y grows downwards in SVG. The greatest y is 996, which nice()
  // rounds to 1,000, so 0 lies at 340 px and 1,000 at 10 px; the 60 px below are for labels.
  const y = d3Scale.scaleLinear([0, greatest("y")], [HEIGHT - 60, 10]).nice();
  const band = d3Scale
    .scaleBand(
      rows.map(({ name }) => name),
      [40, WIDTH],
    )
    .padding(0.33);
  const x = d3Scale.scaleLinear([0, greatest("x")], [40, WIDTH]).nice();
  const join = (tag, data) => svg.append("g").selectAll(tag).data(data).join(tag);
  join("line", y.ticks(5)).attr("class", "vekVizGrid").attr("x1", 40).attr("x2", WIDTH).attr("y1", y).attr("y2", y);
  join("text", y.ticks(5)).attr("x", 32).attr("y", y).attr("text-anchor", "end").text(String);
  if (type === "scatter") {
    const symbol = d3Shape.symbol().size(28);
    join("text", x.ticks(5))
      .attr("x", x)
      .attr("y", HEIGHT - 40)
      .text(String);
    join("path", rows)
      .attr("class", "vekVizPoint vekVizSeries1")
      .attr("d", symbol)
      .attr("transform", (row) => `translate(${x(row.x)} ${y(row.y)})`);
    return;
  }
  // Every 20th name gets a label, 75 in all; the bands are less than a pixel wide.
  join(
    "text",
    rows.filter((_, index) => index % 20 === 0),
  )
    .attr("transform", ({ name }) => `translate(${band(name)} ${HEIGHT - 50}) rotate(-45)`)
    .attr("text-anchor", "end")
    .text(({ name }) => name);
  // A bar reaches from its value down to the zero line: y = 44 starts at 325.48 px and is 14.52 px
  // high.
  join("rect", rows)
    .attr("class", "vekVizMark vekVizBar vekVizSeries1")
    .attr("x", ({ name }) => band(name))
    .attr("width", band.bandwidth())
    .attr("y", (row) => y(row.y))
    .attr("height", (row) => y(0) - y(row.y));
}

function drawFrame(host, rows, vizType, vizProperties) {
  const fed = vizType === "scatter" ? { valueAxis: "x", valueAxis2: "y" } : { categoryAxis: "name", valueAxis: "y" };
  const dataset = new Dataset({
    dimensions: new Dimension({ name: "name", value: "{name}" }),
    measures: ["x", "y"].map((name) => new Measure({ name, value: `{${name}}` })),
    data: { path: "/" },
  });
  const feeds = Object.entries(fed).map(([uid, values]) => new FeedItem({ uid, values }));
  const frame = new VizFrame({ width: `${WIDTH}px`, height: `${HEIGHT}px`, vizType, vizProperties, dataset, feeds });
  frame.setModel(new JSONModel(rows)).placeAt(host);
  // No promise is returned, so compare calls finish right after this, and the marks must be in the
  // page by then.
  core.applyChanges();
}

const drawing = (name, type, vizProperties, leastMarks) => ({
  name,
  prepare(side, host) {
    const rows = createRows();
    return {
      act: () => (side === "plain" ? drawPlain : drawFrame)(host, rows, type, vizProperties),
      finish() {
        // The number is a lower bound: a scrolling chart may draw a part of its columns, while
        // drawPlain ignores vizProperties and draws all 1,500.
        if (host.querySelectorAll(".vekVizBar, .vekVizPoint").length < leastMarks) throw new Error("marks are missing");
        core.getUIArea(host)?.destroy();
      },
    };
  },
});

export const cases = [
  drawing("chart: 1,500 columns, scrolling", "column", {}, 70),
  drawing("chart: 1,500 columns at once", "column", WHOLE, COUNT),
  drawing("chart: 1,500 scattered points", "scatter", {}, COUNT),
];
