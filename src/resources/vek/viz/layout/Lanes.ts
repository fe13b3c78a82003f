import type { Model, Point, Series } from "../model/types";

const WIDEST = 44;
const WIDEST_LYING = 22;
const BULLET = 16;

/** How the bars of one band stand side by side: a lane for each series, stack or bullet. */
export default class Lanes {
  private readonly indexes = new Map<Series, number>();
  readonly count: number;
  private readonly widest: number;

  constructor({ type, series, categories }: Model) {
    const isBullet = type.look === "bullet";
    const barred = series.filter(({ shape }) => shape === "bar" || isBullet);
    const keys = barred.map((one, index) => (type.stacking ? `${one.axis} ${one.unit}` : isBullet ? one.group : index));
    const distinct = new Map([...new Set(keys)].map((key, lane) => [key, lane]));
    for (const [index, one] of barred.entries()) this.indexes.set(one, distinct.get(keys[index]) ?? 0);
    const lanesOf = (points: Point[]) => new Set(points.flatMap((point) => this.indexes.get(point.series) ?? [])).size;
    // Where the colour only repeats the category, each bar has its band to itself.
    const isShared = distinct.size > 1 && categories.some(({ points }) => lanesOf(points) > 1);
    this.count = isShared ? distinct.size : Math.min(1, distinct.size);
    this.widest = isBullet ? BULLET : type.isHorizontal ? WIDEST_LYING : WIDEST;
  }

  /** The width of a bar, the distance from one to the next, and the width of all. Bars fill two thirds of the band. */
  fit(band: number, widest = this.widest): { width: number; pitch: number; total: number } {
    const count = Math.max(1, this.count);
    const width = Math.min(widest, (band * 2) / 3 / count);
    const gap = count > 1 ? Math.min(width >= 20 ? 6 : 2, (band * 0.15) / (count - 1)) : 0;
    return { width, pitch: width + gap, total: count * (width + gap) - gap };
  }

  /** How many lanes the point's lies from the middle of the band. */
  offsetOf({ series }: Point): number {
    const index = this.indexes.get(series);
    return index === undefined || this.count < 2 ? 0 : index - (this.count - 1) / 2;
  }
}
