// Quoted dates, times and timestamps, and the form in which the database takes them.
const DAY = "(?:0?[1-9]|[12]\\d|3[01])";
const MONTH = "(?:0?[1-9]|1[0-2])";
const YEAR = "(?:19|20)\\d\\d";
const CLOCK = "(?:[01]?\\d|2[0-3]):[0-5]\\d:[0-5]\\d";

const DateFormatEnum = { MMDDYYYY: "MMDDYYYY", DDMMYYYY: "DDMMYYYY", YYYYMMDD: "YYYYMMDD" };
const TimeFormatEnum = { HHMISS: "HHMISS", HHMISSAMPM: "HHMISSAMPM" };

const FIELDS: Record<string, string[]> = {
  [DateFormatEnum.MMDDYYYY]: [MONTH, DAY, YEAR],
  [DateFormatEnum.DDMMYYYY]: [DAY, MONTH, YEAR],
  [DateFormatEnum.YYYYMMDD]: [YEAR, MONTH, DAY],
};

const date = (format: string) => FIELDS[format].join("[-/.]");
const time = (format: string) => `${CLOCK}Z?${format === TimeFormatEnum.HHMISSAMPM ? " +[AP]M" : ""}`;

const dateLiterals = {
  DateFormatEnum,
  TimeFormatEnum,

  /** The calendar is not asked: there is a 31st of February. */
  isDateString: (text: string, dateFormat: string): boolean => matches(text, () => date(dateFormat)),
  isTimeString: (text: string, timeFormat: string): boolean => matches(text, () => `T?${time(timeFormat)}`),
  isTimestampString: (text: string, dateFormat: string, timeFormat: string): boolean =>
    matches(text, () => `${date(dateFormat)}[ T]${time(timeFormat)}`),

  /** '1.2.2016' becomes '2016-02-01 00:00:00.000000'. A date has no time format, a time no date format. */
  buildKelvoDateString(text: string, dateFormat: string, timeFormat: string): string {
    const pieces = text
      .replace(/['Z]/g, "")
      .replace(/^T/, "")
      .split(/[-./T ]/);
    const fields = FIELDS[dateFormat];
    const field = (name: string, width: number) => dateLiterals.zeroPad(pieces[fields.indexOf(name)], width);
    const day = fields ? `${field(YEAR, 4)}-${field(MONTH, 2)}-${field(DAY, 2)} ` : "";
    const rest = pieces.slice(fields ? 3 : 0);
    if (timeFormat === TimeFormatEnum.HHMISSAMPM)
      return `'${day}${dateLiterals.convertTo24Hour(rest.join(" "))}.000000'`;
    return `'${day}${timeFormat === TimeFormatEnum.HHMISS ? rest[0] : "00:00:00"}.000000'`;
  },

  zeroPad: (value: string | number, width: number): string => String(value).padStart(width, "0"),

  /** "1:30:00 PM" becomes "13:30:00". */
  convertTo24Hour(text: string): string {
    const [, hour, rest, marker] = text.match(/^(\d+)(\S*) +([AP])M$/) ?? [];
    if (!marker) return text;
    const hours = Number(hour) > 12 ? hour : (Number(hour) % 12) + (marker === "P" ? 12 : 0);
    return dateLiterals.zeroPad(hours, 2) + rest;
  },
};

function matches(text: string, pattern: () => string): boolean {
  // Most quoted texts are told apart by their first character.
  return /^'*[T\d]/.test(text) && new RegExp(`^${pattern()}$`).test(text.replaceAll("'", ""));
}

export default dateLiterals;
