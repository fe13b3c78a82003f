export type RelativeUnit = keyof typeof SECONDS;

/** The mean length of each unit, longest first. */
const SECONDS = { year: 31_556_952, month: 2_629_746, week: 604_800, day: 86_400, hour: 3600, minute: 60, second: 1 };
const UNITS = Object.keys(SECONDS) as RelativeUnit[];

/** Writes and reads distances from now, such as "yesterday" and "in 3 weeks". Days are local calendar days. */
export default class RelativeTime {
  readonly _oFormat: Intl.RelativeTimeFormat;
  readonly _aUnits: RelativeUnit[];

  /** The scale "auto" chooses the largest unit that fits, down to `smallest`. */
  constructor(languageTag: string, scale: RelativeUnit | "auto", smallest: RelativeUnit) {
    this._oFormat = new Intl.RelativeTimeFormat(`${languageTag}-u-nu-latn`, { numeric: "auto" });
    this._aUnits = scale === "auto" ? UNITS.slice(0, UNITS.indexOf(smallest) + 1) : [scale];
  }

  /** Nothing when the distance, counted in its unit, is out of the range. */
  format(date: Date, [least, most]: readonly number[]): string | undefined {
    const now = new Date();
    const seconds = Math.abs(date.getTime() - now.getTime()) / 1000;
    const unit = this._aUnits.find((other) => seconds >= SECONDS[other]) ?? (this._aUnits.at(-1) as RelativeUnit);
    const distance = distanceIn(unit, now, date);
    return distance < least || distance > most ? undefined : this._oFormat.format(distance, unit);
  }

  parse(text: string): Date | null {
    const wanted = text.trim().toLowerCase();
    const number = Number(wanted.replace(/\D/g, "").slice(0, 9));
    for (const unit of this._aUnits) {
      const distance = [number, -number, 1, -1, 2, -2].find(
        (candidate) => this._oFormat.format(candidate, unit).toLowerCase() === wanted,
      );
      if (distance !== undefined) return fromNow(distance, unit);
    }
    return null;
  }
}

function distanceIn(unit: RelativeUnit, from: Date, to: Date): number {
  const dayNumber = (date: Date) => Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / 86_400_000;
  const years = to.getFullYear() - from.getFullYear();
  if (unit === "year") return years;
  if (unit === "month") return 12 * years + to.getMonth() - from.getMonth();
  if (unit === "day") return dayNumber(to) - dayNumber(from);
  return Math.round((to.getTime() - from.getTime()) / 1000 / SECONDS[unit]) || 0;
}

function fromNow(distance: number, unit: RelativeUnit): Date {
  const date = new Date();
  if (SECONDS[unit] < SECONDS.day) return new Date(date.getTime() + distance * SECONDS[unit] * 1000);
  const day = date.getDate();
  if (unit === "year" || unit === "month") {
    date.setMonth(date.getMonth() + distance * (unit === "year" ? 12 : 1));
    // The month is too short for today's day.
    if (date.getDate() !== day) date.setDate(0);
  } else {
    date.setDate(day + distance * (unit === "week" ? 7 : 1));
  }
  date.setHours(0, 0, 0, 0);
  return date;
}
