import type { RuntimeScale } from "vek/viz/model/SeriesColors";

const TRACKED = ["color", "color2"];

/** Remembers the colour that each series had first, so that it keeps it from page to page. */
export default class SeriesColorTracker {
  private readonly feeds = new Map<string, Map<string, RuntimeScale["results"][number]>>();

  add(scales: RuntimeScale[]): void {
    for (const { feed, results } of scales) {
      if (!TRACKED.includes(feed)) continue;
      const kept = this.feeds.get(feed) ?? new Map();
      this.feeds.set(feed, kept);
      for (const result of results) {
        const key = JSON.stringify(result.dataContext);
        if (!kept.has(key)) kept.set(key, result);
      }
    }
  }

  get(): (RuntimeScale | null)[] {
    return [...this.feeds].map(([feed, kept]) => (kept.size ? { results: [...kept.values()], feed } : null));
  }

  clear(): void {
    this.feeds.clear();
  }
}
