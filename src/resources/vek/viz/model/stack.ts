import type { Model, Point } from "./types";

/** Gives the points that rest on others their ends, and those that are parts of a whole their shares. */
export default function stack({ type, categories, points, units }: Model): void {
  for (const alike of groupBy(points, ({ row }) => units?.[row])) {
    if (type.look === "waterfall") cascade(alike);
    else if (type.layout === "slices") share(alike.filter(({ value }) => value > 0));
  }
  if (!type.stacking) return;
  for (const category of categories) {
    const all = category.points.filter(({ series }) => series.shape === "bar");
    for (const bars of groupBy(all, ({ series }) => `${series.axis} ${series.unit}`)) {
      if (type.stacking === "share") share(bars);
      pile(bars);
    }
  }
}

function groupBy(points: Point[], keyOf: (point: Point) => unknown): Iterable<Point[]> {
  const groups = new Map<unknown, Point[]>();
  for (const point of points) {
    const group = groups.get(keyOf(point));
    if (group) group.push(point);
    else groups.set(keyOf(point), [point]);
  }
  return groups.values();
}

function share(points: Point[]): void {
  const shown = points.reduce((sum, { value }) => sum + Math.abs(value), 0);
  const whole = Math.max(shown, points[0]?.measure.wholeOf?.(points[0].row) ?? 0);
  for (const point of points) point.share = whole ? point.value / whole : 0;
}

/** Gains and losses each start at zero. */
function pile(points: Point[]): void {
  const ends = [0, 0];
  for (const point of points) {
    const side = Number(point.value < 0);
    point.from = ends[side];
    ends[side] += point.share ?? point.value;
    point.to = ends[side];
  }
}

/** A total stands on the base line; without a value of its own it is the sum so far. */
function cascade(points: Point[]): void {
  let level = 0;
  for (const point of points) {
    if (Number.isNaN(point.value)) point.value = level;
    point.from = point.isTotal ? 0 : level;
    level = point.from + point.value;
    point.to = level;
  }
}
