import type { LabelFormat } from "../misc/Format";
import type { Interval, TimeUnit } from "../misc/timeUnits";

export interface ZoomLevel {
  /** The level suits a zoom at which this interval is at least `range` pixels wide. */
  innerInterval: Interval & { range: number };
  /** The upper row of the header. */
  largeInterval?: Interval & LabelFormat;
  /** The lower row of the header, and the grid. */
  smallInterval: Interval & LabelFormat;
}

/** Levels by their granularity, the finest first. */
export type ZoomStrategy = Record<string, ZoomLevel>;

/** Key, span and unit, least width, the skeleton of its labels; unit and skeleton of the row above. */
const LEVELS: [string, number, TimeUnit, number, string, TimeUnit?, string?][] = [
  ["5min", 5, "minute", 72, "jm", "day", "yMMMEd"],
  ["10min", 10, "minute", 72, "jm", "day", "yMMMEd"],
  ["15min", 15, "minute", 72, "jm", "day", "yMMMEd"],
  ["30min", 30, "minute", 72, "jm", "day", "yMMMEd"],
  ["1hour", 1, "hour", 72, "jm", "day", "yMMMEd"],
  ["2hour", 2, "hour", 72, "jm", "day", "yMMMEd"],
  ["4hour", 4, "hour", 72, "jm", "day", "yMMMEd"],
  ["6hour", 6, "hour", 72, "jm", "day", "yMMMEd"],
  ["12hour", 12, "hour", 72, "jm", "day", "yMMMEd"],
  ["1day", 1, "day", 26, "d", "month", "yMMMM"],
  ["2day", 2, "day", 44, "d", "month", "yMMMM"],
  ["4day", 4, "day", 72, "d", "month", "yMMMM"],
  ["1week", 1, "week", 56, "MMMd", "month", "yMMMM"],
  ["2week", 2, "week", 64, "MMMd", "month", "yMMM"],
  ["1month", 1, "month", 48, "MMM", "year", "y"],
  ["2month", 2, "month", 48, "MMM", "year", "y"],
  ["4month", 4, "month", 48, "MMM", "year", "y"],
  ["6month", 6, "month", 48, "MMM", "year", "y"],
  ["1year", 1, "year", 48, "y"],
  ["2year", 2, "year", 48, "y"],
  ["5year", 5, "year", 48, "y"],
];

const interval = (span: number, unit: TimeUnit): Interval => ({ unit: `vek.gantt.misc.timeUnits.${unit}`, span });

const zoomStrategy: ZoomStrategy = Object.fromEntries(
  LEVELS.map(([key, span, unit, range, pattern, largeUnit, largePattern]) => [
    key,
    {
      innerInterval: { ...interval(span, unit), range },
      largeInterval: largeUnit && { ...interval(1, largeUnit), pattern: largePattern },
      // Chinese and Japanese would write "day" behind each number, for which a day has no room.
      smallInterval: { ...interval(span, unit), ...(pattern === "d" ? { format: pattern } : { pattern }) },
    },
  ]),
);

export default zoomStrategy;
