import Configuration from "vek/ui/core/Configuration";
import DateFormat, { type DateFormatOptions } from "vek/ui/core/format/DateFormat";
import LanguageLocale from "vek/ui/core/Locale";
import type Locale from "../config/Locale";

/** How the labels of an interval are written. The first two are named the other way round than in a date format. */
export interface LabelFormat extends Pick<DateFormatOptions, "style" | "calendarType"> {
  /** A fixed pattern such as "dd.MM.". */
  format?: string;
  /** A skeleton such as "MMMd", which the language turns into a pattern. */
  pattern?: string;
  locale?: string;
}

const HOUR = 3_600_000;

/** The timestamps that have been read: each frame of a scrolling chart asks for the same ones many times. */
const times = new Map<string, number>();
const MOST_REMEMBERED = 10_000;

function parse(timestamp: string): number {
  const field = (start: number, length = 2) => Number(timestamp.slice(start, start + length));
  const month = /\d/.test(timestamp.charAt(4)) ? Number.parseInt(timestamp.slice(4, 6), 10) : Number.NaN;
  const time = Date.UTC(field(0, 4), month - 1, field(6), field(8), field(10), field(12));
  if (!Number.isNaN(time)) return time;
  // A clock time without a zone would be taken as the browser's.
  return Date.parse(/T[\d:.,]+$/.test(timestamp) ? `${timestamp}Z` : timestamp);
}

const twoDigits = (value: number) => String(value).padStart(2, "0");

/**
 * Timestamps: texts of the form YYYYMMDDhhmmss, in UTC. A date made of one is that moment, and has the timestamp's fields
 * as its UTC fields: the local ones differ with the browser's zone, and lack an hour when its clocks go forward.
 */
export default class Format {
  static readonly _oDefaultDateTimeFormat = DateFormat.getDateTimeInstance({ UTC: true });

  constructor() {
    throw new Error();
  }

  /** Dates pass unchanged. A text that is no timestamp is read as an ISO date. */
  static ketraTimestampToDate(timestamp: unknown): Date | null {
    if (timestamp instanceof Date) return timestamp;
    if (typeof timestamp !== "string") return null;
    let time = times.get(timestamp);
    if (time === undefined) {
      if (times.size >= MOST_REMEMBERED) times.clear();
      time = parse(timestamp);
      times.set(timestamp, time);
    }
    return new Date(time);
  }

  /** Takes nothing but fourteen digits. */
  static readStrictly(timestamp: string | null | undefined): Date | null {
    return /^\d{14}$/.test(timestamp ?? "") ? Format.ketraTimestampToDate(timestamp) : null;
  }

  static dateToKetraTimestamp(date: Date): string {
    const clock = [date.getUTCHours(), date.getUTCMinutes(), date.getUTCSeconds()];
    return date.getUTCFullYear() + [date.getUTCMonth() + 1, date.getUTCDate(), ...clock].map(twoDigits).join("");
  }

  /** For setters that take both: only a date is converted. */
  static toTimestamp<Other>(time: Date | Other): string | Other {
    return time instanceof Date ? Format.dateToKetraTimestamp(time) : time;
  }

  static ketraTimestampToTimeLabel(timestamp: string | Date, locale?: Locale | null): string {
    return Format._oDefaultDateTimeFormat.format(Format._convertUTCToLocalTime(timestamp, locale));
  }

  /** Seconds east of UTC, where the locale tells them. */
  static getZoneOffset(locale?: Locale | null): number | undefined {
    const digits = locale?.getUtcdiff();
    if (!locale || !digits) return undefined;
    const seconds = Number(digits.slice(0, 2)) * 3600 + Number(digits.slice(2, 4)) * 60 + Number(digits.slice(4, 6));
    return locale.getUtcsign() === "-" ? -seconds : seconds;
  }

  /** The time in the locale's zone, daylight saving included, as UTC fields. */
  static _convertUTCToLocalTime(timestamp: string | Date, locale?: Locale | null): Date {
    const read = (value: unknown) => Format.ketraTimestampToDate(value)?.getTime() ?? Number.NaN;
    let time = read(timestamp) + (Format.getZoneOffset(locale) ?? 0) * 1000;
    for (const horizon of locale?.getDstHorizons() ?? []) {
      if (time >= read(horizon.getStartTime()) && time <= read(horizon.getEndTime())) time += HOUR;
    }
    return new Date(time);
  }

  static creatTimeLabel(interval: LabelFormat, date: Date): string {
    return Format.createLabelFormat(interval).format(date);
  }

  /** For many labels of one interval. */
  static createLabelFormat({ format, pattern, style, calendarType, locale }: LabelFormat): DateFormat {
    const language = new LanguageLocale(locale || Configuration.current.getLanguage().toLowerCase());
    return DateFormat.getDateTimeInstance(
      { pattern: format, format: pattern, style, calendarType, UTC: true },
      language,
    );
  }
}
