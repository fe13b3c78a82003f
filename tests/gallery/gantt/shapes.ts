// How the plan is drawn.
import ChartScheme from "vek/gantt/config/ChartScheme";
import ObjectType from "vek/gantt/config/ObjectType";
import Shape from "vek/gantt/config/Shape";
import type { Datum, RowInfo } from "vek/gantt/drawingRecords";
import Utility from "vek/gantt/misc/Utility";
import SelectedShape from "vek/gantt/shape/SelectedShape";
import Text from "vek/gantt/shape/Text";

/** Shapes scale their sizes with the density; this gives the size that comes out as so many pixels. */
export const pixels = (size: number) => size / Utility.scaleByVekUiSize(Utility.findVekUiSizeClass(), 1);
const isCompact = () => Utility.findVekUiSizeClass() === "vekUiSizeCompact";
/**
 * A translation in SVG does not mirror itself, so the sign turns for right-to-left pages: 8
 * becomes -8.
 */
const forward = (distance: number) => (document.dir === "rtl" ? -distance : distance);

/** A rounded ring in the accent colour, a little off the selected shape. */
SelectedShape.extend("gallery.Ring", {
  getStroke: () => "var(--vekAccent)",
  getStrokeWidth: () => 2,

  // A function rather than an arrow, because `this` must be the selected shape.
  getD(this: SelectedShape, datum: Datum, row: RowInfo) {
    // Measures the shape that is outlined, so one ring class fits bars, chevrons and diamonds
    // alike.
    const { left, right, y, height } = this._getOutlined()._getExtent(datum, row);
    // The straight parts only; the corners add 7 at each end. A bar of 100 by 23 gives 92 and 16,
    // hence a ring of 106 by 30.
    const [across, down] = [right - left - 8, height - 7];
    // A quarter circle of radius 7, drawn clockwise; the signs choose the direction in which it
    // leaves.
    const corner = (dx: number, dy: number) => `a7 7 0 0 1 ${7 * dx} ${7 * dy}`;
    // Runs clockwise from the top left, after the corner. `y` is taken as the middle of the shape.
    // All steps are relative and add up to zero, so the path ends where it began.
    return `M${left + 4} ${y - height / 2 - 4}h${across}${corner(1, 1)}v${down}${corner(-1, 1)}h${-across}${corner(-1, -1)}v${-down}${corner(1, -1)}`;
  },
});

/** A label that ends with its bar. */
Text.extend("gallery.BarLabel", {
  // The absolute value keeps the width positive when time runs from right to left. Of the 12
  // pixels, 8 match the label's shift into the bar and 4 stay free at its end. A bar of 100 leaves
  // 88, one of 10 leaves 0 instead of a negative width.
  getTruncateWidth(this: Text, bar: Datum) {
    return Math.max(Math.abs(this._timeToView(bar.endTime) - this._timeToView(bar.startTime)) - 12, 0);
  },
});

type Settings = { level?: string; groupAggregation?: Shape[]; clippathAggregation?: Shape[] };

/**
 * `more` is spread last, so its level replaces the default of "5". `kind` is completed to a class
 * of the library, and it also decides the selection: links, texts and icons get no ring.
 */
export const shape = (
  key: string,
  kind: string,
  shapeDataName: string | null,
  properties: Record<string, unknown> = {},
  more: Settings = {},
) =>
  new Shape({ key, shapeClassName: `vek.gantt.shape.${kind}`, shapeDataName, level: "5", ...more })
    .setShapeProperties(properties)
    .setSelectedClassName(/Relationship|Text|Iconfont/.test(kind) ? null : "gallery.Ring");

/**
 * `fill` is either a fixed colour or a binding such as "{ink}", which takes the colour from the
 * bar. Gap and font size are worked out when this is called, so a change of density or direction
 * needs new shapes.
 */
const label = (key: string, data: string, gap: number, fill: string) =>
  shape(
    key,
    "Text",
    data,
    { text: "{label}", fill, fontSize: pixels(12), transform: `translate(${forward(gap)} -2)` },
    { level: "1" },
  );

/**
 * A function, since the density is read at each call. The height comes out as 20 or 23 pixels
 * after the library has scaled it.
 */
export const barLook = () => ({ height: pixels(isCompact() ? 20 : 23), rx: 4, ry: 4, strokeWidth: 1 });
/**
 * A fixed look for milestones, not the field `ink` that each bar carries.
 */
export const ink = { fill: "var(--vekText)", stroke: "var(--vekText)" };
export const muted = { fill: "var(--vekTextMuted)", stroke: "var(--vekTextMuted)" };

/**
 * The data names "phases", "bars" and "milestones" are the keys of the rows in the plan, and
 * braces read a field of the single datum. Links refer to the shape keys "bar" and "milestone", so
 * these can't be renamed alone. The bar label gets its class afterwards, because `shape` would put
 * the library's prefix before it.
 */
export const planShapes = () => [
  shape("weekends", "cal.Calendar", null, { calendarName: "weekends" }, { level: "20" }),
  shape("phase", "ext.Chevron", "phases", {
    ...muted,
    height: pixels(8),
    headLength: pixels(4),
    tailLength: pixels(4),
  }),
  shape("bar", "Rectangle", "bars", {
    ...barLook(),
    fill: "{fill}",
    stroke: "{stroke}",
    enableDnD: "{isOpen}",
    title: "{label}",
  }),
  shape("milestone", "ext.Diamond", "milestones", {
    ...ink,
    horizontalDiagonal: pixels(14),
    verticalDiagonal: pixels(14),
  }),
  label("barLabel", "bars", 8, "{ink}").setShapeClassName("gallery.BarLabel"),
  label("milestoneLabel", "milestones", 13, "var(--vekText)"),
  shape(
    "link",
    "ext.rls.Relationship",
    "relationship",
    {
      type: 1,
      strokeWidth: 1,
      lShapeforTypeFS: false,
      ...{ fromObjectPath: "{from}", fromShapeId: "{fromShape}", fromDataId: "{from}" },
      ...{ toObjectPath: "{to}", toShapeId: "{toShape}", toDataId: "{to}" },
    },
    { level: "10" },
  ),
];

/**
 * The rest comes from the surface: tint(30) is 30% chart colour and 70% surface, so it follows the
 * theme.
 */
export const tint = (percent: number) => `color-mix(in srgb, var(--vekChart3) ${percent}%, var(--vekSurface))`;
const curveLine = { stroke: "var(--vekChart3)", strokeWidth: 1.5 };

/**
 * The first chart draws the `loads` of the fitters, the second the `uses` of the crane; the nested
 * shapes draw their parts. The value 45 is repeated on the parts that take it, so change it
 * everywhere at once.
 */
export const loadShapes = () => [
  shape(
    "load",
    "ext.ubc.UtilizationBarChart",
    "loads",
    { maxExceedCapacity: 45 },
    {
      groupAggregation: [
        shape("free", "ext.ubc.UbcUnderCapacityZonePolygon", "capacity", { maxExceedCapacity: 45, fill: tint(9) }),
        shape("short", "ext.ubc.UbcShortageCapacityPolygon", "capacity", {
          maxExceedCapacity: 45,
          fill: "var(--vekChartBad)",
          strokeWidth: 0,
        }),
        shape("used", "ext.ubc.UbcUsedPolygon", "capacity", { maxExceedCapacity: 45, fill: tint(30) }),
        shape("demand", "ext.ubc.UbcBorderPath", "capacity", { maxExceedCapacity: 45, ...curveLine }),
        shape("figures", "ext.ubc.UbcTooltipRectangle", "days", { isBulk: true }),
      ],
    },
  ),
  shape(
    "use",
    "ext.ulc.UtilizationLineChart",
    "uses",
    {},
    {
      groupAggregation: [
        shape("half", "ext.ulc.UlcMiddleLine", null, { maxVisibleRatio: 45, stroke: "var(--vekBorderStrong)" }),
        shape(
          "curve",
          "ext.ulc.UlcDimension",
          "curves",
          {},
          {
            groupAggregation: [
              shape(
                "clip",
                "ext.ulc.UlcClipPath",
                null,
                {},
                { clippathAggregation: [shape("area", "ext.ulc.UlcClipingPath", null, { maxVisibleRatio: 45 })] },
              ),
              shape("over", "ext.ulc.UlcOverClipRectangle", null, { maxVisibleRatio: 45, fill: "var(--vekChartBad)" }),
              shape("under", "ext.ulc.UlcUnderClipRectangle", null, {
                maxVisibleRatio: 45,
                fill: tint(30),
                fillOpacity: 0.6,
              }),
              shape("line", "ext.ulc.UlcBorderPath", null, { maxVisibleRatio: 45, ...curveLine }),
            ],
          },
        ),
      ],
    },
  ),
];

/**
 * Keys tie everything together: a row of type "crew" finds its object type, this the scheme
 * "load", and that the shape "load". The main scheme takes its bars from the plan's shapes, so a
 * chart with these schemes needs both sets of shapes.
 */
export const resourceSchemes = () => ({
  objectTypes: [
    new ObjectType({ key: "crew", mainChartSchemeKey: "jobs", expandedChartSchemeKeys: ["load"] }),
    new ObjectType({ key: "machine", mainChartSchemeKey: "jobs", expandedChartSchemeKeys: ["use"] }),
  ],
  chartSchemes: [
    new ChartScheme({ key: "jobs", shapeKeys: ["bar", "barLabel"] }),
    new ChartScheme({ key: "load", name: "Load", icon: "vek-icon://chart-bar", rowSpan: 2, shapeKeys: ["load"] }),
    new ChartScheme({ key: "use", name: "Use", icon: "vek-icon://chart-line", rowSpan: 2, shapeKeys: ["use"] }),
  ],
});
