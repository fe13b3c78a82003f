/*
 * Feeds written times into a time mask, without drawing a field, and reads back the time that it
 * holds. One test writes five times in each language on up to four clocks and enters every text
 * into the mask of every clock; the other takes single texts with known results. Both rely on
 * type, which plays the browser's part.
 */
import TimeMask from "vek/m/mask/TimeMask";
import DateFormat from "vek/ui/core/format/DateFormat";
import Locale from "vek/ui/core/Locale";
import { expect, test } from "vitest";

const LANGUAGES =
  "ar bg ca cs da de el en en-GB es et fa fi fr he hi hr hu id it ja kk ko lt lv ms nb nl pl pt ro ru sk sl sr sv th tr uk vi zh zh-Hant";

/** Types a text into an empty mask, letter by letter, and gives the time that it then holds. */
function type(text: string, pattern: string, locale: Locale, size = 1): string {
  const mask = TimeMask.create(pattern, "_", locale) as TimeMask;
  let caret: number | undefined = 0;
  // Size 1 stands for typing; the length of the whole text makes it one piece, as in a paste.
  for (let start = 0; start < text.length; start += size) {
    const [shown, data] = [mask.toString(), text.slice(start, start + size)];
    const edited = shown.slice(0, caret) + data + shown.slice(caret);
    // The mask gets the text as the browser would have edited it and answers with the cursor for
    // the next piece. With undefined it refuses, and the rest is not tried.
    caret = mask.follow(edited, caret + data.length, { data, inputType: "insertText" });
    if (caret === undefined) return "refused";
  }
  const date = DateFormat.getTimeInstance({ pattern, strictParsing: true }, locale).parse(mask.complete());
  return date ? `${date.getHours()}:${String(date.getMinutes()).padStart(2, "0")}` : `not read: ${mask}`;
}

test.each(LANGUAGES.split(" "))("in %s a time is read as the field itself writes it, on every clock", (language) => {
  const locale = new Locale(language);
  const own: string = DateFormat.getTimeInstance({ style: "short" }, locale).oFormatOptions.pattern;
  // The set drops the language's own pattern if it is one of the other three.
  const patterns = [...new Set([own, "h:mm a", "a h:mm", "HH:mm"])];
  // Misread texts are collected, so that one run shows them all.
  const misread: string[] = [];
  for (const time of ["0:15", "9:05", "12:30", "14:30", "23:00"]) {
    const date = new Date(2027, 0, 14, ...(time.split(":").map(Number) as [number, number]));
    for (const written of patterns) {
      const text = DateFormat.getTimeInstance({ pattern: written }, locale).format(date);
      for (const pattern of patterns) {
        for (const [way, size] of [
          ["typed", 1],
          ["pasted", text.length],
        ] as const) {
          const found = type(text, pattern, locale, size);
          if (found !== time) misread.push(`"${text}", ${way} for ${pattern}: ${found}`);
        }
      }
    }
  }
  expect(misread).toEqual([]);
});

test.each([
  ["en", "2pm", "14:00"],
  ["en", "2am", "2:00"],
  ["en", "12am", "0:00"],
  ["zh", "下午2:30", "14:30"],
  ["ja", "午後2:30", "14:30"],
  ["ja", "14時", "14:00"],
  ["ko", "오후 2:30", "14:30"],
  ["ko", "오후 2시", "14:00"],
  ["hu", "du. 2:30", "14:30"],
  ["ms", "2:30 PG", "2:30"],
  ["sl", "2:30 pop.", "14:30"],
])("in %s, '%s' is a time on a clock of 24 hours", (language, text, time) => {
  const locale = new Locale(language);
  expect([1, text.length].map((size) => type(text, "HH:mm", locale, size))).toEqual([time, time]);
});
