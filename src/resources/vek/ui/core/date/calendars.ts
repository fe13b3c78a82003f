/** A day in some calendar. The month counts from 0; a month or day beyond its range rolls over. */
export interface DayFields {
  era: number;
  year: number;
  month: number;
  day: number;
}

/** Converts between a calendar's fields and the number of days since 1 January 1970. */
export interface Calendar {
  toFields(dayNumber: number): DayFields;
  toDayNumber(fields: DayFields): number;
}

export type CalendarName = keyof typeof calendars;

const DAY = 86_400_000;

const gregorianDay = (year: number, month: number, day: number) => new Date(0).setUTCFullYear(year, month, day) / DAY;

/** Years before 1 go on with 0 and below, as those of platform dates do; their era is 0. */
const Gregorian: Calendar = {
  toFields(dayNumber) {
    const date = new Date(dayNumber * DAY);
    const year = date.getUTCFullYear();
    return { era: year > 0 ? 1 : 0, year, month: date.getUTCMonth(), day: date.getUTCDate() };
  },
  toDayNumber: ({ year, month, day }) => gregorianDay(year, month, day),
};

/** Gregorian months, with years counted in eras; each era is given by its first day. */
function countedInEras(starts: [year: number, month: number, day: number][]): Calendar {
  const firstDays = starts.map((start) => gregorianDay(...start));
  return {
    toFields(dayNumber) {
      const fields = Gregorian.toFields(dayNumber);
      const era = Math.max(
        0,
        firstDays.findLastIndex((first) => first <= dayNumber),
      );
      return { ...fields, era, year: fields.year - starts[era][0] + 1 };
    },
    toDayNumber: ({ era, year, month, day }) => gregorianDay(starts[era][0] + year - 1, month, day),
  };
}

/** A calendar of twelve months, given by the days that lie before each year and each month. */
function arithmetic(epoch: number, beforeYear: (year: number) => number, beforeMonth: (month: number) => number) {
  const meanYear = beforeYear(991) / 990;
  const calendar: Calendar = {
    toFields(dayNumber) {
      const days = dayNumber - epoch;
      let year = Math.floor(days / meanYear) + 2;
      while (beforeYear(year) > days) year--;
      const dayOfYear = days - beforeYear(year);
      let month = 11;
      while (beforeMonth(month) > dayOfYear) month--;
      return { era: 0, year, month, day: dayOfYear - beforeMonth(month) + 1 };
    },
    toDayNumber({ year, month, day }) {
      const extraYears = Math.floor(month / 12);
      return epoch + beforeYear(year + extraYears) + beforeMonth(month - 12 * extraYears) + day - 1;
    },
  };
  return calendar;
}

const calendars = {
  Gregorian,
  Buddhist: countedInEras([[-542, 0, 1]]),
  Japanese: countedInEras([
    [1868, 8, 8],
    [1912, 6, 30],
    [1926, 11, 25],
    [1989, 0, 8],
    [2019, 4, 1],
  ]),
  /** The tabular civil calendar: 11 leap years in 30. */
  Islamic: arithmetic(
    gregorianDay(622, 6, 19),
    (year) => (year - 1) * 354 + Math.floor((3 + 11 * year) / 30),
    (month) => Math.ceil(29.5 * month),
  ),
  /** 8 leap years in 33. */
  Persian: arithmetic(
    gregorianDay(622, 2, 21),
    (year) => (year - 1) * 365 + Math.floor((8 * year + 21) / 33),
    (month) => 30 * month + Math.min(month, 6),
  ),
};

export default calendars;
