/*
 * Builds two samples: a plan stacked above its resources, and a single chart with one shape of
 * each listed kind. Both charts of the first sample come from one factory, which also lets bars be
 * dragged by whole days. The container joins them with a toolbar, a legend and the hatch pattern
 * that their calendars refer to. On a phone it shows less time at first and leaves out a column
 * and the zoom slider.
 */
import ContainerLayout from "vek/gantt/config/ContainerLayout";
import ExpandChart from "vek/gantt/config/ExpandChart";
import ExpandChartGroup from "vek/gantt/config/ExpandChartGroup";
import GanttChartLayout from "vek/gantt/config/GanttChartLayout";
import Hierarchy from "vek/gantt/config/Hierarchy";
import HierarchyColumn from "vek/gantt/config/HierarchyColumn";
import Locale from "vek/gantt/config/Locale";
import SettingGroup from "vek/gantt/config/SettingGroup";
import TimeAxis from "vek/gantt/config/TimeAxis";
import TimeHorizon from "vek/gantt/config/TimeHorizon";
import TimeZoomGroup from "vek/gantt/config/TimeZoomGroup";
import ToolbarGroup from "vek/gantt/config/ToolbarGroup";
import ToolbarScheme from "vek/gantt/config/ToolbarScheme";
import Calendar from "vek/gantt/def/cal/Calendar";
import CalendarDefs from "vek/gantt/def/cal/CalendarDefs";
import TimeInterval from "vek/gantt/def/cal/TimeInterval";
import SlashPattern from "vek/gantt/def/pattern/SlashPattern";
import SvgDefs from "vek/gantt/def/SvgDefs";
import GanttChart from "vek/gantt/GanttChart";
import GanttChartContainer from "vek/gantt/GanttChartContainer";
import GanttChartWithTable from "vek/gantt/GanttChartWithTable";
import LegendContainer from "vek/gantt/legend/LegendContainer";
import ListLegend from "vek/gantt/legend/ListLegend";
import library from "vek/gantt/library";
import Format from "vek/gantt/misc/Format";
import Page from "vek/m/Page";
import Device from "vek/ui/Device";
import JSONModel from "vek/ui/model/json/JSONModel";
import { day, looks, resources, tasks, weekends } from "../gantt/plan";
import { barLook, ink, loadShapes, muted, pixels, planShapes, resourceSchemes, shape, tint } from "../gantt/shapes";
import type { Sample } from "../page";

const { config } = library;
/**
 * Read once when the module loads, so samples built later all follow the same answer.
 */
const isPhone = Device.system.phone;

const horizon = (from: number, to: number) => new TimeHorizon({ startTime: day(from), endTime: day(to) });
/**
 * The plan can be scrolled from day -7 to 70 on any device, but a phone opens on 8 days and other
 * devices on 34.
 */
const timeAxis = () =>
  new TimeAxis({ planHorizon: horizon(-7, 70), initHorizon: isPhone ? horizon(7, 15) : horizon(0, 34) });
/**
 * Shared by the whole module on purpose of reference: the calendars in chartOf() point to this
 * object through getRefString(), and container() puts the same object into the SVG definitions. A
 * second pattern with equal settings wouldn't do for the reference.
 */
const hatch = new SlashPattern({
  tileWidth: 8,
  tileHeight: 8,
  backgroundColor: "transparent",
  stroke: "color-mix(in srgb, var(--vekBorderStrong) 26%, transparent)",
  strokeWidth: 1,
});

/**
 * Wraps the data in a model of its own, so dragging in one chart leaves the other's data alone.
 * The data needs rows, nested under children, and links. Both charts get the plan and load shapes
 * alike, and the names in shapeDataNames decide which row properties they are drawn from.
 */
function chartOf(data: object, title: string, columns: HierarchyColumn[] = []) {
  const model = new JSONModel(data);
  const timeIntervals = weekends.map((weekend) => new TimeInterval(weekend));
  const chart = new GanttChartWithTable({
    models: model,
    timeAxis: timeAxis(),
    locale: new Locale(),
    hierarchies: [
      new Hierarchy({
        toolbarSchemeKey: config.EMPTY_TOOLBAR_SCHEME_KEY,
        columns: [new HierarchyColumn({ title, attribute: "name" }), ...columns],
        expandedLevels: [["phase"]],
      }),
    ],
    shapeDataNames: ["phases", "bars", "milestones", "loads", "uses"],
    shapes: [...planShapes(), ...loadShapes()],
    calendarDef: new CalendarDefs({
      defs: [new Calendar({ key: "weekends", backgroundColor: hatch.getRefString(), timeIntervals })],
    }),
    rows: { path: "/rows", parameters: { arrayNames: ["children"] } },
    relationships: { path: "/links" },
  });
  // The chart only tells where shapes were dropped. Here they all move by the same number of whole days.
  return chart.attachShapeDragEnd((event) => {
    const dragged = event.getParameter("sourceShapeData").map(({ shapeData }) => shapeData);
    const timeOf = (timestamp: string) => Format.ketraTimestampToDate(timestamp) as Date;
    // Measures from the start of the first dragged bar to the drop position in milliseconds and
    // divides by the length of a day. A distance of 2.6 days becomes 3, and 0.4 becomes 0, which
    // leaves everything in place. Taking one distance for all bars keeps the gaps between them,
    // and reading dragged[0] needs at least one bar.
    const days = Math.round(
      (event.getParameter("targetData").mouseTimestamp.startTime - +timeOf(dragged[0].startTime)) / 864e5,
    );
    for (const bar of dragged) {
      // Both ends shift by the same number of days, so a bar keeps its length.
      for (const name of ["startTime", "endTime"]) {
        const time = timeOf(bar[name]);
        // setUTCDate carries over the end of a month: 30 January plus 3 days is 2 February.
        // Working in UTC keeps the time of day, where local time could shift by an hour when the
        // clocks change.
        time.setUTCDate(time.getUTCDate() + days);
        bar[name] = Format.dateToKetraTimestamp(time);
      }
    }
    // The loop writes straight into the records, past the model, which can't notice that. The
    // forced refresh makes the bindings read them again, and it comes once, after all bars have
    // moved.
    model.refresh(true);
  });
}

/**
 * The entries are built with the chart's own helpers and looks, so colours agree with the bars.
 */
function legend() {
  // The null takes the place of the data name that everyShape() passes, as a legend entry has no
  // row to read. A look can replace the default look and the height before it, but not the legend
  // text.
  const bar = (legend: string, look: object) =>
    shape(legend, "Rectangle", null, { ...barLook(), height: pixels(12), ...look, legend });
  const shapes = [
    bar("Planned", looks.planned),
    bar("Done", looks.done),
    bar("Late", looks.late),
    shape("phase", "ext.Chevron", null, { ...muted, height: pixels(8), legend: "Phase" }),
    shape("milestone", "ext.Diamond", null, {
      ...ink,
      horizontalDiagonal: pixels(12),
      verticalDiagonal: pixels(12),
      legend: "Milestone",
    }),
    bar("Booked", { fill: tint(30), rx: 0, ry: 0 }),
    bar("Overbooked", { fill: "var(--vekChartBad)", rx: 0, ry: 0 }),
  ];
  const list = new ListLegend({ shapes, legendWidth: pixels(24), legendHeight: pixels(28), fontSize: 13 });
  return new LegendContainer({ height: "17rem", legendSections: [new Page({ title: "Legend", content: [list] })] });
}

/**
 * Builds both charts first, then sets their opening state, then hands them to the container in the
 * order they are stacked.
 */
function container() {
  const plan = chartOf(
    tasks(),
    "Task",
    isPhone ? [] : [new HierarchyColumn({ title: "Days", attribute: "days", width: "4.5rem" })],
  );
  const crews = chartOf(resources(), "Resource").applySettings(resourceSchemes());
  plan.selectShapes(["fitting"]);
  // Opens the load charts of the first two rows right away. The two scheme keys are the same as on
  // the toolbar button below, and the schemes are applied to the chart on the line that creates
  // it, before they are used here.
  crews.handleExpandChartChange(true, ["load", "use"], [0, 1]);
  const expandCharts = [
    new ExpandChart({
      isExpand: true,
      chartSchemeKeys: ["load", "use"],
      icon: "vek-icon://chart-bar",
      tooltip: "Show the load of the selected resources",
    }),
  ];
  const scheme = new ToolbarScheme({
    key: config.DEFAULT_CONTAINER_TOOLBAR_SCHEME_KEY,
    expandChart: new ExpandChartGroup({ position: "L1", expandCharts }),
    settings: new SettingGroup({ position: "R1" }),
    legend: new ToolbarGroup({ position: "R2" }),
    timeZoom: new TimeZoomGroup({ position: "R3", showZoomSlider: !isPhone, overflowPriority: "High" }),
  });
  // The one entry gives the plan, which comes first, 61% of the height.
  const ganttChartLayouts = [new GanttChartLayout({ ganttChartSize: "61%" })];
  return new GanttChartContainer({
    svgDefs: new SvgDefs({ defs: [hatch] }),
    toolbarSchemes: [scheme],
    containerLayouts: [new ContainerLayout({ ganttChartLayouts, selectionPanelSize: isPhone ? "42%" : "19rem" })],
    legendContainer: legend(),
    ganttCharts: [plan, crews],
  });
}

/**
 * Each kind's name does four jobs: key, class, data name and property of a row. That is why one
 * list is enough to make both the data and the shapes.
 */
function everyShape() {
  const spans = ["Rectangle", "ext.Chevron", "Line"];
  const marks = [
    "Circle",
    "Path",
    "Polygon",
    "Polyline",
    "Text",
    "Image",
    "ext.Cursor",
    "ext.Diamond",
    "ext.Iconfont",
    "ext.Pentangle",
    "ext.Triangle",
  ];
  const image = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 4"><path d="M1 1h2v2H1z" fill="#dd7713"/></svg>')}`;
  // Gives each kind one span that starts a day after the last one ended. With a step of 7 the
  // three spans cover days 1 to 7, 8 to 14 and 15 to 21. With a step of 2 the eleven marks run
  // from days 1 to 2 up to 21 to 22. Both rows thus fit the horizon of 23 days.
  const row = (kinds: string[], step: number) =>
    Object.fromEntries(
      kinds.map((kind, index) => [kind, [{ startTime: day(1 + index * step), endTime: day((index + 1) * step) }]]),
    );
  const kinds = [...spans, ...marks];
  // The rows are flat, so arrayNames is empty. All shapes get the icon name and the image, but
  // only Text gets a text, since spreading false adds nothing.
  return new GanttChart({
    models: new JSONModel({
      rows: [
        { id: "spans", ...row(spans, 7) },
        { id: "marks", ...row(marks, 2) },
      ],
    }),
    timeAxis: new TimeAxis({ planHorizon: horizon(0, 23), initHorizon: horizon(0, isPhone ? 11 : 23) }),
    locale: new Locale(),
    shapeDataNames: kinds,
    shapes: kinds.map((kind) =>
      shape(kind, kind, kind, { title: kind, ...(kind === "Text" && { text: "Text" }), name: "flag", image }),
    ),
    rows: { path: "/rows", parameters: { arrayNames: [] } },
  });
}

export default (): Sample[] => [
  { title: "A plan and its resources", layout: "edge", height: "66rem", controls: [container()] },
  { title: "Every shape, in a chart without a table", layout: "edge", height: "13rem", controls: [everyShape()] },
];
