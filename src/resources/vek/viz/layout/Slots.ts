import type { Category, Model } from "../model/types";

const HOUR = 3_600_000;

/** Where the categories stand along their axis, counted in bands: one after the other, or by their time. */
export default class Slots {
  readonly count: number;
  /** The time that a band stands for; 0 between names. */
  readonly duration: number = 0;
  private readonly start: number;

  constructor({ categories, feeds }: Model) {
    this.start = categories[0].time;
    this.count = categories.length;
    if (!feeds.dimensions.timeAxis) return;
    const span = categories[categories.length - 1].time - this.start;
    const gaps = categories.slice(1).map(({ time }, index) => time - categories[index].time || span);
    const least = gaps.reduce((a, b) => Math.min(a, b), span);
    // Two times that lie close must not squeeze all the others.
    this.duration = Math.max(least, span / (8 * categories.length)) || 24 * HOUR;
    this.count = Math.ceil(span / this.duration - 0.05) + 1;
  }

  of({ index, time }: Category): number {
    return this.duration ? this.atTime(time) : index;
  }

  atTime(time: number): number {
    return (time - this.start) / this.duration;
  }

  timeAt(slot: number): number {
    return this.start + slot * this.duration;
  }
}
