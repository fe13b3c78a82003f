/*
 * Groups the points by unit into rings of slices, divides the sheet into equal areas and draws one
 * circle in each. The radius is the same for all circles and depends on whether labels, and names
 * in them, are to stand around the pies. Pies then get labels with leaders, while donuts and empty
 * rings get a total in the middle. Angles are in radians, from 0 at the top and growing clockwise,
 * and drawing, labels and hit test all rely on this.
 */
import columns from "../model/columns";
import type { Model, Point } from "../model/types";
import labels from "./labels";
import shapes from "./shapes";
import type { Box, Figure, Label, Mark, Scene, Sheet } from "./types";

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

/**
 * The hole's part of the radius; it also limits the width of the total.
 */
const HOLE = 0.7;
const TURN = 2 * Math.PI;

/** Pies and donuts, clockwise from the top: one for each unit of the values. Only values above zero have a slice. */
export default function layOutSlices(model: Model, sheet: Sheet): Scene {
  const isDonut = model.type.look === "donut";
  const rings = slicesByUnit(model);
  const { visible } = model.options.plotArea.dataLabel;
  const areas = divide(sheet, rings.length);
  // The areas are equal, so the first gives the size for all.
  const { width, height } = areas[0];
  const hasLabels = !isDonut && visible !== false && rings[0].length > 0;
  const widestName = labels.widest(
    rings.flat().map(({ point }) => point.series.name),
    sheet.measure,
  );
  // In an area of 300 by 200 this gives min(98, 78) = 78.
  const withShares = Math.min(width / 2 - 52, height / 2 - 22);
  // In the same area, a widest name of 80 takes 108 at each side and leaves a radius of 42. That
  // is less than 0.75 × 78 = 58.5, so the names are left out.
  const withNames = Math.min(width / 2 - Math.max(62, Math.min(widestName + 28, 170)), height / 2 - 30);
  // Names that would shrink the pie by more than a quarter go into the legend.
  const hasNames =
    sheet.mayNameSeries && model.legend.every(({ isSeries }) => isSeries) && withNames >= withShares * 0.75;
  const room = hasLabels ? (hasNames ? withNames : withShares) : Math.min(width, height - 8) / 2;
  const radius = Math.max(4, room);
  const circles = areas.map((area) => ({ x: area.x + width / 2, y: area.y + height / 2, radius }));
  const named = rings.map((slices, index) =>
    hasLabels
      ? nameSlices(model, slices, circles[index], areas[index], sheet, hasNames)
      : { labels: [], lines: [], count: 0 },
  );
  const [{ x, y }] = circles;
  const empty = { d: shapes.marker(0, x, y, radius), className: "vekVizNoValue" };
  return {
    plot: rings.length > 1 ? { x: 0, y: 0, width: sheet.width, height: sheet.height } : shapes.around(x, y, radius),
    grid: rings[0].length ? [] : [empty],
    marks: rings.flatMap((slices, index) =>
      slices.map((slice) => markOf(slice, circles[index], isDonut ? radius * HOLE : 0)),
    ),
    lines: named.flatMap(({ lines }) => lines),
    labels: rings.flatMap((slices, index) =>
      isDonut || !slices.length ? totalOf(model, slices, circles[index], sheet) : named[index].labels,
    ),
    keepsSides: true,
    namesSeries: hasLabels && hasNames && named.every(({ count }, index) => count === rings[index].length),
  };
}

/** At least one list, which is empty if there is nothing to show. */
function slicesByUnit({ points, units }: Model): Slice[][] {
  // Rings keep the order in which their units first appear. Without units, every point falls under
  // the one key undefined.
  const rings = new Map<unknown, Slice[]>();
  for (const point of points) {
    if (!point.share) continue;
    const unit = units?.[point.row];
    const ring = rings.get(unit) ?? [];
    // Each slice starts where the last of its ring ended: shares of 0.25 and 0.5 run from 0 to π/2
    // and on to 3π/2.
    const from = ring.at(-1)?.to ?? 0;
    ring.push({ point, from, to: from + point.share * TURN });
    rings.set(unit, ring);
  }
  // The layout reads the first ring and the first area without a check, so there must be one even
  // without slices.
  return rings.size ? [...rings.values()] : [[]];
}

/** Equal areas, in as many columns as leave the most room for circles. */
function divide({ width, height }: Sheet, count: number): Box[] {
  // Three circles on 600 by 300 get 100 in one column, 150 in two and 200 in three, so three are
  // chosen. On a tie the fewer columns stay.
  const sizeIn = (columnCount: number) => Math.min(width / columnCount, height / Math.ceil(count / columnCount));
  const columnCount = Array.from({ length: count }, (_, index) => index + 1).reduce((best, one) =>
    sizeIn(one) > sizeIn(best) ? one : best,
  );
  const size = { width: width / columnCount, height: height / Math.ceil(count / columnCount) };
  return Array.from({ length: count }, (_, index) => ({
    ...size,
    x: (index % columnCount) * size.width,
    y: Math.floor(index / columnCount) * size.height,
  }));
}

/**
 * Angle 0 gives the point straight above the centre, π/2 the one to its right.
 */
function spot({ x, y }: Circle, angle: number, radius: number): [number, number] {
  return [x + radius * Math.sin(angle), y - radius * Math.cos(angle)];
}

function markOf({ point, from, to }: Slice, circle: Circle, hole: number): Mark {
  const { x, y, radius } = circle;
  // Grows outwards and into the hole alike; a pie's hole is 0 and stays so.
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
      // Swapping the arguments of atan2 measures from the top, clockwise, as the slices do. Adding
      // a turn before the remainder brings the left half from negative angles into the range of
      // from and to.
      const [distance, angle] = [Math.hypot(atX - x, atY - y), (Math.atan2(atX - x, y - atY) + TURN) % TURN];
      // Allows 4 px beyond either edge. The end angle is left out, so a border belongs to one
      // slice only.
      return distance >= hole - 4 && distance <= radius + 4 && angle >= from && angle < to;
    },
  };
}

/** Each arc is drawn in two halves, since one that ends where it starts would not be drawn. */
function outlineOf(circle: Circle, from: number, to: number, inner: number, outer: number): string {
  const at = (angle: number, radius: number) => spot(circle, angle, radius).map((value) => value.toFixed(2));
  // The halves span at most half a turn each, so the flag for the large arc can stay 0. The other
  // flag makes the way to the end clockwise and the way back counter-clockwise.
  const arc = (end: number, radius: number) =>
    [(from + to) / 2, end]
      .map((angle) => `A${shapes.round(radius)} ${shapes.round(radius)} 0 0 ${Number(end === to)} ${at(angle, radius)}`)
      .join("");
  // A full ring closes its outer edge and starts the inner one anew, which avoids a seam. The
  // tolerance covers shares whose sum is slightly off 1.
  const isWhole = to - from > TURN - 1e-6;
  return `M${at(from, outer)}${arc(to, outer)}${isWhole ? "zM" : "L"}${at(to, inner)}${inner ? arc(from, inner) : ""}z`;
}

/** Labels at the ends of leaders; the larger slice keeps its own where two collide. */
function nameSlices(
  { options }: Model,
  slices: Slice[],
  circle: Circle,
  area: Box,
  { measure, wording }: Sheet,
  hasNames: boolean,
) {
  const { formatString } = options.plotArea.dataLabel;
  const names = slices.map(({ point }) => point.series.name);
  // The least distance between labels of one side: two lines of text with names, otherwise one.
  const step = hasNames ? 30 : 14;
  const taken: { side: number; y: number }[] = [];
  const drawn: Label[] = [];
  const lines: Figure[] = [];
  for (const { point, from, to } of slices.toSorted((a, b) => b.point.value - a.point.value)) {
    const middle = (from + to) / 2;
    const side = middle < Math.PI ? 1 : -1;
    const [ownX, ownY] = spot(circle, middle, circle.radius + 14);
    // Labels on the other side of the circle do not count as neighbours.
    const isFree = (y: number) =>
      y >= area.y + step / 2 &&
      y <= area.y + area.height - step / 2 &&
      taken.every((other) => other.side !== side || Math.abs(other.y - y) >= step);
    // Tries the slice's own height first, then ever larger shifts up to 18 px. A slice that finds
    // no place goes without label and leader, and the lower count keeps the scene from claiming
    // that it names its series.
    const y = [0, 6, -6, 12, -12, 18, -18].map((shift) => ownY + shift).find(isFree);
    if (y === undefined) continue;
    taken.push({ side, y });
    // Keeps a shifted label outside the circle by Pythagoras: with a radius of 88 and a label 60
    // above the centre, √(100² - 60²) = 80 is the least distance to the side.
    const clear = Math.sqrt(Math.max(0, (circle.radius + 12) ** 2 - (y - circle.y) ** 2));
    const x = circle.x + side * Math.max(Math.abs(ownX - circle.x), clear);
    lines.push({
      d: shapes.line([spot(circle, middle, circle.radius + 3), [x, y], [x + side * 8, y]]),
      className: "vekVizLeader",
    });
    // The text starts 5 px behind the leader's level end, which is 8 long.
    const shared = { x: x + side * 13, anchor: side > 0 ? "start" : "end", points: [point] } as Omit<
      Label,
      "y" | "text"
    >;
    const room = side > 0 ? area.x + area.width - shared.x : shared.x - area.x;
    const value = formatString
      ? wording.number(point.value, "label", formatString, point.measure)
      : wording.percent(point.share ?? 0);
    if (hasNames) {
      const text = labels.cut(point.series.name, room, measure, names);
      drawn.push({ ...shared, y: y - 7, text, className: "vekVizName" });
    }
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

/** Of all values with the slices' unit. Those below zero have no slice, and still count. */
function totalOf(
  { options, feeds, units, points }: Model,
  slices: Slice[],
  { x, y, radius }: Circle,
  sheet: Sheet,
): Label[] {
  const [measure] = feeds.measures.size ?? [];
  const { title, label } = options.size;
  // Without units both sides are undefined, so all points match.
  const alike = slices.length ? points.filter(({ row }) => units?.[row] === units?.[slices[0].point.row]) : [];
  const whole = slices.length ? measure.wholeOf?.(slices[0].point.row) : undefined;
  // A total that the measure supplies for the row goes before the sum; a total of 0 counts as
  // supplied.
  const sum = whole ?? alike.reduce((total, { value }) => total + value, 0);
  const text = sheet.wording.number(
    sum,
    "label",
    options.plotArea.dataLabel.formatString || label.formatString,
    measure,
  );
  // A radius of 100 leaves 140 - 12 = 128 for the figure.
  const room = radius * HOLE * 2 - 12;
  const unit = units && slices.length ? String(units[slices[0].point.row]) : columns.commonUnit(measure);
  const caption = unit || (title.visible ? (title.text ?? measure.name) : "");
  // A figure too wide for the hole takes its caption with it. One of 60 fits at the large size, as
  // 60 × 2.05 = 123; one of 65 would need 133 and gets the smaller style.
  if (sheet.measure(text) > room) return [];
  // The large figure is twice the size of the other texts.
  const className = sheet.measure(text) * 2.05 <= room ? "vekVizTotal" : "vekVizStrong";
  return [
    { x, y: caption ? y - 7 : y, text, anchor: "middle", className },
    { x, y: y + 15, text: labels.cut(caption, room - 8, sheet.measure), anchor: "middle" },
  ];
}
