import type { Point } from "../model/types";
import labels from "./labels";
import shapes from "./shapes";
import type { Box, Mark, Ruler, Scene } from "./types";

/** A finger covers this much around the place that it reports. */
const REACH = 22;

/** What lies at a place of a scene. */
const findAt = {
  /** The mark under the place, the upper first, or else the nearest within reach. */
  mark({ marks, plot }: Scene, x: number, y: number): Mark | undefined {
    if (marks[0]?.contains) return marks.find((mark) => mark.contains?.(x, y));
    const isExact = marks[0]?.point.series.shape === "cell";
    const [nearest, distance] = nearestOf(marks, x, y);
    return distance <= (isExact ? 1.5 : shapes.distance(plot, x, y) ? 6 : REACH) ? nearest : undefined;
  },

  /** As `mark`, but all of a band counts for the nearest mark in it. */
  hovered(scene: Scene, x: number, y: number): Mark | undefined {
    const isSpread = scene.marks[0]?.point.measures.length > 1 || scene.marks[0]?.point.series.shape === "point";
    if (!scene.bands || isSpread || shapes.distance(scene.plot, x, y)) return findAt.mark(scene, x, y);
    const [band, distance] = nearestOf(scene.bands, x, y);
    const points = new Set(band && distance <= REACH ? band.category.points : []);
    return nearestOf(
      scene.marks.filter(({ point }) => points.has(point)),
      x,
      y,
    )[0];
  },

  axisLabel(scene: Scene, x: number, y: number, measure: Ruler): Point[] | undefined {
    return scene.labels.find((label) => label.isOnAxis && shapes.distance(labels.boxOf(label, measure), x, y) <= 3)
      ?.points;
  },

  within({ marks }: Scene, area: Box): Point[] {
    return marks.filter(({ box }) => shapes.overlap(shapes.grow(box, 0.5), area)).map(({ point }) => point);
  },
};

function nearestOf<Thing extends { box: Box; isRaised?: boolean }>(things: Thing[], x: number, y: number) {
  let nearest: Thing | undefined;
  let least = Number.POSITIVE_INFINITY;
  for (const thing of things) {
    // A marker that lies on a bar is the smaller aim.
    const distance = shapes.distance(thing.box, x, y) - (thing.isRaised ? 4 : 0);
    if (distance <= least) [nearest, least] = [thing, distance];
  }
  return [nearest, least] as const;
}

export default findAt;
