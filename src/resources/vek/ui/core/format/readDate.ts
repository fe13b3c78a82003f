import calendars from "../date/calendars";
import UniversalDate from "../date/UniversalDate";
import wallClock from "../date/wallClock";
import dateFields, { type DateField, type Setting, type Slot } from "./dateFields";
import type { PatternPart } from "./datePattern";

type Values = Partial<Record<Slot, number>>;
type Read = [value: number, length: number] | undefined;

export interface ReadOptions extends Setting {
  utc: boolean;
  /** Refuses a 30 February or a 25th hour instead of rolling over. */
  strict: boolean;
}

/** Blanks and marks of direction, which people neither see nor type reliably. */
const UNSEEN = /[\s\u200e\u200f\u061c]/g;
const LEADING_UNSEEN = /^[\s\u200e\u200f\u061c]+/;
const LIMITS: Values = { hours: 23, halfDayHours: 11, minutes: 59, seconds: 59 };

/** The date that a text of the pattern stands for, or null. */
export default function readDate(text: string, pattern: PatternPart[], options: ReadOptions): Date | null {
  const values: Values = {};
  let rest = text.toLowerCase();
  for (const [index, part] of pattern.entries()) {
    if ("text" in part) {
      for (const character of part.text.replace(UNSEEN, "").toLowerCase()) {
        rest = rest.replace(LEADING_UNSEEN, "");
        if (!rest.startsWith(character)) return null;
        rest = rest.slice(character.length);
      }
      continue;
    }
    rest = rest.replace(LEADING_UNSEEN, "");
    const field = dateFields[part.letter];
    const read = readField(rest, field, part.count, isNumber(pattern[index + 1], options), options);
    if (!read) return null;
    if (field.slot) values[field.slot] = read[0];
    rest = rest.slice(read[1]);
  }
  return rest.replace(UNSEEN, "") ? null : toDate(values, options);
}

function isNumber(part: PatternPart | undefined, setting: Setting): boolean {
  if (!part || "text" in part) return false;
  const field = dateFields[part.letter];
  return field.slot !== "offset" && !field.names?.(part.count, setting);
}

function readField(text: string, field: DateField, count: number, isBeforeNumber: boolean, setting: Setting): Read {
  if (field.slot === "offset") return readOffset(text);
  if (field.names?.(count, setting)) return readName(text, field, count, setting);
  // Where no sign ends the number, the pattern's length has to.
  const most = isBeforeNumber && count > 1 ? count : (field.digits ?? 2);
  const digits = text.slice(0, most).match(/^\d+/)?.[0];
  if (!digits) return undefined;
  const number = Number(digits);
  if (field.slot === "fraction") return [Number(digits.padEnd(3, "0").slice(0, 3)), digits.length];
  if (field.slot === "year" && count <= 2 && digits.length === 2) return [fullYear(number, setting), 2];
  return [number === field.zeroAs ? 0 : number - (field.base ?? 0), digits.length];
}

/** The longest name of the pattern's width, the abbreviated or the wide one. */
function readName(text: string, field: DateField, count: number, setting: Setting): Read {
  let best: Read;
  for (const names of [count, 3, 4].map((length) => field.names?.(length, setting) ?? [])) {
    for (const [value, name] of names.map((entry) => entry.toLowerCase()).entries()) {
      if (text.startsWith(name) && name.length > (best?.[1] ?? 0)) best = [value, name.length];
    }
  }
  return best;
}

function readOffset(text: string): Read {
  const [whole, sign, hours = 0, minutes = 0] = text.match(/^(?:gmt|utc|z)?(?:([+-])(\d\d?)(?::?(\d\d))?)?/) ?? [];
  return whole ? [(sign === "-" ? -1 : 1) * (Number(hours) * 60 + Number(minutes)), whole.length] : undefined;
}

/** Two digits mean a year at most 30 ahead and less than 70 back. Years of Japanese eras are that small anyway. */
function fullYear(twoDigits: number, { calendarType }: Setting): number {
  if (calendarType === "Japanese") return twoDigits;
  const latest = UniversalDate.getInstance(new Date(), calendarType).getFullYear() + 30;
  return latest - ((latest - twoDigits) % 100);
}

function toDate(values: Values, { calendarType, utc, strict }: ReadOptions): Date | null {
  const calendar = calendars[calendarType];
  // Without a year, a text stands for a time in 1970.
  const start = calendar.toFields(0);
  const hasYear = values.year !== undefined;
  const {
    era = hasYear ? UniversalDate.getInstance(new Date(), calendarType).getEra() : start.era,
    month = hasYear ? 0 : start.month,
    day = hasYear || values.month !== undefined ? 1 : start.day,
  } = values;
  let { year = start.year } = values;
  if (calendarType === "Gregorian" && era === 0) year = 1 - year;

  const dayNumber = calendar.toDayNumber({ era, year, month, day });
  if (strict) {
    const actual = calendar.toFields(dayNumber);
    const isOverLimit = Object.entries(LIMITS).some(([slot, limit]) => (values[slot as Slot] ?? 0) > limit);
    if (isOverLimit || actual.month !== month || actual.day !== day || values.year === 0) return null;
  }

  const { halfDayHours = 0, period = 0, minutes = 0, seconds = 0, fraction = 0, offset } = values;
  const { hours = halfDayHours + 12 * period } = values;
  const clock = new Date(dayNumber * 86_400_000);
  clock.setUTCHours(hours, minutes - (offset ?? 0), seconds, fraction);
  return utc || offset !== undefined ? clock : wallClock.toLocal(clock);
}
