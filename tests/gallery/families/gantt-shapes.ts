/*
 * Builds a chart that shows many shape classes, gradients, patterns, calendars and relationships
 * under a full toolbar, and the legends that go with them. One table, ROWS, drives both sides: it
 * yields the chart's shapes, the data rows they are drawn from and the legend entries. The chart
 * finds its data by name, so a shape's data name has to equal a property of some row in the JSON
 * model. The fills named by url(#...) depend on the definitions that the container carries.
 */
import ContainerLayout from "vek/gantt/config/ContainerLayout";
import ExpandChart from "vek/gantt/config/ExpandChart";
import ExpandChartGroup from "vek/gantt/config/ExpandChartGroup";
import Hierarchy from "vek/gantt/config/Hierarchy";
import HierarchyColumn from "vek/gantt/config/HierarchyColumn";
import LayoutGroup from "vek/gantt/config/LayoutGroup";
import Locale from "vek/gantt/config/Locale";
import Mode from "vek/gantt/config/Mode";
import ModeGroup from "vek/gantt/config/ModeGroup";
import SettingGroup from "vek/gantt/config/SettingGroup";
import Shape from "vek/gantt/config/Shape";
import TimeAxis from "vek/gantt/config/TimeAxis";
import TimeHorizon from "vek/gantt/config/TimeHorizon";
import ToolbarGroup from "vek/gantt/config/ToolbarGroup";
import ToolbarScheme from "vek/gantt/config/ToolbarScheme";
import Calendar from "vek/gantt/def/cal/Calendar";
import CalendarDefs from "vek/gantt/def/cal/CalendarDefs";
import TimeInterval from "vek/gantt/def/cal/TimeInterval";
import MorphologyFilter from "vek/gantt/def/filter/MorphologyFilter";
import LinearGradient from "vek/gantt/def/gradient/LinearGradient";
import RadialGradient from "vek/gantt/def/gradient/RadialGradient";
import Stop from "vek/gantt/def/gradient/Stop";
import BackSlashPattern from "vek/gantt/def/pattern/BackSlashPattern";
import SlashPattern from "vek/gantt/def/pattern/SlashPattern";
import SvgDefs from "vek/gantt/def/SvgDefs";
import GanttChartContainer from "vek/gantt/GanttChartContainer";
import GanttChartWithTable from "vek/gantt/GanttChartWithTable";
import DimensionLegend from "vek/gantt/legend/DimensionLegend";
import LegendContainer from "vek/gantt/legend/LegendContainer";
import ListLegend from "vek/gantt/legend/ListLegend";
import library from "vek/gantt/library";
import Format from "vek/gantt/misc/Format";
import Button from "vek/m/Button";
import Page from "vek/m/Page";
import type { Settings } from "vek/ui/base/defineClass";
import JSONModel from "vek/ui/model/json/JSONModel";
import type { Sample } from "../page";

/**
 * Counts days from Monday, 4 October 2027, as month 9 is October in Date.UTC. The number is turned
 * into hours, and hours past 23 roll over into later days, so fractions work: day(3.5) is 84 hours
 * on, noon on 7 October. Parts of an hour are cut off, but the quarter days used below give whole
 * hours. UTC keeps the result independent of the local time zone.
 */
const day = (number: number) => Format.dateToKetraTimestamp(new Date(Date.UTC(2027, 9, 4, number * 24)));
/**
 * Without an end, both times are the same and the span marks a moment.
 */
const span = (start: number, end = start) => ({ startTime: day(start), endTime: day(end) });
const token = (name: string) => `var(--vek${name})`;
/**
 * Mixes the given share of Chart3 with Surface for the rest: tint(30) is 30% Chart3 and 70%
 * Surface. It gives a paler solid colour, not a transparent one.
 */
const tint = (percent: number) => `color-mix(in srgb, ${token("Chart3")} ${percent}%, ${token("Surface")})`;

/**
 * Takes the class name without its common prefix. The properties are copied, so a Shape never
 * receives a shared constant such as HATCHED itself. The settings come last and would win over the
 * two entries before them.
 */
const shape = (name: string, shapeProperties: object = {}, settings: Settings<Shape> = {}) =>
  new Shape({ shapeClassName: `vek.gantt.shape.${name}`, shapeProperties: { ...shapeProperties }, ...settings });

/**
 * The SVG must be encoded because it contains quotes, spaces and colours starting with #, and a
 * bare # would end the data part of the URL.
 */
const PICTURE = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 20 20"><rect width="20" height="20" rx="4" fill="#cfe6f5"/><path d="M2 17l6-9 4 5 2-2 4 6z" fill="#2d7a5a"/></svg>',
)}`;
/**
 * Spread into the rectangles below, so bars in the chart and in the legends have the same rounded
 * corners.
 */
const BAR = { rx: 4, ry: 4 };
const INK = { fill: token("Text"), stroke: token("Text") };

/** By row: the legend text, the class and its attributes. */
const ROWS: Record<string, [string, string, object?][]> = {
  Bars: [
    ["Rectangle", "Rectangle", BAR],
    ["Chevron", "ext.Chevron", { fill: token("TextMuted"), height: 6, headLength: 3, tailLength: 3 }],
    ["Line", "Line", { strokeWidth: 2 }],
    ["Path", "Path", { strokeWidth: 2 }],
  ],
  Marks: [
    ["Diamond", "ext.Diamond", INK],
    ["Triangle", "ext.Triangle", { fill: token("Chart2"), stroke: "none" }],
    ["Pin", "ext.Cursor", { fill: token("Chart3"), stroke: "none" }],
    ["Star", "ext.Pentangle", { fill: token("Chart4") }],
    ["Circle", "Circle"],
  ],
  Others: [
    ["Polygon", "Polygon", { fill: token("Chart5") }],
    ["Polyline", "Polyline", { strokeWidth: 2 }],
    ["Image", "Image", { image: PICTURE, width: 16, height: 16 }],
    ["Icon", "ext.Iconfont", { name: "tool", fontSize: 12, textAnchor: "middle" }],
    ["Text", "Text", { text: "Aa", fontSize: 8 }],
  ],
  Definitions: [
    ["Linear gradient", "Rectangle", { ...BAR, fill: "url(#shapes-linear)" }],
    ["Radial gradient", "Rectangle", { ...BAR, fill: "url(#shapes-radial)" }],
    ["Slashes", "Rectangle", { ...BAR, fill: "url(#shapes-slash)" }],
    ["Backslashes", "Rectangle", { ...BAR, fill: "url(#shapes-backslash)" }],
    ["Halo", "Rectangle", { ...BAR, height: 11, filter: "url(#shapes-halo)" }],
  ],
};

/**
 * The ids are what url(#...) in ROWS refers to, so renaming one here means renaming it there. Such
 * references are resolved within the whole document, which also lets the list legends outside the
 * container use them as long as the container is on the page.
 */
function definitions(): SvgDefs {
  // Puts the first colour at 0% and the second at 100%. It suits exactly two colours, since a
  // third would land at 200%.
  const stops = (...colors: string[]) =>
    colors.map((color, index) => new Stop({ offSet: `${index * 100}%`, stopColor: token(color) }));
  // Lines and background share a colour, with the background at 15% opacity, so the lines stand
  // out from a faint tint of themselves.
  const hatch = (color: string) => ({
    stroke: token(color),
    backgroundColor: token(color),
    backgroundFillOpacity: 0.15,
  });
  // The id pattern_slash_grey carries the same words as the pattern and backgroundColor in
  // HATCHED, so the two belong together. The halo's matrix has four rows of five numbers: the
  // first three set fixed red, green and blue values of 0.5, 0.45 and 0.9, whatever the shape's
  // own colour, and the last keeps 40% of its opacity.
  return new SvgDefs({
    defs: [
      new LinearGradient("shapes-linear", { x2: "1", y2: "0", stops: stops("Chart1", "Chart3") }),
      new RadialGradient("shapes-radial", {
        cx: 300,
        fx: 300,
        cy: 150,
        fy: 150,
        r: 200,
        stops: stops("Chart4", "Chart2"),
      }),
      new SlashPattern("shapes-slash", hatch("Chart1")),
      new BackSlashPattern("shapes-backslash", hatch("Chart2")),
      new SlashPattern("pattern_slash_grey", { strokeWidth: 1, stroke: token("GridLine"), backgroundFillOpacity: 0 }),
      new MorphologyFilter("shapes-halo", {
        radius: "3",
        colorMatrix: "0 0 0 0 0.5 0 0 0 0 0.45 0 0 0 0 0.9 0 0 0 0.4 0",
      }),
    ],
  });
}

/**
 * One value per day from day 0 to day 28, in weeks of seven that end in two zeros for the weekend.
 * plan() uses the numbers twice, as demand in the bars and scaled up in the curves. The last entry
 * starts where the 28-day horizon of the chart ends.
 */
const LOAD = [3, 3, 5, 6, 5, 0, 0, 4, 6, 8, 8, 5, 0, 0, 3, 4, 4, 6, 2, 0, 0, 5, 5, 7, 4, 3, 0, 0, 0];
const HATCHED = { pattern: "slash", backgroundColor: "grey" };

/**
 * Builds two nested shapes, whose data names follow the nesting of the rows made in plan(). The
 * outer "bars" shape reads a record with load and tooltips, and its children pick one of those.
 * The outer "lines" shape does the same with curves and tooltips. Renaming a property in plan()
 * breaks the matching child here.
 */
function utilizationShapes(): Shape[] {
  // Most parts of the bar chart read "load", so that is the default, and only the tooltip part
  // names another source.
  const bar = (name: string, properties: object, shapeDataName = "load") =>
    shape(`ext.ubc.Ubc${name}`, properties, { shapeDataName });
  const curve = (name: string, properties: object = {}, settings = {}) =>
    shape(`ext.ulc.Ulc${name}`, properties, settings);
  // The key crane has to match the dimension of the curve in plan(), and ratioAttribute has to
  // match the property that each tooltip record holds its value under.
  const utilizationCurves = { crane: { name: "Crane", color: token("Chart3"), ratioAttribute: "crane" } };
  const bars = [
    bar("OverCapacityZonePolygon", { ...HATCHED, strokeWidth: 0 }),
    bar("UnderCapacityZonePolygon", { fill: tint(9), stroke: token("BorderStrong"), strokeWidth: 1 }),
    bar("ShortageCapacityPolygon", { fill: token("ChartBad"), strokeWidth: 0 }),
    bar("UsedPolygon", { fill: tint(30) }),
    bar("BorderPath", { stroke: token("Chart3"), strokeWidth: 1.5 }),
    bar("TooltipRectangle", {}, "tooltips"),
  ];
  // These parts sit inside the Dimension shape below, which draws from "curves". The clip path is
  // itself a shape with another one nested in its own aggregation.
  const dimension = [
    curve("ClipPath", {}, { clippathAggregation: [curve("ClipingPath")] }),
    curve("OverClipRectangle", { fill: token("ChartBad") }),
    curve("UnderClipRectangle", { fill: token("Chart3") }),
    curve("BorderPath", { utilizationCurves, strokeWidth: 1.5 }),
  ];
  const lines = [
    curve("OverCapacityZoneRectangle", HATCHED),
    curve("MiddleLine", { stroke: token("BorderStrong") }),
    curve("Dimension", {}, { shapeDataName: "curves", groupAggregation: dimension }),
    curve("TooltipRectangle", { utilizationCurves }, { shapeDataName: "tooltips" }),
  ];
  // Names the properties of the bar chart's records: the array is called period, and each entry in
  // it has start_date and end_date, just as plan() writes them.
  const names = { arrayAttribute: "period", timeFilterAttribute: "start_date", endTimeFilterAttribute: "end_date" };
  return [
    shape("ext.ubc.UtilizationBarChart", names, { key: "bars", shapeDataName: "bars", groupAggregation: bars }),
    shape("ext.ulc.UtilizationLineChart", {}, { key: "lines", shapeDataName: "lines", groupAggregation: lines }),
  ];
}

/**
 * Returns the model's data: one row per group in ROWS, followed by rows for the relationships, the
 * utilization charts and the calendar, and a separate list of links.
 */
function plan() {
  // Each entry covers one day. Supply is 6 on the first five days of a week and 0 on the other
  // two. On day 9 demand is 8 against a supply of 6, which gives the chart an overload to show,
  // while on day 0 a demand of 3 leaves capacity free.
  const period = LOAD.map((demand, at) => ({
    start_date: day(at),
    end_date: day(at + 1),
    supply: at % 7 < 5 ? 6 : 0,
    demand,
  }));
  // The same loads times 15, so 6 becomes 90 and 8 becomes 120. lastOne is true for the final
  // entry alone and follows the length of LOAD.
  const values = LOAD.map((load, at) => ({
    from: day(at),
    to: day(at + 1),
    value: load * 15,
    lastOne: at === LOAD.length - 1,
  }));
  const tooltips = values.map(({ from, to, value }) => ({ from, to, crane: { value } }));
  // Each legend text becomes a property of its row, holding an array with one span, and chart()
  // uses the same text as the shape's data name. Spans last 4 days and start 5.5 days apart: the
  // first runs from day 1 to 5, and the fifth from 23 to 27, still inside the 28-day horizon. A
  // sixth would run past it. Legend texts must differ from each other and from id and name, or one
  // would overwrite the other.
  const samples = Object.entries(ROWS).map(([name, entries]) => ({
    id: name,
    name,
    ...Object.fromEntries(entries.map(([legend], index) => [legend, [span(1 + index * 5.5, 5 + index * 5.5)]])),
  }));
  const types = Object.entries(library.shape.ext.rls.RelationshipType);
  // Makes one task per relationship type, 2.5 days long and 6.75 days apart. With the offset of 3,
  // the first successor runs from day 4 to 6.5, half a day after its predecessor, which runs from
  // 1 to 3.5.
  const tasks = (offset: number) =>
    types.map(([name], id) => ({ id, name, ...span(1 + id * 6.75 + offset, 3.5 + id * 6.75 + offset) }));
  // The row ids "from" and "to" are the object paths that the relationship shape in chart() uses.
  // A link's task is the index of its type, which is also the id of the matching task in both
  // rows, so link 0 joins task 0 of each row. The background and calendar rows carry one empty
  // record each, because a shape needs an entry to be drawn for.
  return {
    rows: [
      ...samples,
      { id: "from", name: "Predecessors", task: tasks(0) },
      { id: "to", name: "Successors", task: tasks(3) },
      { id: "bars", name: "Utilization bars", bars: [{ load: { period }, tooltips: period }] },
      {
        id: "lines",
        name: "Utilization lines",

        lines: [{ curves: [{ id: 1, dimension: "crane", values }], tooltips }],
      },
      { id: "calendar", name: "Calendar on a background", background: [{}], calendar: [{}] },
    ],
    links: types.map(([name, type], id) => ({ name, type, task: id })),
  };
}

/**
 * Puts shapes, hierarchies and calendar together, then attaches the data. The caller passes the
 * hierarchies because the container around the chart uses the same array.
 */
function chart(hierarchies: Hierarchy[]): GanttChartWithTable {
  // Uses one name as the shape's key and as the name of its data, which is what links a shape to a
  // property of the rows.
  const named = (key: string, level = "50") => ({ key, shapeDataName: key, level });
  // The paths and shape ids are fixed, while "{task}" is bound and read from each link. Every link
  // therefore runs from the Predecessors row to the Successors row, between tasks with the same
  // id.
  const ends = {
    fromObjectPath: "from",
    toObjectPath: "to",
    fromShapeId: "task",
    toShapeId: "task",
    fromDataId: "{task}",
    toDataId: "{task}",
  };
  // The title is put before the properties, so an entry in ROWS could supply its own. The keys
  // must be unique, which is one more reason for unique legend texts.
  const shapes = [
    ...Object.values(ROWS)
      .flat()
      .map(([legend, name, properties]) => shape(name, { title: legend, ...properties }, named(legend))),
    shape("Rectangle", { ...BAR, title: "{name}" }, named("task")),
    shape(
      "ext.rls.Relationship",
      { ...ends, type: "{type}", title: "{name}", showStart: true },
      named("relationship", "60"),
    ),
    shape("ext.RowBackgroundRectangle", {}, named("background", "99")),
    shape("cal.Calendar", {}, named("calendar", "90")),
    ...utilizationShapes(),
  ];
  const horizon = new TimeHorizon(span(0, 28));
  // Day 0 is a Monday, so day 5 is a Saturday, and each interval covers two days up to the start
  // of Monday. These are the same days on which plan() sets supply to 0.
  const timeIntervals = [5, 12, 19, 26].map((start) => new TimeInterval(span(start, start + 2)));
  // The data names are collected from the shapes themselves, so a new entry in ROWS needs no
  // second list. Shapes without a data name add nothing. Only the outer shapes are visited, so
  // names such as "load" and "curves", used inside the utilization charts, stay out. Both horizons
  // are the same, so the chart opens on its full range.
  const gantt = new GanttChartWithTable({
    shapes,
    hierarchies,
    selectionPanelSize: "25%",
    shapeDataNames: shapes.flatMap((one) => one.getShapeDataName() ?? []),
    timeAxis: new TimeAxis({ planHorizon: horizon, initHorizon: horizon }),
    locale: new Locale(),
    baseRowHeight: 56,
    calendarDef: new CalendarDefs({ defs: [new Calendar({ key: "nwt", timeIntervals })] }),
  });
  gantt.setModel(new JSONModel(plan()));
  return gantt.bindRows({ path: "/rows", parameters: { arrayNames: ["children"] } }).bindRelationships("/links");
}

const SIZES = { legendWidth: 30, legendHeight: 22, fontSize: 13 };

/**
 * Takes a key of ROWS, as any other name would fail on the missing entry. Properties are those of
 * the chart plus the legend text, which keeps the legend in step with what the chart draws.
 */
const listLegend = (row: string, switchOfCheckBox = "noShow") =>
  new ListLegend({
    ...SIZES,
    shapes: ROWS[row].map(([legend, name, properties]) => shape(name, { ...properties, legend }, { switchOfCheckBox })),
  });

/**
 * Three fills times two opacities make six combinations, and leaving out teal at 0.5 brings them
 * to five. The legend size given after SIZES replaces its 30 by 22, while the font size of 13
 * stays.
 */
const dimensionLegend = () =>
  new DimensionLegend({
    ...SIZES,
    legendWidth: 22,
    legendHeight: 14,
    shape: shape("Rectangle", { ...BAR, height: 14 }),
    xDimension: "fill",
    xDomain: ["royalblue", "teal", "chocolate"],
    yDimension: "fillOpacity",
    yDomain: [1, 0.5],
    exclude: [["teal", 0.5]],
  });

/**
 * Makes one page per group in ROWS and one for the colours. It builds new controls each time, as
 * both the container and a sample of its own need a legend.
 */
const legendContainer = () =>
  new LegendContainer({
    width: "260px",
    height: "324px",
    legendSections: [
      ...Object.keys(ROWS).map((title) => new Page({ title, content: listLegend(title) })),
      new Page({ title: "Colours", content: dimensionLegend() }),
    ],
  });

/**
 * Several parts refer to each other by key: the container layout picks the scheme "all" and the
 * mode "work", and the scheme's mode group lists the keys of both modes. A key changed in one
 * place has to change in the others.
 */
function container(): GanttChartContainer {
  const hierarchies = [
    new Hierarchy({
      text: "All shapes",
      toolbarSchemeKey: library.config.EMPTY_TOOLBAR_SCHEME_KEY,
      columns: [new HierarchyColumn({ title: "Shapes", attribute: "name" })],
    }),
  ];
  const more = new ExpandChart({ icon: "vek-icon://chart-line", tooltip: "Show utilization", isExpand: true });
  // Each group has its own position, L1 to L4 on one side and R1 to R4 on the other.
  const scheme = new ToolbarScheme({
    key: "all",
    sourceSelect: new ToolbarGroup({ position: "L1" }),
    layout: new LayoutGroup({ position: "L2", enableRichStyle: false }),
    expandChart: new ExpandChartGroup({ position: "L3", expandCharts: [more] }),
    customToolbarItems: new ToolbarGroup({ position: "L4" }),
    settings: new SettingGroup({ position: "R1" }),
    legend: new ToolbarGroup({ position: "R2", overflowPriority: "High" }),
    timeZoom: new ToolbarGroup({ position: "R3", overflowPriority: "High" }),
    mode: new ModeGroup({ position: "R4", modeKeys: ["work", "people"] }),
  });
  return new GanttChartContainer({
    hierarchies,
    svgDefs: definitions(),
    toolbarSchemes: [scheme],
    containerLayouts: [new ContainerLayout({ toolbarSchemeKey: "all", activeModeKey: "work" })],
    modes: [
      new Mode({ key: "work", text: "Work", icon: "vek-icon://tool" }),
      new Mode({ key: "people", text: "People", icon: "vek-icon://users" }),
    ],
    customToolbarItems: [new Button({ text: "Today" })],
    legendContainer: legendContainer(),
    ganttCharts: [chart(hierarchies)],
  });
}

export default (): Sample[] => [
  {
    title: "Every shape and definition, under a full toolbar",
    layout: "edge",
    height: "42rem",
    controls: [container()],
  },
  {
    title: "List legends",
    controls: [listLegend("Bars"), listLegend("Marks", "checked"), listLegend("Others"), listLegend("Definitions")],
  },
  { title: "Dimension legend", layout: "column", controls: [dimensionLegend()] },
  { title: "Legend container", controls: [legendContainer()] },
];
