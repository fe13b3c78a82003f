import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import UniversalDate from "vek/ui/core/date/UniversalDate";
import log from "vek.util.log";

interface CalendarDate extends Declared<typeof dateClass> {
  _date: UniversalDate;
}

const MONTHS = ["jan", "feb", "mar", "apr", "may", "jun", "jul", "aug", "sep", "oct", "nov", "dec"];
/** No change of the clocks moves noon to another day. */
const NOON = 12;

const dateClass = defineClass("vek.me.CalendarDate").extends(
  BaseObject,
  {},
  {
    /** @param date Today by default. */
    constructor: function (this: CalendarDate, date?: Date | UniversalDate) {
      BaseObject.call(this);
      this._date = new UniversalDate(date instanceof Date || date instanceof UniversalDate ? date : Date.now());
      this._date.setHours(NOON, 0, 0, 0);
    },

    /** The held date itself: changing it changes this day. */
    getDateObject(): UniversalDate {
      return this._date;
    },

    getCopyDateObject(): UniversalDate {
      return new UniversalDate(this._date);
    },

    nextMonth(): UniversalDate {
      this._date = firstOfMonth(this._date, 1);
      return this._date;
    },

    previousMonth(): UniversalDate {
      this._date = firstOfMonth(this._date, -1);
      return this._date;
    },

    nextWeek(): UniversalDate {
      return this._addDays(7);
    },

    previousWeek(): UniversalDate {
      return this._addDays(-7);
    },

    _addDays(days: number): UniversalDate {
      this._date.setHours(NOON);
      this._date.setDate(this._date.getDate() + days);
      return this._date;
    },

    /** Such as "Tue Jan 03 2017": the form in which the calendars exchange days. */
    toDateString(): string {
      return this._date.getJSDate().toDateString();
    },
  },
);

function firstOfMonth(date: UniversalDate, monthsLater: number): UniversalDate {
  const first = new UniversalDate(date);
  first.setMonth(first.getMonth() + monthsLater, 1);
  first.setHours(NOON, 0, 0, 0);
  return first;
}

/** One day of the calendars, held at noon. */
const CalendarDate = Object.assign(dateClass, {
  _regExpToDateString: new RegExp(`^(?:mon|tue|wed|thu|fri|sat|sun) (${MONTHS.join("|")}) (\\d{1,2}) (\\d{4})$`, "i"),

  createDate: (year: number, month: number, day: number): UniversalDate =>
    new UniversalDate(new Date(year, month, day, NOON)),

  getMonthFromString: (text: string): number => MONTHS.indexOf(text.toLowerCase()),

  /** @param strict Throws for a text of another form, which is otherwise left to the browser to read. */
  parseFromToDateString(text: string, strict?: boolean): UniversalDate {
    const [, month, day, year] = CalendarDate._regExpToDateString.exec(text) ?? [];
    if (month) return CalendarDate.createDate(Number(year), CalendarDate.getMonthFromString(month), Number(day));
    log.warning(`The provided string does not match the toDateString format: ${text}`);
    if (strict === true) throw new Error(`Unparseable string provided: ${text}`);
    return new UniversalDate(Date.parse(text));
  },

  getNextMonth: (date: UniversalDate): UniversalDate => firstOfMonth(date, 1),
  getPreviousMonth: (date: UniversalDate): UniversalDate => firstOfMonth(date, -1),
});

declare global {
  interface VekTypes {
    "vek.me.CalendarDate": CalendarDate;
  }
}

export default CalendarDate;
