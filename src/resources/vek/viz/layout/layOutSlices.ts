import columns from "../model/columns";
import type { Model, Point } from "../model/types";
import labels from "./labels";
import shapes from "./shapes";
import type { Figure, Label, Mark, Scene, Sheet } from "./types";

interface Circle {
  x: number;
  y: number;
  radius: number;
}

interface Slice {
  point: Point;
  from: number;
  to: number;
}

const HOLE = 0.7;
const TURN = 2 * Math.PI;

/** Pies and donuts, clockwise from the top. Only values above zero have a slice. */
export default function layOutSlices(model: Model, sheet: Sheet): Scene {
  const { width, height } = sheet;
  const isDonut = model.type.look === "donut";
  let angle = 0;
  const slices = model.points.flatMap((point): Slice[] => {
    const from = angle;
    angle += (point.share ?? 0) * TURN;
    return point.share ? [{ point, from, to: angle }] : [];
  });
  const { visible } = model.options.plotArea.dataLabel;
  const hasLabels = !isDonut && visible !== false && slices.length > 0;
  const widestName = labels.widest(
    slices.map(({ point }) => point.series.name),
    sheet.measure,
  );
  const withShares = Math.min(width / 2 - 52, height / 2 - 22);
  const withNames = Math.min(width / 2 - Math.max(62, Math.min(widestName + 28, 170)), height / 2 - 30);
  // Names that would shrink the pie by more than a quarter go into the legend.
  const hasNames =
    sheet.mayNameSeries && model.legend.every(({ isSeries }) => isSeries) && withNames >= withShares * 0.75;
  const room = hasLabels ? (hasNames ? withNames : withShares) : Math.min(width, height - 8) / 2;
  const circle = { x: width / 2, y: height / 2, radius: Math.max(4, room) };
  const hole = isDonut ? circle.radius * HOLE : 0;
  const named = hasLabels ? nameSlices(model, slices, circle, sheet, hasNames) : { labels: [], lines: [], count: 0 };
  const empty = { d: shapes.marker(0, circle.x, circle.y, circle.radius), className: "vekVizNoValue" };
  return {
    plot: shapes.around(circle.x, circle.y, circle.radius),
    grid: slices.length ? [] : [empty],
    marks: slices.map((slice) => markOf(slice, circle, hole)),
    lines: named.lines,
    labels: isDonut || !slices.length ? totalOf(model, slices, circle, sheet) : named.labels,
    keepsSides: true,
    namesSeries: hasLabels && hasNames && named.count === slices.length,
  };
}

function spot({ x, y }: Circle, angle: number, radius: number): [number, number] {
  return [x + radius * Math.sin(angle), y - radius * Math.cos(angle)];
}

function markOf({ point, from, to }: Slice, circle: Circle, hole: number): Mark {
  const { x, y, radius } = circle;
  const outline = (grown: number) => outlineOf(circle, from, to, Math.max(0, hole - grown), radius + grown);
  return {
    point,
    paint: point.paint,
    d: outline(0),
    // The surface between slices would swallow the thin ones.
    className: (to - from) * radius < 3 ? "vekVizMark vekVizBar" : "vekVizMark vekVizSlice",
    box: shapes.around(...spot(circle, (from + to) / 2, (radius + Math.max(hole, radius / 3)) / 2), 4),
    ring: () => outline(3),
    contains(atX, atY) {
      const [distance, angle] = [Math.hypot(atX - x, atY - y), (Math.atan2(atX - x, y - atY) + TURN) % TURN];
      return distance >= hole - 4 && distance <= radius + 4 && angle >= from && angle < to;
    },
  };
}

/** Each arc is drawn in two halves, since one that ends where it starts would not be drawn. */
function outlineOf(circle: Circle, from: number, to: number, inner: number, outer: number): string {
  const at = (angle: number, radius: number) => spot(circle, angle, radius).map((value) => value.toFixed(2));
  const arc = (end: number, radius: number) =>
    [(from + to) / 2, end]
      .map((angle) => `A${shapes.round(radius)} ${shapes.round(radius)} 0 0 ${Number(end === to)} ${at(angle, radius)}`)
      .join("");
  const isWhole = to - from > TURN - 1e-6;
  return `M${at(from, outer)}${arc(to, outer)}${isWhole ? "zM" : "L"}${at(to, inner)}${inner ? arc(from, inner) : ""}z`;
}

/** Labels at the ends of leaders; the larger slice keeps its own where two collide. */
function nameSlices({ options }: Model, slices: Slice[], circle: Circle, sheet: Sheet, hasNames: boolean) {
  const { measure, wording, width } = sheet;
  const { formatString } = options.plotArea.dataLabel;
  const step = hasNames ? 30 : 14;
  const taken: { side: number; y: number }[] = [];
  const drawn: Label[] = [];
  const lines: Figure[] = [];
  for (const { point, from, to } of slices.toSorted((a, b) => b.point.value - a.point.value)) {
    const middle = (from + to) / 2;
    const side = middle < Math.PI ? 1 : -1;
    const [ownX, ownY] = spot(circle, middle, circle.radius + 14);
    const isFree = (y: number) =>
      y >= step / 2 &&
      y <= sheet.height - step / 2 &&
      taken.every((other) => other.side !== side || Math.abs(other.y - y) >= step);
    const y = [0, 6, -6, 12, -12, 18, -18].map((shift) => ownY + shift).find(isFree);
    if (y === undefined) continue;
    taken.push({ side, y });
    const clear = Math.sqrt(Math.max(0, (circle.radius + 12) ** 2 - (y - circle.y) ** 2));
    const x = circle.x + side * Math.max(Math.abs(ownX - circle.x), clear);
    lines.push({
      d: shapes.line([spot(circle, middle, circle.radius + 3), [x, y], [x + side * 8, y]]),
      className: "vekVizLeader",
    });
    const shared = { x: x + side * 13, anchor: side > 0 ? "start" : "end", points: [point] } as Omit<
      Label,
      "y" | "text"
    >;
    const room = side > 0 ? width - shared.x : shared.x;
    const value = formatString
      ? wording.number(point.value, "label", formatString, point.measure)
      : wording.percent(point.share ?? 0);
    if (hasNames)
      drawn.push({ ...shared, y: y - 7, text: labels.cut(point.series.name, room, measure), className: "vekVizName" });
    drawn.push({
      ...shared,
      y: hasNames ? y + 8 : y,
      text: value,
      className: "vekVizStrong",
      paint: point.paint.state && point.paint,
    });
  }
  return { labels: drawn, lines, count: taken.length };
}

function totalOf({ options, feeds }: Model, slices: Slice[], { x, y, radius }: Circle, sheet: Sheet): Label[] {
  const [measure] = feeds.measures.size ?? [];
  const { title, label } = options.size;
  const sum = slices.reduce((total, { point }) => total + point.value, 0);
  const text = sheet.wording.number(
    sum,
    "label",
    options.plotArea.dataLabel.formatString || label.formatString,
    measure,
  );
  const room = radius * HOLE * 2 - 12;
  const caption = columns.commonUnit(measure) || (title.visible ? (title.text ?? measure.name) : "");
  if (sheet.measure(text) > room) return [];
  // The large figure is twice the size of the other texts.
  const className = sheet.measure(text) * 2.05 <= room ? "vekVizTotal" : "vekVizStrong";
  return [
    { x, y: caption ? y - 7 : y, text, anchor: "middle", className },
    { x, y: y + 15, text: labels.cut(caption, room - 8, sheet.measure), anchor: "middle" },
  ];
}
