import type { CalendarName, DayFields } from "../date/calendars";
import weekOfYear from "../date/weekOfYear";
import type LocaleData from "../LocaleData";
import type { NameWidth } from "../LocaleData";
import yearText from "./yearText";

export interface Setting {
  localeData: LocaleData;
  calendarType: CalendarName;
  /** No sign parts the digits of the year from the others, so that their number is fixed. */
  isPacked?: boolean;
  /** Refuses a 30 February, a 25th hour and a half-typed minute. */
  strict?: boolean;
}

/** What is written: the calendar's fields, and the wall clock as the UTC fields of `clock`. */
export interface Moment extends DayFields, Setting {
  clock: Date;
  /** Minutes ahead of UTC. */
  offset: number;
}

/** What a text can tell about a date. */
export type Slot =
  | keyof DayFields
  | "weekday"
  | "quarter"
  | "week"
  | "hours"
  | "halfDayHours"
  | "period"
  | "minutes"
  | "seconds"
  | "fraction"
  | "offset";

export interface DateField {
  /** Where a value that was read goes; nowhere for those that follow from the others, such as the weekday. */
  slot?: Slot;
  value(moment: Moment): number;
  /** The names of the values, from 0 on, or nothing when the field is a number at this length. */
  names?(count: number, setting: Setting): string[] | undefined;
  /** The number that stands for the value 0. */
  base?: number;
  /** The number that stands for 0 on a clock without a zero. */
  zeroAs?: number;
  /** The most digits that are read; 2 by default. */
  digits?: number;
  /** Writes what is neither name nor plain number. */
  write?(value: number, count: number, setting: Setting): string;
}

const width = (count: number): NameWidth => (count < 4 ? "abbreviated" : count === 4 ? "wide" : "narrow");
const pad = (value: number, length: number) => String(value).padStart(length, "0");

const month = (method: "getMonths" | "getMonthsStandAlone"): DateField => ({
  slot: "month",
  base: 1,
  value: (moment) => moment.month,
  names: (count, { localeData, calendarType }) =>
    count > 2 ? localeData[method](width(count), calendarType) : undefined,
});

const weekday = (method: "getDays" | "getDaysStandAlone"): DateField => ({
  value: ({ clock }) => clock.getUTCDay(),
  names: (count, { localeData }) => localeData[method](width(count)),
});

const quarter: DateField = {
  slot: "quarter",
  base: 1,
  value: (moment) => Math.floor(moment.month / 3),
  names: (count, { localeData }) => (count > 2 ? localeData.getQuarters(width(count)) : undefined),
};

const year = (value: DateField["value"]): DateField => ({
  slot: "year",
  digits: 5,
  value,
  write: (number, count, { calendarType, isPacked }) =>
    isPacked && count === 2 ? pad(number % 100, 2) : yearText.write(number, count, calendarType),
});

const zone = (write: DateField["write"]): DateField => ({ slot: "offset", value: (moment) => moment.offset, write });

function writeOffset(offset: number, separator: string): string {
  const minutes = Math.round(Math.abs(offset));
  return `${offset < 0 ? "-" : "+"}${pad(Math.floor(minutes / 60), 2)}${separator}${pad(minutes % 60, 2)}`;
}

/** The letters of date patterns, as the Unicode standard defines them. */
const dateFields: Record<string, DateField> = {
  G: {
    slot: "era",
    value: (moment) => moment.era,
    names: (_count, { localeData, calendarType }) => localeData.getEras(calendarType),
  },
  y: year((moment) => (moment.calendarType === "Gregorian" && moment.year < 1 ? 1 - moment.year : moment.year)),
  Y: year((moment) =>
    moment.calendarType === "Gregorian" ? weekOfYear(moment.clock, moment.localeData).year : moment.year,
  ),
  Q: quarter,
  q: quarter,
  M: month("getMonths"),
  L: month("getMonthsStandAlone"),
  w: { slot: "week", value: ({ clock, localeData }) => weekOfYear(clock, localeData).week },
  d: { slot: "day", value: (moment) => moment.day },
  E: weekday("getDays"),
  c: weekday("getDaysStandAlone"),
  a: {
    slot: "period",
    value: ({ clock }) => Math.floor(clock.getUTCHours() / 12),
    names: (count, { localeData }) => localeData.getDayPeriods(width(count)),
  },
  H: { slot: "hours", value: ({ clock }) => clock.getUTCHours() },
  k: { slot: "hours", zeroAs: 24, value: ({ clock }) => clock.getUTCHours() },
  K: { slot: "halfDayHours", value: ({ clock }) => clock.getUTCHours() % 12 },
  h: { slot: "halfDayHours", zeroAs: 12, value: ({ clock }) => clock.getUTCHours() % 12 },
  m: { slot: "minutes", value: ({ clock }) => clock.getUTCMinutes() },
  s: { slot: "seconds", value: ({ clock }) => clock.getUTCSeconds() },
  S: {
    slot: "fraction",
    digits: 12,
    value: ({ clock }) => clock.getUTCMilliseconds(),
    write: (milliseconds, count) => pad(milliseconds, 3).padEnd(count, "0").slice(0, count),
  },
  z: zone((offset) => (offset ? `GMT${writeOffset(offset, ":")}` : "GMT")),
  Z: zone((offset) => writeOffset(offset, "")),
  X: zone((offset, count) => (offset ? writeOffset(offset, count === 2 ? "" : ":") : "Z")),
};

export default dateFields;
