import Locale from "vek/gantt/config/Locale";
import Shape from "vek/gantt/config/Shape";
import TimeAxis from "vek/gantt/config/TimeAxis";
import TimeHorizon from "vek/gantt/config/TimeHorizon";
import GanttChart from "vek/gantt/GanttChart";
import Configuration from "vek/ui/core/Configuration";
import JSONModel from "vek/ui/model/json/JSONModel";
import log from "vek.util.log";
import { expect, onTestFinished, test, vi } from "vitest";
import { own, show } from "../../show";
import { bar, barShape, date, day, drawn, nodeOf, nodes, part, shape, showChart } from "./plan";

const CLASSES = `Circle Image Line Path Polygon Polyline Rectangle Text Group cal.Calendar ext.RowBackgroundRectangle
  ext.Chevron ext.Cursor ext.Diamond ext.Triangle ext.Pentangle ext.Iconfont ext.ubc.UbcUsedPolygon ext.ubc.UbcBorderPath
  ext.ubc.UbcOverCapacityZonePolygon ext.ubc.UbcTooltipRectangle ext.ubc.UtilizationBarChart ext.ulc.UlcBorderPath
  ext.ulc.UlcUnderClipRectangle ext.ulc.UlcMiddleLine ext.ulc.UlcTooltipRectangle`.split(/\s+/);

test.each([false, true])("no shape fails on bad data, drawn or selected (right to left: %s)", async (isRTL) => {
  vi.spyOn(Configuration.current, "getRTL").mockReturnValue(isRTL);
  vi.spyOn(log, "warning").mockImplementation(() => {});
  const error = vi.spyOn(log, "error");
  const data = [
    { id: "backwards", startTime: "20270105000000", endTime: "20270102000000" },
    { id: "empty" },
    { id: "nonsense", startTime: "soon", endTime: 5, period: [{ supply: "x" }, null], values: [{ value: "y" }, null] },
    { id: "no lists", period: "none", values: 3 },
  ];
  const horizon = own(new TimeHorizon({ startTime: "20270101000000", endTime: "20270111000000" }));
  const shapes = CLASSES.map((key) =>
    own(new Shape({ key, shapeClassName: `vek.gantt.shape.${key}`, shapeDataName: "data" })),
  );
  const timeAxis = own(new TimeAxis({ planHorizon: horizon, initHorizon: horizon }));
  const chart = new GanttChart({
    height: "200px",
    shapes,
    timeAxis,
    locale: own(new Locale()),
    shapeDataNames: ["data"],
  });
  chart.setModel(new JSONModel({ rows: [{ id: "row", data }] }));
  show(chart.bindRows({ path: "/rows", parameters: { arrayNames: ["children"] } }));
  const drawn = (key: string) =>
    chart.getDomRef("svg")?.getElementsByClassName(chart._getIdByShapeId(key) ?? "").length;
  await expect.poll(() => CLASSES.filter((key) => !drawn(key))).toEqual([]);
  chart.selectShapes(data.map(({ id }) => id));
  await expect.poll(() => chart.getDomRef("svg")?.querySelectorAll('[style*="--vekAccent"]').length).toBeGreaterThan(0);
  expect(chart.getDomRef("svg")?.innerHTML).not.toMatch(/NaN|undefined|="-[\d.]+" height/);
  expect(error).not.toHaveBeenCalled();
});

test.each([false, true])("a long bar keeps its name in view until it ends (right to left: %s)", async (isRTL) => {
  onTestFinished(() => document.documentElement.removeAttribute("dir"));
  document.dir = isRTL ? "rtl" : "ltr";
  vi.spyOn(Configuration.current, "getRTL").mockReturnValue(isRTL);
  const shapes = [barShape(), shape("name", "Text", "bars", { text: "Drive shafts", isDuration: true })];
  const chart = await showChart({ rows: [{ id: "row", bars: [bar("long", 0, 20)] }] }, { shapes });
  const box = (key: string) => nodeOf(chart, "long", key).getBoundingClientRect();
  const { left, right } = part(chart, "svg-ctn").getBoundingClientRect();
  const gap = () => Math.round(isRTL ? right - box("name").right : box("name").left - left);
  // On the drawn band, where only the window moves, and far beyond it.
  for (const days of [0, 2, 12]) {
    chart.jumpTo(date(days));
    await drawn(chart);
    expect(gap()).toBeLessThan(2);
    expect(gap()).toBeGreaterThan(-2);
  }
  chart.jumpTo(date(19));
  await drawn(chart);
  if (isRTL) expect(box("name").left).toBeGreaterThanOrEqual(box("bar").left - 1);
  else expect(box("name").right).toBeLessThanOrEqual(box("bar").right + 1);
});

test.each([false, true])("the names of jobs that overlap stand side by side (right to left: %s)", async (isRTL) => {
  onTestFinished(() => document.documentElement.removeAttribute("dir"));
  document.dir = isRTL ? "rtl" : "ltr";
  vi.spyOn(Configuration.current, "getRTL").mockReturnValue(isRTL);
  const name = { text: "{name}", isDuration: true };
  const shapes = [barShape(), shape("name", "Text", "bars", name)];
  const names = ["Pump housings", "Drive shafts", "Valve blocks"];
  const bars = [bar("a", 0, 6), bar("b", 3, 9), bar("c", 3, 9)].map((one, at) => ({ ...one, name: names[at] }));
  const chart = await showChart({ rows: [{ id: 1, bars }] }, { shapes });
  const boxes = nodes(chart, "name").map((node) => node.getBoundingClientRect());
  const inOrder = boxes.sort((one, other) => one.left - other.left);
  expect(inOrder.map(({ width }) => width > 20)).toEqual([true, true, true]);
  expect(inOrder.slice(1).map(({ left }, at) => left - inOrder[at].right >= -1)).toEqual([true, true]);
});

test("a utilization shape's own colour follows the theme, and the same colour chosen by the application does not", async () => {
  const shapes = [{}, { fill: "#FF0000" }].map((look, index) =>
    shape(`short${index}`, "ext.ubc.UbcShortageCapacityPolygon", "bars", look),
  );
  const period = [1, 2].map((number) => ({ start_date: day(number), end_date: day(number + 1), supply: 1, demand: 2 }));
  const chart = await showChart({ rows: [{ id: "row", bars: [{ id: "load", period }] }] }, { shapes });
  chart.getDomRef()?.style.setProperty("--vekChartBad", "rgb(1, 2, 3)");
  const fills = ["short0", "short1"].map((key) => getComputedStyle(nodes(chart, key)[0]).fill);
  expect(fills).toEqual(["rgb(1, 2, 3)", "rgb(255, 0, 0)"]);
});
