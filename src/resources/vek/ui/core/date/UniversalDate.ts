import Configuration from "../Configuration";
import calendars, { type CalendarName, type DayFields } from "./calendars";
import wallClock from "./wallClock";

type Zone = "local" | "UTC";

const { Gregorian } = calendars;

/** An instant with the accessors of a platform date, whose year, month and day count in a calendar of choice. */
// biome-ignore lint/suspicious/noUnsafeDeclarationMerging: the members of the interface are added below.
class UniversalDate {
  oDate: Date;
  sCalendarType: CalendarName;

  /** Counts in the configured calendar. Takes an instant (now by default), or local fields from year and month on. */
  constructor(instant?: number | Date | UniversalDate);
  constructor(year: number, month: number, ...dayAndTime: number[]);
  constructor(first: number | Date | UniversalDate = Date.now(), month?: number, day = 1, ...time: number[]) {
    this.sCalendarType = Configuration.current.getCalendarType();
    this.oDate = new Date(month === undefined ? Number(first) : Date.now());
    if (month === undefined) return;
    const [hours = 0, minutes = 0, seconds = 0, milliseconds = 0] = time;
    this.setFullYear(Number(first), month, day);
    this.setHours(hours, minutes, seconds, milliseconds);
  }

  /** The same instant in the given calendar, by default the configured one. */
  static getInstance(date: Date | UniversalDate = new Date(), calendarType?: CalendarName | "" | null): UniversalDate {
    const instance = new UniversalDate(date);
    if (calendarType) instance.sCalendarType = calendarType;
    return instance;
  }

  getJSDate(): Date {
    return this.oDate;
  }

  getCalendarType(): CalendarName {
    return this.sCalendarType;
  }

  valueOf(): number {
    return this.oDate.getTime();
  }

  toString(): string {
    return this.oDate.toString();
  }

  getEra(): number {
    return this._getFields("local").era;
  }

  getFullYear(): number {
    return this._getFields("local").year;
  }

  getMonth(): number {
    return this._getFields("local").month;
  }

  getDate(): number {
    return this._getFields("local").day;
  }

  setEra(era: number): number {
    return this._setFields("local", { era });
  }

  setFullYear(year: number, month?: number, day?: number): number {
    return this._setFields("local", { year, month, day });
  }

  setMonth(month: number, day?: number): number {
    return this._setFields("local", { month, day });
  }

  setDate(day: number): number {
    return this._setFields("local", { day });
  }

  getUTCEra(): number {
    return this._getFields("UTC").era;
  }

  getUTCFullYear(): number {
    return this._getFields("UTC").year;
  }

  getUTCMonth(): number {
    return this._getFields("UTC").month;
  }

  getUTCDate(): number {
    return this._getFields("UTC").day;
  }

  setUTCEra(era: number): number {
    return this._setFields("UTC", { era });
  }

  setUTCFullYear(year: number, month?: number, day?: number): number {
    return this._setFields("UTC", { year, month, day });
  }

  setUTCMonth(month: number, day?: number): number {
    return this._setFields("UTC", { month, day });
  }

  setUTCDate(day: number): number {
    return this._setFields("UTC", { day });
  }

  _getFields(zone: Zone): DayFields {
    const clock = zone === "UTC" ? this.oDate : wallClock.toUTC(this.oDate);
    return calendars[this.sCalendarType].toFields(Math.floor(clock.getTime() / 86_400_000));
  }

  _setFields(zone: Zone, changes: Partial<DayFields>): number {
    const old = this._getFields(zone);
    const { era = old.era, year = old.year, month = old.month, day = old.day } = changes;
    const target = Gregorian.toFields(calendars[this.sCalendarType].toDayNumber({ era, year, month, day }));
    return this.oDate[zone === "UTC" ? "setUTCFullYear" : "setFullYear"](target.year, target.month, target.day);
  }
}

/** What does not depend on the calendar is the platform date's. */
const PASSED_ON = [
  "getTime",
  "setTime",
  "getTimezoneOffset",
  "getDay",
  "getUTCDay",
  "getHours",
  "setHours",
  "getUTCHours",
  "setUTCHours",
  "getMinutes",
  "setMinutes",
  "getUTCMinutes",
  "setUTCMinutes",
  "getSeconds",
  "setSeconds",
  "getUTCSeconds",
  "setUTCSeconds",
  "getMilliseconds",
  "setMilliseconds",
  "getUTCMilliseconds",
  "setUTCMilliseconds",
] as const;

interface UniversalDate extends Pick<Date, (typeof PASSED_ON)[number]> {}

for (const name of PASSED_ON) {
  UniversalDate.prototype[name] = function (this: UniversalDate, ...args: number[]) {
    return Reflect.apply(Date.prototype[name], this.oDate, args);
  };
}

export default UniversalDate;
