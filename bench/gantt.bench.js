// The Gantt chart: scrolling through 1,000 rows with 10,000 bars; then with their labels and 9,000 relationships too.
const load = (...names) => new Promise((resolve) => vek.ui.require(names, (...modules) => resolve(modules)));
const [WithTable, JSONModel, Format, Shape, TimeAxis, TimeHorizon, Hierarchy, HierarchyColumn] = await load(
  "vek/gantt/GanttChartWithTable",
  "vek/ui/model/json/JSONModel",
  "vek/gantt/misc/Format",
  ...["Shape", "TimeAxis", "TimeHorizon", "Hierarchy", "HierarchyColumn"].map((name) => `vek/gantt/config/${name}`),
);

const FRAMES = 240;
/**
 * Days past the end of January roll over into later months: day 365 is 1 January 2028. Counting in
 * UTC keeps the machine's time zone out of the data.
 */
const day = (number) => Format.dateToKetraTimestamp(new Date(Date.UTC(2027, 0, 1 + number)));
const horizon = (from, to) => new TimeHorizon({ startTime: day(from), endTime: day(to) });
const list = (length, make) => Array.from({ length }, (_, index) => make(index));
const shape = (key, kind, shapeDataName, properties) =>
  new Shape({ key, shapeClassName: `vek.gantt.shape.${kind}`, shapeDataName }).setShapeProperties(properties);

/**
 * The order of the shapes matters, because shapeCount cuts the list from its end: 1 leaves the
 * bars, 3 adds labels and relationships. The links are in the model in either case.
 */
function createChart(shapeCount) {
  const bar = (row, index) => {
    // Bars last five days and start twelve apart, so those of one row never overlap. Bar 2 of row
    // 8 runs from day 25 to day 30, and the last bars end by day 119, well inside the horizon of
    // 365.
    const start = 12 * index + (row % 7);
    // The id is unique within its row alone, so a link has to name both the row and the bar.
    return { id: index, name: `Order ${row}-${index}`, startTime: day(start), endTime: day(start + 5) };
  };
  const rows = list(1000, (row) => ({ id: row, name: `Machine ${row}`, bars: list(10, (index) => bar(row, index)) }));
  // Bar 0 leads to bar 1 of the next row, and so on, nine links a row. Row 999 has no next row and
  // is linked to itself.
  const links = rows.flatMap(({ id }) =>
    list(9, (from) => ({ fromRow: id, from, toRow: Math.min(id + 1, 999), to: from + 1 })),
  );
  const ends = { fromObjectPath: "{fromRow}", fromDataId: "{from}", toObjectPath: "{toRow}", toDataId: "{to}" };
  return new WithTable({
    height: "700px",
    models: new JSONModel({ rows, links }),
    timeAxis: new TimeAxis({ planHorizon: horizon(0, 365), initHorizon: horizon(0, 45) }),
    hierarchies: [new Hierarchy({ columns: [new HierarchyColumn({ title: "Machine", attribute: "name" })] })],
    shapeDataNames: ["bars"],
    shapes: [
      shape("bar", "Rectangle", "bars", { title: "{name}", enableDnD: true }),
      shape("label", "Text", "bars", { text: "{name}" }),
      shape("link", "ext.rls.Relationship", "relationship", { type: 1, fromShapeId: "bar", toShapeId: "bar", ...ends }),
    ].slice(0, shapeCount),
    rows: { path: "/rows", parameters: { arrayNames: [] } },
    relationships: { path: "/links" },
  });
}

const nextFrame = () => new Promise(requestAnimationFrame);

/** The time from each scroll event to the end of the drawing in its frame, with the layouts that the script forces. */
async function scroll(step) {
  const times = [];
  let begin;
  const onScroll = () => {
    begin ??= performance.now();
    // Behind the chart's own callback, which it asks for while it handles the event.
    requestAnimationFrame(() => {
      // Several scroll events may come before one frame and ask for a callback each. The first
      // callback takes the time and clears the start, and the others find nothing to add.
      if (begin) times.push(performance.now() - begin);
      begin = undefined;
    });
  };
  // Scroll events of an element do not bubble, but the capture phase passes the document first. So
  // the clock starts before the handlers at the scroll bar itself.
  document.addEventListener("scroll", () => (begin ??= performance.now()), { capture: true });
  // A step must return the element it scrolls, which Object.assign does; that is how the bar is
  // found here.
  const bar = step(0);
  bar.addEventListener("scroll", onScroll);
  for (let frame = 1; frame <= FRAMES; frame++) {
    await nextFrame();
    // The timer lets the current frame end, so that the next step falls between two frames and its
    // scroll event comes in the following one.
    await new Promise((resolve) => setTimeout(resolve));
    begin = undefined;
    step(frame);
  }
  bar.removeEventListener("scroll", onScroll);
  // Sorted, as measure picks the shares by position. A step that does not move the bar fires no
  // event, so there can be fewer times than frames.
  return times.sort((a, b) => a - b);
}

export const cases = [];

export async function notes() {
  while (!vek.ui.getCore().isThemeApplied()) await nextFrame();
  return [...(await measure("bars", 1)), ...(await measure("bars, labels, links", 3))];
}

async function measure(title, shapeCount) {
  const chart = createChart(shapeCount).placeAt(document.body.appendChild(document.createElement("div")));
  await new Promise((resolve) => chart.attachEventOnce("_shapesUpdated", resolve));
  const [vertical, horizontal] = ["vsb", "hsb"].map((name) => chart._oGanttChart._oTT.getDomRef(name));
  const runs = {
    "7 px a frame": (frame) => Object.assign(vertical, { scrollTop: frame * 7 }),
    "4 rows a frame": (frame) => Object.assign(vertical, { scrollTop: frame * 177 }),
    "a page a frame": (frame) => Object.assign(vertical, { scrollTop: (frame * 640) % 40_000 }),
    // Starts again at the left every 40 frames, since 40 * 60 is 2,400.
    sideways: (frame) => Object.assign(horizontal, { scrollLeft: (frame * 60) % 2400 }),
  };
  const lines = [];
  for (const [name, step] of Object.entries(runs)) {
    const times = await scroll(step);
    // With 240 times these are the 120th, the 228th and the last.
    const [median, high, longest] = [0.5, 0.95, 1].map((share) =>
      times[Math.ceil(share * times.length) - 1].toFixed(1),
    );
    const late = times.filter((time) => time > 16).length;
    lines.push(
      `Gantt (${title}), ${name}: median ${median} ms, 95 % ${high}, longest ${longest}; ${late} of ${times.length} frames above 16 ms`,
    );
  }
  chart.destroy();
  return lines;
}
