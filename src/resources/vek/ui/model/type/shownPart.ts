import wallClock from "vek/ui/core/date/wallClock";
import type DateFormat from "vek/ui/core/format/DateFormat";
import splitPattern from "vek/ui/core/format/splitPattern";

const DAY = 86_400_000;

/** A format can show only the day of a moment, or only its time. */
const shownPart = {
  /** What was typed, with the former value's other part: a new day leaves the time of an appointment alone. */
  replace(former: Date | null, typed: Date, format: DateFormat): Date {
    if (!former) return typed;
    // A format can hide the seconds, and in autumn the clock shows an hour twice.
    if (format.format(former) === format.format(typed)) return former;
    const part = partOf(format);
    if (part === "all") return typed;
    const [other, clock] = [former, typed].map((date) => clockOf(date, format));
    const joined = new Date(part === "day" ? dayOf(clock) + timeOf(other) : dayOf(other) + timeOf(clock));
    return format.oFormatOptions.UTC ? joined : wallClock.toLocal(joined);
  },

  /** A number to compare by: on the last day that is allowed, each moment is. */
  measure(date: Date | null, format: DateFormat): number {
    const part = partOf(format);
    if (!date || part === "all") return Number(date);
    return part === "day" ? dayOf(clockOf(date, format)) : timeOf(clockOf(date, format));
  },
};

function partOf({ oFormatOptions: { pattern } }: DateFormat): "day" | "time" | "all" {
  const letters = splitPattern(pattern).map((part) => ("letter" in part ? part.letter : ""));
  if (!letters.some((letter) => /[HhKkms]/.test(letter))) return "day";
  return letters.some((letter) => /[yYMLdw]/.test(letter)) ? "all" : "time";
}

const clockOf = (date: Date, { oFormatOptions }: DateFormat) =>
  Number(oFormatOptions.UTC ? date : wallClock.toUTC(date));
const dayOf = (clock: number) => Math.floor(clock / DAY) * DAY;
const timeOf = (clock: number) => clock - dayOf(clock);

export default shownPart;
