/*
 * Asks single shapes for the attributes they would be drawn with, without showing a chart. make
 * creates a shape by its name, with an owner that has just an id, a time axis, a density and the
 * bounds of the view, and ask calls one getter with a record and a row. As a minute is a pixel,
 * expected positions can be read straight from the times given. Links need a bar at both ends and
 * are set up by connect.
 */
import ShapeConfig from "vek/gantt/config/Shape";
import SlashPattern from "vek/gantt/def/pattern/SlashPattern";
import type { Datum, RowInfo, ShapeOwner, StatusSet } from "vek/gantt/drawingRecords";
import "vek/gantt/library";
import AxisTime from "vek/gantt/misc/AxisTime";
import createShape from "vek/gantt/shape/createShape";
import type Shape from "vek/gantt/shape/Shape";
import Configuration from "vek/ui/core/Configuration";
import log from "vek.util.log";
import { expect, test, vi } from "vitest";
import { own } from "../../show";

// A minute is a pixel, on an axis of 1000.
const at = (x: number) => new Date(Date.UTC(2016, 0, 1, 0, x));
const span = (start: number, end: number, more?: object) => ({ startTime: at(start), endTime: at(end), ...more });
/**
 * The row is 40 high around its centre, so the usual one lies from 20 to 60. The uid has
 * characters that can't stay in an id, which matters for the clip path below.
 */
const rowAt = (center: number) => ({ y: center - 20, rowHeight: 40, uid: "PATH:a b|SCHEME:s[0]" }) as RowInfo;
const goRightToLeft = () => vi.spyOn(Configuration.current, "getRTL").mockReturnValue(true);
/**
 * The getter is given by name, so it is fetched by reflection and called with the shape as this.
 */
const ask = (shape: Shape, getter: string, datum?: Datum, row: unknown = rowAt(40)) =>
  Reflect.get(shape, getter).call(shape, datum, row);

/**
 * The last argument replaces parts of the owner, such as the density or the time that is seen.
 */
function make(name: string, shapeProperties = {}, more: Partial<ShapeOwner> = {}): Shape {
  const owner = {
    getId: () => "chart",
    getAxisTime: () => new AxisTime([at(0), at(1000)], [0, 1000]),
    getVekUiSizeClass: () => undefined,
    _oStatusSet: { aViewBoundary: [0, 500], aTimeBoundary: [at(250), at(350)] } as StatusSet,
    ...more,
  };
  return own(createShape(`vek.gantt.shape.${name}`, own(new ShapeConfig({ shapeProperties })), owner));
}

// A text that is nothing but a path keeps the type of its value, the number 5. Paths within other
// text are filled in, and one that leads nowhere leaves nothing: "No. 5!". The calendar ignores
// the record's times and takes the width of the view, 500.
test.each<[string, object, string, unknown]>([
  ["Rectangle", { strokeWidth: 1 }, "getX", 100.5],
  ["Rectangle", { strokeWidth: 1 }, "getWidth", 58],
  ["Rectangle", { endTime: "20160101" }, "getWidth", 1],
  ["Rectangle", { x: 7 }, "getX", 7],
  ["Rectangle", { height: "{size/text}" }, "getHeight", 12],
  ["Text", { text: "{no}" }, "getText", 5],
  ["Text", { text: "No. {no}{gone/too}!" }, "getText", "No. 5!"],
  ["Image", {}, "getX", 90],
  ["Path", { isDuration: true }, "getD", "M 100 40 c 0,-30 30,-30 30,0 c 0,30 30,30 30,0"],
  ["Polyline", {}, "getPoints", "85,40 90,40 95,32.5 105,47.5 110,40 115,40"],
  ["Polyline", {}, "getAriaLabel", "Polyline"],
  ["cal.Calendar", {}, "getWidth", 500],
  ["ext.Chevron", {}, "getD", "m 105 40 l -5 -7.5 l 55 0 l 5 7.5 l -5 7.5 l -55 0 z"],
  ["ext.Cursor", {}, "getD", "M 100 40 m -5 -5 l 10 0 l 0 5 l -5 5 l -5 -5 z"],
  ["ext.Diamond", {}, "getD", "M 100 40 m -6 0 l 6 -6 l 6 6 l -6 6 z"],
  ["ext.Triangle", {}, "getD", "M 100 40 m 0 5 l -5 0 l 5 -10 l 5 10 l -5 0 z"],
  ["ext.Pentangle", {}, "getRadius2", 3.819660112501052],
  ["ext.Pentangle", { radius2: 0 }, "getPoints", expect.stringMatching(/^ 100,30 100,40 /)],
  ["ext.Iconfont", { name: "add" }, "getFontFamily", "VEK-icons"],
  ["ext.Iconfont", { name: "no-such-icon" }, "getText", undefined],
])("%s with %j: %s", (name, properties, getter, expected) => {
  // The record lasts from 100 to 160. With a stroke of 1, half of it on either side, x 100.5 and
  // width 58 make a rectangle whose outer edges are 100 and 159.
  expect(ask(make(name, properties), getter, span(100, 160, { no: 5, size: { text: "12" } }))).toEqual(expected);
});

test("sizes follow the density, positions in time do not", () => {
  // In the cozy density y grows from 10 to 15, while x, a position in time, stays at 10.
  const line = make("Line", { x1: 10, y1: 10 }, { getVekUiSizeClass: () => "vekUiSizeCozy" });
  expect([ask(line, "getX1"), ask(line, "getY1")]).toEqual([10, 15]);
});

test("on a right-to-left page bars begin at their end, and chevrons point left", () => {
  goRightToLeft();
  const bar = make("Rectangle", { strokeWidth: 1 });
  // The axis of 1000 is mirrored, so the end at 900 lies at 100 and the start at 840 at 160. The
  // numbers are those of the bar from 100 to 160 above.
  expect([ask(bar, "getX", span(840, 900)), ask(bar, "getWidth", span(840, 900))]).toEqual([100.5, 58]);
  expect(ask(make("ext.Chevron"), "getD", span(840, 900))).toBe("m 155 40 l 5 -7.5 l -55 0 l -5 7.5 l 5 7.5 l 55 0 z");
});

test("a datum without a time is logged and not drawn", () => {
  const warning = vi.spyOn(log, "warning").mockImplementation(() => {});
  const answers = [
    ["ext.Diamond", "getD"],
    ["ext.Pentangle", "getPoints"],
    ["Rectangle", "getX"],
    ["Rectangle", "getWidth"],
  ];
  // What stands for "nothing" depends on the getter: no path, an empty list of points, or the
  // number 0.
  expect(answers.map(([name, getter]) => ask(make(name), getter, {}))).toEqual([undefined, "", 0, 0]);
  expect(warning.mock.calls[0][0]).toMatch(/^Diamond shape generated invalid d: /);
});

test.each<[string, object, string | undefined]>([
  ["Rectangle", {}, "M 99 31.5 L 160 31.5 L 160 48.5 L 99 48.5 z"],
  ["Group", {}, "M 100 30.5 L 161 30.5 L 161 47.5 L 100 47.5 z"],
  ["Polygon", { points: " 1,2 3,4 5,6" }, "M 1 2 L 3 4 L 5 6 z"],
  ["Polyline", { points: "1,2 3,4" }, "M 1 2 L 3 4"],
  ["Circle", {}, "M 95 40 a 5 5 0 1 0 10 0 a 5 5 0 1 0 -10 0 z"],
  ["Text", {}, undefined],
])("the outline of a selected %s", (name, properties, expected) => {
  vi.spyOn(log, "warning").mockImplementation(() => {});
  const outline = make("SelectedShape", properties);
  // The outline takes its form from the shape it is set on, so the path is asked of the outline
  // and not of the shape. A polygon's outline follows its points whatever the record's times, and
  // a text gives none.
  make(name, properties).setSelectedShape(outline);
  expect(ask(outline, "getD", span(100, 160))).toBe(expected);
});

/** From a bar that lies between 150 and 200 on the screen, at y 30. */
function connect(properties: object, left: number, y: number): string | undefined {
  const bar = make("Group", { RLSAnchors: "{anchors}" });
  // One end of a link: a bar 50 wide that begins at the given x, in a row around the given centre.
  // The group gets these anchors through its RLSAnchors path.
  const end = (from: number, center: number) => ({
    objectInfo: rowAt(center),
    shapeRawData: {
      anchors: { startPoint: { x: from, y: center, height: 15 }, endPoint: { x: from + 50, y: center } },
    },
  });
  // Whatever key is asked for, the answer is the id of the one bar above, so it serves both ends.
  const relationship = make("ext.rls.Relationship", properties, { _getIdByShapeId: () => bar.getId() });
  return ask(relationship, "getD", {}, { from: end(150, 30), to: end(left, y) });
}

const NO_L = { type: 1, lShapeforTypeFS: false };
// The first bar ends at 200. Type 0 joins end to end, 1 end to start, 2 start to end and 3 start
// to start. Without the L shape, a link of type 1 steps out by 10 to 210 before it turns. With
// only 13 pixels to the next bar it turns at 205 already, and with 5 it has to go back to 195
// between the rows, at y 50. From right to left, start and end change sides.
test.each<[string, object, number, number, string]>([
  ["ltr", { type: "1" }, 250, 70, "200,30 250,30 250,60.5 247.5,57.2 252.5,57.2"],
  ["ltr", NO_L, 250, 70, "200,30 210,30 210,70 250,70 245.7,67.5 245.7,72.5"],
  ["ltr", NO_L, 213, 70, "200,30 205,30 205,70 213,70 208.7,67.5 208.7,72.5"],
  ["ltr", NO_L, 205, 70, "200,30 210,30 210,50 195,50 195,70 205,70 200.7,67.5 200.7,72.5"],
  ["ltr", { type: 1, showEnd: false }, 100, -10, "200,30 210,30 210,10 90,10 90,-10 100,-10"],
  ["ltr", { type: 0 }, 130, 70, "200,30 210,30 210,70 180,70 184.3,67.5 184.3,72.5"],
  ["ltr", { type: 2, showEnd: false }, 250, 70, "150,30 140,30 140,50 310,50 310,70 300,70"],
  ["ltr", { type: 3, showEnd: false, showStart: true }, 250, 30, "147,28 147,31.5 150,31.5 150,28 150,30 250,30"],
  ["rtl", { type: 0 }, 130, 70, "150,30 120,30 120,70 130,70 125.7,67.5 125.7,72.5"],
  ["rtl", { type: 1 }, 50, 70, "150,30 100,30 100,62.5 102.5,57.2 97.5,57.2"],
])("%s, a relationship %j to %d, %d", (direction, properties, left, y, expected) => {
  if (direction === "rtl") goRightToLeft();
  // Only the points after an L are compared, so the one that the path starts from is left out.
  const corners = connect(properties, left, y)
    ?.match(/(?<=L)\S+/g)
    ?.join(" ");
  expect(corners?.replace(/\d+\.\d+/g, (value) => Number(value).toFixed(1))).toBe(expected);
});

test("a relationship of an unknown type is not drawn", () => {
  vi.spyOn(log, "warning").mockImplementation(() => {});
  expect(connect({ type: 9 }, 250, 30)).toBeUndefined();
});

/**
 * Seven periods of 100 minutes with a capacity of 80. Only the second, with 200, asks for more
 * than that.
 */
const period = [40, 200, 80, 0, 0, 0, 0].map((demand, index) => ({
  start_date: at(index * 100),
  end_date: at(index * 100 + 100),
  supply: 80,
  demand,
}));

test("utilization bars share one scale, and stop at the row's top", () => {
  // The scale comes from the whole period, but only the first two entries are drawn.
  const draw = (name: string, getter: string, datum: Datum = { period, drawData: period.slice(0, 2) }) =>
    ask(make(`ext.ubc.${name}`), getter, datum, { y: 0, rowHeight: 101 });
  // The base line is at y 100, and a unit is a pixel here. A demand of 40 reaches up to 60, and
  // the 200 counts as used only up to the capacity of 80, hence y 20.
  expect(draw("UbcUsedPolygon", "getPoints")).toBe(
    "0.0,100 0.0,60.0 100.0,60.0 100.0,20.0 100.0,20.0 100.0,20.0 100.0,100 ",
  );
  expect(draw("UbcShortageCapacityPolygon", "getPoints")).toContain("0.0,100.0 100.0,100.0 100.0,0.0");
  // The demand of 200 would lie at -100, above the row, so the line stops at 0.
  expect(draw("UbcBorderPath", "getD")).toMatch(/^ M 0.0 60.0L100.0 60.0 M 100.0 60.0L100.0 0.0 M/);
  expect(draw("UbcTooltipRectangle", "getTitle", period[1])).toBe("Capacity: 80, requested: 200, over capacity: 120");
});

test("a utilization bar chart draws the periods of the band with their neighbours, and all where it cannot tell", () => {
  const names = { arrayAttribute: "period", timeFilterAttribute: "start_date", endTimeFilterAttribute: "end_date" };
  const cut = (list: object[], more = {}) =>
    make("ext.ubc.UtilizationBarChart", names, more).filterValidData?.([{ load: { period: list } }])[0].load.drawData;
  // The band from 250 to 350 touches the periods that begin at 200 and 300. With a neighbour on
  // either side, those are the indices 1 to 4.
  expect(cut(period)).toEqual(period.slice(1, 5));
  // With bounds in reverse, or with periods whose dates can't be read, no drawData is set.
  expect(cut(period, { _oStatusSet: { aTimeBoundary: [at(350), at(250)] } })).toBeUndefined();
  expect(cut([{ start_date: "soon" }, {}])).toBeUndefined();
});

test("utilization curves are cut at the row's top, and clip by an id that is safe and the chart's own", () => {
  const values = [
    { from: at(0), to: at(10), value: 150, firstOne: true },
    { from: at(10), to: at(20), lastOne: true },
  ];
  const curve = { id: 1, dimension: "load", values };
  // The row lies from 20 to 60. The value of 150 is cut at its top, 20, and the stretch without a
  // value runs along the bottom at 60.
  expect(ask(make("ext.ulc.UlcBorderPath"), "getD", curve)).toBe(" M 0 60 L 0 20 L 10 20 L 10 60 L 20 60 L 20 60");
  const id = ask(make("ext.ulc.UlcClipPath"), "getHtmlClass", curve);
  // The id joins the chart, the row's uid, the curve's id and its dimension. A blank turns into
  // its character code, -32-, and colons, bars and brackets into underscores.
  expect(id).toBe("chart_PATH_a-32-b_SCHEME_s_0__1_load");
  // The rectangle has to arrive at the same id by itself, or it would refer to a clip path that
  // doesn't exist.
  expect(ask(make("ext.ulc.UlcOverClipRectangle"), "getClipPath", curve)).toBe(`url(#${id})`);
  const utilizationCurves = { a: { name: "A", ratioAttribute: "a" }, b: { name: "B", ratioAttribute: "b" } };
  const tooltip = make("ext.ulc.UlcTooltipRectangle", { utilizationCurves });
  // A pair of different values is told as a range, and a value of 0 is told as 0% and not left out
  // as missing.
  expect(ask(tooltip, "getTitle", { a: { previous: 80, next: 95 }, b: { value: 0 } })).toBe("A\t80-95%\nB\t0%\n");
});

test("a pattern and a colour name the definition that fills a shape", () => {
  // The definition has to exist under the id that the fill refers to: the pattern's name and the
  // colour without its "#".
  own(new SlashPattern("pattern_slash_abc"));
  expect(ask(make("Rectangle", { pattern: "slash", backgroundColor: "#abc" }), "getFill")).toBe(
    "url(#pattern_slash_abc)",
  );
});
