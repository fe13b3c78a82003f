import type { Category, Model, Point, Shape } from "../model/types";
import dots from "./dots";
import shapes, { type Side } from "./shapes";
import type { Box, Figure, Mark, Sheet } from "./types";

/** A chart of bands whose axes are placed. "Along" is the direction of the categories. */
export interface Bands {
  model: Model;
  sheet: Sheet;
  plot: Box;
  shown: Category[];
  band: number;
  barWidth: number;
  /** The room that a bar's label has along the axis. */
  pitch: number;
  along(point: Point): number;
  across(point: Point, value: number): number;
}

const LEAST_BAND_WITH_MARKERS = 10;
/** Of a bar beyond its target, to be seen behind that one's edge. */
const LEAST_END = 5;

/** The bars, markers and lines of the categories in view. */
export default function bandMarks(bands: Bands): { marks: Mark[]; lines: Figure[] } {
  const { model, shown, sheet } = bands;
  const { look } = model.type;
  const makeDot = look === "scatter" || look === "bubble" ? dots.maker(model, sheet) : undefined;
  const marks: Mark[] = [];
  for (const { points } of shown) {
    for (const point of points) {
      if (makeDot) marks.push(makeDot(point, ...spotOf(bands, point)));
      else marks.push(MAKERS[point.series.shape]?.(bands, point) ?? bar(bands, point));
    }
  }
  if (look === "bubble") dots.order(marks);
  // Where a forecast starts from an actual value, the solid marker lies on top.
  if (look === "line") marks.sort((a, b) => Number(!a.paint?.lineType) - Number(!b.paint?.lineType));
  return { marks, lines: look === "waterfall" ? connectors(bands) : lines(bands) };
}

const MAKERS: Partial<Record<Shape, (bands: Bands, point: Point) => Mark>> = { line: marker, forecast, target };

function spotOf({ model, along, across }: Bands, point: Point): [number, number] {
  const [a, b] = [along(point), across(point, point.to)];
  return model.type.isHorizontal ? [b, a] : [a, b];
}

function boxOf({ model, along }: Bands, point: Point, from: number, to: number, thickness: number): Box {
  const [side, start, length] = [along(point) - thickness / 2, Math.min(from, to), Math.abs(to - from)];
  return model.type.isHorizontal
    ? { x: start, y: side, width: length, height: thickness }
    : { x: side, y: start, width: thickness, height: length };
}

function endOf({ model }: Bands, { value }: Point): Side {
  if (model.type.isHorizontal) return value < 0 ? "left" : "right";
  return value < 0 ? "bottom" : "top";
}

function bar(bands: Bands, point: Point): Mark {
  const { model, barWidth, across } = bands;
  const { category, series, value } = point;
  const outwards = (model.type.isHorizontal ? 1 : -1) * (value < 0 ? -1 : 1);
  let [from, to] = [across(point, point.from), across(point, point.to)];
  const goesOn = (other: Point) =>
    other.series.axis === series.axis &&
    (model.type.stacking
      ? other.series.shape === "bar" && other.from === point.to && other.to !== other.from && other !== point
      : other.series.shape === "forecast" && other.row === point.row && other.value / value > 1);
  const isCovered = category.points.length > 1 && category.points.some(goesOn);
  if (model.type.stacking && Math.abs(to - from) > 3) {
    if (point.from) from += outwards;
    if (isCovered) to -= outwards;
  }
  // The least value still shows.
  if (value && Math.abs(to - from) < 1) to = from + outwards;
  const box = boxOf(bands, point, from, to, barWidth);
  const floats = model.type.look === "waterfall" && !point.isTotal;
  const radius = isCovered || barWidth < 4 ? 0 : floats || barWidth < 14 ? 2 : 3;
  const d = shapes.rectangle(box, radius, floats ? undefined : endOf(bands, point));
  return { point, paint: point.paint, box, d, className: "vekVizMark vekVizBar" };
}

/** It goes on from the actual value; one that falls short of that lies on it, narrower. */
function forecast(bands: Bands, point: Point): Mark {
  const { across, barWidth } = bands;
  const actual = actualOf(point);
  const isBeyond = point.value / actual > 1;
  const isWithin = !isBeyond && point.value / actual > 0;
  const from = across(point, isBeyond ? actual : 0);
  const box = boxOf(bands, point, from, across(point, point.value), isWithin ? barWidth / 2 : barWidth - 1);
  const d = shapes.rectangle(box, 2, endOf(bands, point));
  return { point, paint: point.paint, box, d, className: "vekVizMark vekVizBar", isRaised: isWithin };
}

/** A gap beneath it says that the bar falls short. So one that has just been reached has no edge to hide the bar's end. */
function target(bands: Bands, point: Point): Mark {
  const at = bands.across(point, point.value);
  const box = boxOf(bands, point, at - 1.5, at + 1.5, Math.min(bands.barWidth + 12, bands.pitch));
  const actual = actualOf(point);
  const isJustReached = actual / point.value >= 1 && Math.abs(bands.across(point, actual) - at) < LEAST_END;
  const className = isJustReached ? "vekVizReached vekVizTarget" : "vekVizTarget";
  return { point, box, d: shapes.rectangle(box, 1), className, isRaised: true };
}

const actualOf = ({ category, row }: Point): number =>
  category.points.find((other) => other.row === row && other.series.shape === "bar")?.value ?? 0;

/** Crowded markers would hide their line, but a point that no line reaches needs its own. */
function marker(bands: Bands, point: Point): Mark {
  const { points } = point.series;
  const isAlone = () =>
    (point.followsGap || point === points[0]) && (points[points.indexOf(point) + 1]?.followsGap ?? true);
  return dots.marker(point, ...spotOf(bands, point), 3, bands.band < LEAST_BAND_WITH_MARKERS && !isAlone());
}

/** One figure for each stretch of a line that has one paint. */
function lines(bands: Bands): Figure[] {
  const [first, last] = [bands.shown[0]?.index, bands.shown.at(-1)?.index ?? -1];
  return bands.model.series.flatMap(({ shape, points }) => {
    if (shape !== "line") return [];
    const inView = points.filter(({ category }) => category.index >= first && category.index <= last);
    const stretches: Point[][] = [];
    for (const [index, point] of inView.entries()) {
      if (index === 0 || point.followsGap) continue;
      const [before, open] = [inView[index - 1], stretches.at(-1)];
      if (open?.at(-1) === before && before.linePaint === point.linePaint) open.push(point);
      else stretches.push([before, point]);
    }
    return stretches.map((stretch) => {
      const d = shapes.line(stretch.map((point) => spotOf(bands, point)));
      return { d, className: "vekVizLine", paint: stretch[1].linePaint };
    });
  });
}

function connectors({ model, shown, along, across, barWidth }: Bands): Figure[] {
  const draw = model.type.isHorizontal ? shapes.down : shapes.across;
  const points = shown.flatMap((category) => category.points);
  const steps = points.slice(1).map((next, index) => {
    const point = points[index];
    return draw(across(point, point.to), along(point) + barWidth / 2, along(next) - barWidth / 2);
  });
  return [{ d: steps.join(""), className: "vekVizAxis" }];
}
