import UniversalDate from "vek/ui/core/date/UniversalDate";
import DateFormat, { type DateFormatOptions } from "vek/ui/core/format/DateFormat";
import Locale from "vek/ui/core/Locale";
import { expect, test } from "vitest";

const create = (locale: string, options: DateFormatOptions) =>
  DateFormat.getDateTimeInstance(options, new Locale(locale));
const NEW_YEAR = new Date(2021, 0, 1, 0, 5, 9, 40);

test.each<[string, DateFormatOptions, string]>([
  ["en-US", {}, "Jan 1, 2021, 12:05:09 AM"],
  ["en-US", { style: "long/short" }, "January 1, 2021 at 12:05 AM"],
  ["de-DE", { style: "short" }, "01.01.21, 00:05"],
  ["ru", { pattern: "LLLL, d MMMM" }, "январь, 1 января"],
  ["de", { pattern: "YYYY-'W'ww" }, "2020-W53"],
  ["en-US", { pattern: "YYYY-'W'ww" }, "2021-W01"],
  ["en", { pattern: "k 'o''clock' S SSSS QQQ" }, "24 o'clock 0 0400 Q1"],
  ["de", { format: "yMMMMd" }, "1. Januar 2021"],
  ["ja", { pattern: "Gy年M月", calendarType: "Japanese" }, "令和3年1月"],
  ["ja", { format: "yMMM", calendarType: "Japanese" }, "令和3年1月"],
  ["en", { format: "y", calendarType: "Japanese" }, "3 Reiwa"],
  ["da", { style: "short", calendarType: "Japanese" }, "1/1/3 Reiwa, 00.05"],
  ["xx-YY", { pattern: "EEE" }, "Fri"],
])("%s with %j writes %s", (locale, options, text) => {
  expect(create(locale, options).format(NEW_YEAR)).toBe(text);
});

test.each(["d MMM y", "dd.MM.yy"])("in %s no year is read back as another century's", (pattern) => {
  const format = create("en", { pattern });
  for (const year of ["0020", "0202", "1850", "1950", "2020", "2090"]) {
    const date = new Date(`${year}-03-01T00:00`);
    expect(format.parse(format.format(date))).toEqual(date);
  }
  expect(create("en", { pattern: "yyMMdd" }).format(new Date(1950, 0, 1))).toBe("500101");
});

test("every style of a locale and calendar reads what it wrote", () => {
  const date = new Date(2024, 1, 29, 12, 30);
  for (const locale of ["en", "ar", "cs", "de", "es", "fi", "hu", "ja", "ko", "nb", "pl", "ru", "th", "zh-TW"]) {
    for (const calendarType of ["Gregorian", "Islamic", "Persian", "Buddhist", "Japanese"] as const) {
      for (const style of ["short", "medium", "long", "full"]) {
        const format = create(locale, { style, calendarType, strictParsing: true });
        const text = format.format(date);
        expect(format.parse(text), `${locale} ${calendarType} ${text}`).toEqual(date);
      }
    }
  }
});

test.each<[DateFormatOptions, string, string | null]>([
  [{ pattern: "yyyyMMdd" }, "00010203", "0001-02-03T00:00"],
  [{ pattern: "d.M.y" }, " 30. 2.23", "2023-03-02T00:00"],
  [{ pattern: "d.M.y", strictParsing: true }, "30.2.2023", null],
  [{ pattern: "d.M.y" }, "1.2.2023x", null],
  [{ pattern: "MMM y" }, "december 2020", "2020-12-01T00:00"],
  [{ pattern: "h:mm a" }, "12:30am", "1970-01-01T00:30"],
  [{ pattern: "h:mm a", strictParsing: true }, "13:30 PM", null],
  [{ pattern: "HH:mmX" }, "10:00+05:30", "1970-01-01T04:30"],
  [{ style: "medium" }, "2020-03-04 05:06", "2020-03-04T05:06"],
])("%j reads '%s' as %s", (options, text, expected) => {
  expect(create("en", options).parse(text, true)?.toISOString().slice(0, 16) ?? null).toBe(expected);
});

test("near days are written and read as distances, far ones as dates", () => {
  const format = DateFormat.getDateInstance({ relative: true }, new Locale("en"));
  const now = new Date();
  const inDays = (days: number) => new Date(now.getFullYear(), now.getMonth(), now.getDate() + days);
  expect([-1, 0, 3].map((days) => format.format(inDays(days)))).toEqual(["yesterday", "today", "in 3 days"]);
  expect(format.parse("3 days ago")).toEqual(inDays(-3));
  expect(format.format(NEW_YEAR)).toBe("Jan 1, 2021");
});

test.each([
  ["Islamic", "islamic-umalqura"],
  ["Persian", "persian"],
  ["Buddhist", "buddhist"],
  ["Japanese", "japanese"],
] as const)("the %s calendar agrees with the platform's, both ways", (calendarType, calendar) => {
  const platform = new Intl.DateTimeFormat("en", { calendar, timeZone: "UTC" });
  for (let time = Date.UTC(1920, 0, 1); time < Date.UTC(2100, 0, 1); time += 97 * 86_400_000) {
    const date = UniversalDate.getInstance(new Date(time), calendarType);
    const [month, day, year] = [date.getUTCMonth(), date.getUTCDate(), date.getUTCFullYear()];
    expect(`${month + 1}/${day}/${year}`).toBe(platform.format(time).split(" ")[0]);
    expect(date.setUTCFullYear(year + 1, month - 12, day)).toBe(time);
  }
});

test.each([
  ["fi", "5. tammikuuta 2027"],
  ["cs", "5. ledna 2027"],
])("the format yMMMMEEEEd names the month in %s", (language, text) => {
  const format = DateFormat.getDateInstance({ format: "yMMMMEEEEd" }, new Locale(language));
  expect(format.format(new Date(2027, 0, 5))).toContain(text);
});
