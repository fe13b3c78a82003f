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

/** The tabular civil calendar: 11 leap years in 30. */
const civilHijri = arithmetic(
  gregorianDay(622, 6, 19),
  (year) => (year - 1) * 354 + Math.floor((3 + 11 * year) / 30),
  (month) => Math.ceil(29.5 * month),
);

/** The months of Umm al-Qura, Saudi Arabia's calendar, which no rule gives but which platforms know. */
function createUmmAlQura(): Calendar {
  const firstDays = new Map<number, number>();
  let platform: Intl.DateTimeFormat | undefined;
  /** @param count Of months since the first one of the first year. */
  const firstDayOf = (count: number) => {
    let first = firstDays.get(count);
    if (first === undefined) {
      // The two calendars are a few days apart at most, so this day is in the wanted month of both.
      const middle = civilHijri.toDayNumber({ era: 0, year: 1, month: count, day: 15 });
      platform ??= new Intl.DateTimeFormat("en-u-ca-islamic-umalqura-nu-latn", { timeZone: "UTC", day: "numeric" });
      first = middle - Number(platform.format(middle * DAY)) + 1;
      firstDays.set(count, first);
    }
    return first;
  };
  return {
    toFields(dayNumber) {
      const near = civilHijri.toFields(dayNumber);
      let count = (near.year - 1) * 12 + near.month + 1;
      while (firstDayOf(count) > dayNumber) count--;
      const year = Math.floor(count / 12) + 1;
      return { era: 0, year, month: count - (year - 1) * 12, day: dayNumber - firstDayOf(count) + 1 };
    },
    toDayNumber: ({ year, month, day }) => firstDayOf((year - 1) * 12 + month) + day - 1,
  };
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
  Islamic: createUmmAlQura(),
  /** 8 leap years in 33. */
  Persian: arithmetic(
    gregorianDay(622, 2, 21),
    (year) => (year - 1) * 365 + Math.floor((8 * year + 21) / 33),
    (month) => 30 * month + Math.min(month, 6),
  ),
};

export default calendars;
