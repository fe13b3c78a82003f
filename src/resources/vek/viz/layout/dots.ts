/*
 * Makes the marks that are drawn around one spot, and the names beside them. `maker` settles once
 * per chart how large and how crowded the dots are, and returns a function that is then called for
 * each point with its place. Line markers and scatter points share `marker`, whose outlines come
 * from a cache; bubbles get a path of their own, because their radius follows from the value.
 */
import describe from "../model/describe";
import type { Model, Point } from "../model/types";
import labels, { type Wish } from "./labels";
import shapes from "./shapes";
import type { Box, Label, Mark, Sheet } from "./types";

const MOST_NAMED = 40;
/** More points than these show through each other. */
const MOST_APART = 200;

/**
 * Filled on demand by `outlineOf` and shared by all charts. This works because the paths are drawn
 * around 0, 0 and hold no place.
 */
const outlines = new Map<number, string>();

/** The marks that stand at one spot: the markers of lines and scatter charts, and bubbles. */
const dots = {
  // The outline is relative to `at`, while `box` and `ring` are in the coordinates of the sheet.
  // `enlarged` and `ring` are functions, so their paths are made only when called for.
  marker(point: Point, x: number, y: number, radius: number, isQuiet = false): Mark {
    const { paint } = point;
    const isHollow = paint.lineType || paint.isStriped;
    const outline = (size: number) => outlineOf(paint.marker, isHollow ? size - 0.8 : size);
    return {
      point,
      paint,
      d: outline(radius),
      at: [x, y],
      className: isHollow ? "vekVizPoint vekVizHollow" : "vekVizPoint",
      box: shapes.around(x, y, radius + 1),
      isRaised: true,
      isQuiet,
      enlarged: () => outline(radius + 2),
      ring: () => shapes.marker(0, x, y, radius + 6),
    };
  },

  /** The function that gives a scatter chart's or a bubble chart's point its mark. A bubble's area is its value. */
  maker({ type, points, feeds }: Model, sheet: Sheet): (point: Point, x: number, y: number) => Mark {
    const [width] = feeds.measures.bubbleWidth ?? [];
    if (type.look !== "bubble" && points.length <= MOST_APART) return (point, x, y) => dots.marker(point, x, y, 4.5);
    if (type.look !== "bubble") {
      return (point, x, y) => Object.assign(dots.marker(point, x, y, 3), { className: "vekVizPoint vekVizCrowded" });
    }
    // The sign is dropped, as an area cannot be negative. A missing size counts as 0 and ends at
    // the least radius of 2.
    const sizeOf = ({ row }: Point) => Math.abs(width.values[row] ?? 0);
    // Where all sizes are 0, dividing by 1 instead avoids NaN in the radius.
    const largest = points.reduce((most, point) => Math.max(most, sizeOf(point)), 0) || 1;
    // Up to 20 points keep the full size, 80 get half of it, and from about 164 on the floor of
    // 0.35 holds. All points of the model count, not just those in view.
    const crowding = Math.max(0.35, Math.min(1, Math.sqrt(20 / points.length)));
    const reach = Math.min(28, sheet.width / 19.5, sheet.height / 9) * crowding;
    return (point, x, y) => {
      // The root makes the area follow the value: with a reach of 20, a quarter of the largest
      // value gives a radius of 10.
      const radius = Math.max(2, reach * Math.sqrt(sizeOf(point) / largest));
      return {
        point,
        paint: point.paint,
        d: shapes.marker(0, x, y, radius),
        className: "vekVizMark vekVizBubble",
        box: shapes.around(x, y, radius),
        ring: () => shapes.marker(0, x, y, radius + 4),
      };
    };
  },

  /** Small bubbles lie on large ones. */
  order: (marks: Mark[]): Mark[] => marks.sort((a, b) => Math.round(b.box.width - a.box.width)),

  /** The points' names beside them, where there are few, and no two are alike. */
  names(model: Model, marks: Mark[], bounds: Box, { measure, wording }: Sheet): Label[] {
    const { visible } = model.options.plotArea.dataLabel;
    if (visible === false || (!visible && marks.length > MOST_NAMED)) return [];
    const names = marks.map(({ point }) => describe.nameOf(model, point, wording));
    // Two equal names would not tell their points apart, so unasked there are none at all.
    if (!visible && new Set(names).size < names.length) return [];
    const wishes = marks.flatMap(({ point, box }, index): Wish[] => {
      const text = labels.cut(names[index], 120, measure, names);
      const paint = point.paint.state && point.paint;
      const shared = { text, paint, points: [point], className: "vekVizName vekVizHalo" };
      const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
      const places: Label[] = [
        { ...shared, x: box.x + box.width + 5, y, anchor: "start" },
        { ...shared, x, y: box.y + box.height + 10, anchor: "middle" },
        { ...shared, x: box.x - 5, y, anchor: "end" },
        { ...shared, x, y: box.y - 10, anchor: "middle" },
      ];
      // The larger mark has the heavier wish.
      return text ? [{ places, weight: box.width }] : [];
    });
    // The obstacles are a little smaller than the marks, so a label may touch the rim of a round
    // one.
    const obstacles = marks.map(({ box }) => shapes.grow(box, -box.width * 0.1));
    return labels.place(wishes, bounds, obstacles, measure);
  },
};

function outlineOf(marker: number, radius: number): string {
  // Marker 1 with radius 4.5 has the key 104.5. Keys stay distinct only while the radius is below
  // 100.
  const key = (marker % shapes.MARKER_COUNT) * 100 + radius;
  if (!outlines.has(key)) outlines.set(key, shapes.marker(marker, 0, 0, radius));
  return outlines.get(key) as string;
}

export default dots;
