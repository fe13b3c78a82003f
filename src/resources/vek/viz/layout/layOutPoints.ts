/*
 * Places a dot for each point on two value axes. Both axes get their ticks first, since their
 * margins and titles decide the plot, and are then placed on it. Only after that do their scales
 * give the positions for the dots, whose names are worked out last, from the finished marks.
 */
import ticks from "../model/ticks";
import type { Measure, Model } from "../model/types";
import dots from "./dots";
import type { Scene, Sheet } from "./types";
import ValueAxis from "./ValueAxis";

/** Scatter and bubble charts: the first value axis lies level, the second stands upright. */
export default function layOutPoints(model: Model, sheet: Sheet): Scene {
  const { options, feeds, points, series } = model;
  const { width, height } = sheet;
  const [[level], [upright]] = [feeds.measures.valueAxis ?? [], feeds.measures.valueAxis2 ?? []];
  // A row without a value counts as 0, here as well as for the upright position of its dot.
  const ticksOf = (measure: Measure, mostSteps: number) => {
    const extent = ticks.extentOf(
      [...points.map(({ row }) => measure.values[row] ?? 0), ...(measure.range ?? [])],
      false,
    );
    // Bubbles reach beyond their values.
    const spare = model.type.look === "bubble" ? (extent.max - extent.min) * 0.06 : 0;
    // An end at exactly 0 stays there: bubbles from 0 to 100 get an axis from 0 to 106.
    const widened = { ...extent, min: extent.min && extent.min - spare, max: extent.max && extent.max + spare };
    return ticks.fit([widened], mostSteps)[0];
  };
  const x = new ValueAxis(ticksOf(level, 5), [level], options.valueAxis, sheet);
  const y = new ValueAxis(ticksOf(upright, height < 160 ? 3 : 5), [upright], options.valueAxis2, sheet);
  const top = y.title ? 28 : 8;
  const below = (x.width ? 22 : 4) + (x.title ? 18 : 0);
  const plot = {
    x: y.margin,
    y: top,
    width: Math.max(1, width - y.margin - 8),
    height: Math.max(1, height - top - below),
  };
  // Both placings must come before the scales are used for the dots.
  x.placeLevel(plot);
  y.placeUpright(plot);

  const makeDot = dots.maker(model, sheet);
  const marks = points.map((point) => makeDot(point, x.scale(point.value), y.scale(upright.values[point.row] ?? 0)));
  // Runs before the names are sought, so these see the marks in their final order.
  if (model.type.look === "bubble") dots.order(marks);
  const names = dots.names(
    model,
    marks,
    { x: plot.x, y: top - 8, width: width - plot.x, height: plot.height + 8 },
    sheet,
  );
  return {
    plot,
    grid: y.linesAcross(plot),
    marks,
    lines: [],
    labels: [
      ...y.uprightLabels(plot.x - 8),
      ...y.titleLabels("start", 6, width),
      ...x.levelLabels(plot.y + plot.height + 14),
      ...x.titleLabels("end", height - 8, width),
      ...names,
    ],
    namesSeries: names.length === points.length && (series.length === 1 || series.length === points.length),
  };
}
