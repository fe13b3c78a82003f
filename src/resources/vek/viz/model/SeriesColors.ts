import paintModel, { type Hues } from "./paintModel";
import type { Series } from "./types";

export interface RuntimeScale {
  /** "color", or "color2" for the series of the second value axis. */
  feed: string;
  /** `value` is the place in the order of colours. */
  results: { dataContext: Record<string, unknown>; value: number }[];
}

const FEEDS = ["color", "color2"];

/** Hands out the colours of the series that were drawn, and takes those that later drawings are to keep. */
export default class SeriesColors {
  kept: Hues = new Map();
  private drawn: Series[] = [];

  follow(series: Series[]): void {
    this.drawn = series;
  }

  read(): RuntimeScale[] {
    return FEEDS.map((feed, axis) => ({
      feed,
      results: this.drawn.flatMap((one) =>
        one.axis === axis ? { dataContext: { ...one.dataContext }, value: one.hue } : [],
      ),
    })).filter(({ results }) => results.length);
  }

  keep(scales: (RuntimeScale | null)[]): void {
    const entries = scales.flatMap((scale) =>
      (scale?.results ?? []).map(({ dataContext, value }): [string, number] => [
        paintModel.hueKey(dataContext, FEEDS.indexOf(scale?.feed ?? "")),
        value,
      ]),
    );
    this.kept = new Map(entries);
  }
}
