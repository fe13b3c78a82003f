/*
 * Builds a plan of known measures and lets tests work it and read it in pixels and days. showChart
 * joins data, time axis, shapes and bindings from settings, waits for the first drawing and
 * returns the chart that the other helpers take. Pointer events go through at, which finds the
 * element now drawn at a point of the chart's body, so they hit what a user would hit. Results
 * come from the drawn nodes and the records bound to them, so drawn has to be awaited after
 * changes that are drawn later.
 */
import Locale from "vek/gantt/config/Locale";
import Shape from "vek/gantt/config/Shape";
import TimeAxis from "vek/gantt/config/TimeAxis";
import TimeHorizon from "vek/gantt/config/TimeHorizon";
import type { Datum } from "vek/gantt/drawingRecords";
import GanttChart from "vek/gantt/GanttChart";
import type GanttChartBase from "vek/gantt/GanttChartBase";
import Format from "vek/gantt/misc/Format";
import JSONModel from "vek/ui/model/json/JSONModel";
import { expect } from "vitest";
import { own, show } from "../../show";

export const ROW = 44;
/** The pixels of a day in the chart of `showChart`, which shows the first ten. */
export const DAY = 30;

/**
 * Days count from 0 for January 1, in UTC, and run on over the month's end: 40 is February 10.
 */
export const date = (number: number) => new Date(Date.UTC(2027, 0, 1 + number));
export const day = (number: number) => Format.dateToKetraTimestamp(date(number));
export const bar = (id: string, from: number, to: number, more = {}): Datum => ({
  id,
  startTime: day(from),
  endTime: day(to),
  ...more,
});

const horizon = (from: number, to: number) => own(new TimeHorizon({ startTime: day(from), endTime: day(to) }));
/**
 * The initial horizon sets the zoom: ten days over 300 pixels make the 30 of DAY. Another span
 * changes that width, and DAY no longer fits.
 */
export const timeAxis = (from = 0, to = 10, last = 60) =>
  own(new TimeAxis({ planHorizon: horizon(0, last), initHorizon: horizon(from, to) }));

export const shape = (key: string, kind: string, shapeDataName: string | null, properties = {}, more = {}) =>
  own(
    new Shape({ key, shapeClassName: `vek.gantt.shape.${kind}`, shapeDataName, ...more }).setShapeProperties(
      properties,
    ),
  );

export const barShape = (name = "bars") => shape("bar", "Rectangle", name, { enableDnD: true });

/**
 * The ids "bar" refer to the key given in barShape, so the two must agree. Type 1 leads from the
 * end of the first bar to the start of the second.
 */
export const linkShape = () =>
  shape("link", "ext.rls.Relationship", "relationship", {
    ...{ type: 1, fromObjectPath: "{fromRow}", fromShapeId: "bar", fromDataId: "{from}" },
    ...{ toObjectPath: "{toRow}", toShapeId: "bar", toDataId: "{to}" },
  });

/** Row r0 has the bars a0 and, far off, z0; and so on. */
export const rows = (length: number): Datum[] =>
  Array.from({ length }, (_, index) => ({
    id: `r${index}`,
    name: `Row ${index}`,
    bars: [bar(`a${index}`, 1, 3), bar(`z${index}`, 40, 42)],
  }));

export const settings = (data: object) => ({
  models: new JSONModel(data),
  timeAxis: timeAxis(),
  locale: own(new Locale()),
  shapeDataNames: ["bars"],
  shapes: [barShape(), linkShape()],
  rows: { path: "/rows", parameters: { arrayNames: ["children"] } },
  relationships: { path: "/links" },
});

/** Three rows fit. */
export async function showChart(data: object, more = {}) {
  // The further settings are spread last, so a test can replace the size, the model or the shapes.
  // The width of 314 leaves 300 for the days.
  const chart = show(new GanttChart({ width: "314px", height: `${85 + 3 * ROW + 14}px`, ...settings(data), ...more }));
  await drawn(chart);
  return chart;
}

const frame = () => new Promise(requestAnimationFrame);

/** Lets scroll events and resizing be heard, and waits for the drawing that they lead to. */
export async function drawn(...charts: GanttChartBase[]): Promise<void> {
  // A scroll event arrives only with a later frame. Without these frames isPending could still be
  // false, and the wait would end before the drawing has begun.
  for (let count = 0; count < 3; count++) await frame();
  await expect.poll(() => charts.some((chart) => chart._oGanttChart._oDrawing.isPending)).toBe(false);
}

export const part = (chart: GanttChartBase, suffix: string) => chart._oGanttChart.getDomRef(suffix) as HTMLElement;
export const scrollBar = (chart: GanttChartBase, name: "hsb" | "vsb") =>
  chart._oGanttChart._oTT.getDomRef(name) as HTMLElement;
/**
 * D3 keeps the record bound to a node in this property.
 */
export const datumOf = (node: Element) => (node as Element & { __data__: Datum }).__data__;

/**
 * Only what is drawn now is found; bars far outside the time seen may be missing.
 */
export const nodes = (chart: GanttChartBase, key = "bar") => [
  ...part(chart, "svg").getElementsByClassName(chart._oGanttChart._getIdByShapeId(key) ?? ""),
];
export const ids = (chart: GanttChartBase, key?: string) =>
  nodes(chart, key)
    .map((node) => datumOf(node).id)
    .join(" ");
/**
 * The cast hides that a bar that isn't drawn gives undefined, on which placeOf would throw.
 */
export const nodeOf = (chart: GanttChartBase, id: string, key?: string) =>
  nodes(chart, key).find((node) => datumOf(node).id === id) as Element;
export const outlined = (chart: GanttChartBase) =>
  [...part(chart, "svg").querySelectorAll(".vekGanttSelectedShapes path")].map((node) => datumOf(node).id).join(" ");

/** Where a bar is seen, from the upper left corner of the chart's body: its left edge and its middle. */
export function placeOf(chart: GanttChartBase, id: string): number[] {
  const [box, body] = [nodeOf(chart, id).getBoundingClientRect(), part(chart, "svg-ctn").getBoundingClientRect()];
  return [box.left - body.left, (box.top + box.bottom) / 2 - body.top].map(Math.round);
}

/** The point of the page for one of a chart's body, and what lies there. */
export function at(chart: GanttChartBase, x: number, y: number) {
  // elementFromPoint finds nothing outside the window, so the body is scrolled into view before it
  // is measured.
  part(chart, "svg-ctn").scrollIntoView({ block: "nearest" });
  const { left, top } = part(chart, "svg-ctn").getBoundingClientRect();
  const point = { clientX: left + x, clientY: top + y };
  return { point, target: document.elementFromPoint(point.clientX, point.clientY) as Element };
}

export function mouse(chart: GanttChartBase, type: string, x: number, y: number, init: MouseEventInit = {}): void {
  const { point, target } = at(chart, x, y);
  const isCrossing = type === "mouseenter" || type === "mouseleave";
  // A button counts as pressed except on mouseup, so a mere hover has to pass buttons: 0. Enter
  // and leave don't bubble, and therefore go to the body itself.
  const event = new MouseEvent(type, { ...point, bubbles: !isCrossing, buttons: type === "mouseup" ? 0 : 1, ...init });
  (isCrossing ? part(chart, "svg-ctn") : target).dispatchEvent(event);
}

export function click(chart: GanttChartBase, x: number, y: number, init?: MouseEventInit): void {
  // No click event is sent, only the press and the release.
  for (const type of ["mousedown", "mouseup"]) mouse(chart, type, x, y, init);
}

/** A finger that goes down on the first point and is lifted from the last. */
export function swipe(...points: ReturnType<typeof at>[]): void {
  // A touch belongs to the element it began on, wherever the finger goes, so all events are sent
  // there.
  const { target } = points[0];
  const send = (type: string, { point }: (typeof points)[0]) => {
    const changedTouches = [new Touch({ identifier: 1, target, ...point, pageX: point.clientX, pageY: point.clientY })];
    // A lifted finger is no longer among the touches, only among the changed ones.
    const touches = type === "touchend" ? [] : changedTouches;
    target.dispatchEvent(new TouchEvent(type, { bubbles: true, cancelable: true, touches, changedTouches }));
  };
  for (const [index, point] of points.entries()) send(index ? "touchmove" : "touchstart", point);
  send("touchend", points[points.length - 1]);
}

/** The parameters of the events from now on. */
export function listen(
  source: { attachEvent(name: string, handler: (event: Datum) => void): unknown },
  name: string,
): Datum[] {
  // The array is returned empty and filled as events come, so a test can hold on to it from the
  // start.
  const heard: Datum[] = [];
  source.attachEvent(name, (event) => heard.push(event.getParameters()));
  return heard;
}
