import type { TimeInterval } from "d3-time";
import d3Time from "vek/ui/thirdparty/d3-time";
import type { DateUnit, Wording } from "../model/types";
import labels from "./labels";
import type { Ruler } from "./types";

interface Level {
  local: TimeInterval;
  utc: TimeInterval;
  duration: number;
  steps: number[];
  units: DateUnit[];
  /** The index of the level that goes on the second line, and how it is written there the first time and later. */
  larger?: [level: number, first: DateUnit[], later: DateUnit[]];
}

export interface TimeTick {
  time: number;
  text: string;
}

const DAY = 86_400_000;
/** Their names differ in length, all other texts hardly do. */
const MONTHS = Array.from({ length: 12 }, (_, month) => Date.UTC(2028, month, 28, 22));
const DAYS: Level["larger"] = [3, ["year", "month", "day"], ["month", "day"]];

// biome-ignore format: a table
const LEVELS: Level[] = [
  { local: d3Time.timeSecond, utc: d3Time.utcSecond, duration: 1000, steps: [1, 5, 15, 30], units: ["hour", "minute", "second"], larger: DAYS },
  { local: d3Time.timeMinute, utc: d3Time.utcMinute, duration: 60_000, steps: [1, 5, 15, 30], units: ["hour", "minute"], larger: DAYS },
  { local: d3Time.timeHour, utc: d3Time.utcHour, duration: DAY / 24, steps: [1, 2, 3, 6, 12], units: ["hour", "minute"], larger: DAYS },
  { local: d3Time.timeDay, utc: d3Time.utcDay, duration: DAY, steps: [1, 2, 3, 7], units: ["day"], larger: [4, ["year", "month"], ["month"]] },
  { local: d3Time.timeMonth, utc: d3Time.utcMonth, duration: 30 * DAY, steps: [1, 2, 3, 6], units: ["month"], larger: [5, ["year"], ["year"]] },
  { local: d3Time.timeYear, utc: d3Time.utcYear, duration: 365 * DAY, steps: [1, 2, 5, 10, 20, 50, 100, 500, 5000, 100_000], units: ["year"] },
];

/** The labels of a time axis: the finest unit that the data has and the room allows, and the next larger one. */
export default function timeTicks(
  axis: { from: number; to: number; resolution: number; pixelsPerMillisecond: number; isUtc: boolean },
  wording: Wording,
  measure: Ruler,
): { small: TimeTick[]; large: TimeTick[] } {
  const { from, to, resolution, pixelsPerMillisecond, isUtc } = axis;
  const write = (time: number, units: DateUnit[]) => wording.date(time, units, isUtc);
  const stepOf = ({ steps, duration, units }: Level) => {
    const ofData = steps.filter((step) => step * duration >= resolution * 0.9);
    // Texts of finer units than the data has would be written for nothing, and the first of a kind takes long.
    if (!ofData.length) return undefined;
    const samples = units.includes("month") ? MONTHS : MONTHS.slice(0, 1);
    const room =
      labels.widest(
        samples.map((time) => write(time, units)),
        measure,
      ) + 12;
    return ofData.find((step) => step * duration * pixelsPerMillisecond >= room);
  };
  const level = LEVELS.find(stepOf) ?? LEVELS[LEVELS.length - 1];
  const starts = ({ local, utc }: Level, step: number) =>
    (isUtc ? utc : local).range(new Date(from), new Date(to + 1), step).map(Number);
  const times = starts(level, stepOf(level) ?? 1_000_000);
  const small = (times.length ? times : [from]).map((time) => ({ time, text: write(time, level.units) }));
  if (!level.larger) return { small, large: [] };

  const [index, first, later] = level.larger;
  const large = [...new Set([from, ...starts(LEVELS[index], 1)])].map((time, at, all) => {
    const isNewYear = at === 0 || write(time, ["year"]) !== write(all[at - 1], ["year"]);
    return { time, text: write(time, isNewYear ? first : later) };
  });
  // A heading that has no room before the next gives way to it.
  const fits = ({ time, text }: TimeTick, next?: TimeTick) =>
    !next || (next.time - time) * pixelsPerMillisecond >= measure(text) + 8;
  if (!fits(large[0], large[1])) large.splice(0, 2, { time: large[1].time, text: write(large[1].time, first) });
  const kept: TimeTick[] = [];
  for (const tick of large) if (!kept.length || fits(kept[kept.length - 1], tick)) kept.push(tick);
  return { small, large: kept };
}
