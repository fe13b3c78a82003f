import type { Setting } from "./dateFields";
import type { DateValues } from "./toDate";
import withoutTimeWords from "./withoutTimeWords";

/** "14.01.27" is a day, and "22 14:30" a year before a time. */
const DIGITS = /^(\d\d?)(?:\s*:\s*(\d\d)\s*:\s*(\d\d)|(\d\d)(\d\d)|(?:\s*[:.,h]\s*|\s+)?(\d\d)?)$/;

/** Known in all languages. */
const COMMON = Object.entries({ "a.m.": 0, "p.m.": 1, am: 0, pm: 1, a: 0, p: 1 });

/** A time of day as people type it: "14:30", "14.30 Uhr", "1430", "9" or "2:30 pm". Nothing for another text. */
export default function typedTime(text: string, { localeData }: Setting): DateValues | undefined {
  const typed = tidy(withoutTimeWords(withColons(text), localeData));
  const names = (["wide", "abbreviated", "narrow"] as const).flatMap((width) =>
    localeData.getDayPeriods(width).map((name, period) => [tidy(name), period] as const),
  );
  // Italian has "m." for the morning.
  const known = [...names, ...COMMON].sort(([a], [b]) => b.length - a.length);
  const [name, period] = known.find(([name]) => typed.startsWith(name) || typed.endsWith(name)) ?? [""];
  const digits = typed.startsWith(name) ? typed.slice(name.length) : typed.slice(0, -name.length);
  const groups = DIGITS.exec(digits.trim())?.slice(1);
  if (!groups) return undefined;
  const [hours, minutes = 0, seconds = 0] = groups.filter((group) => group !== undefined).map(Number);
  if (period === undefined) return { hours, minutes, seconds };
  return hours >= 1 && hours <= 12 ? { halfDayHours: hours % 12, period, minutes, seconds } : undefined;
}

/** "14時30分" is "14:30". */
const withColons = (text: string) =>
  text.replace(/(?<=\d)\s*[時时點点시分분]\s*(?=\d)/g, ":").replace(/(?<=\d)\s*[時时點点시分분秒초]/g, "");

const tidy = (text: string) => text.toLowerCase().replace(/\s+/g, " ");
