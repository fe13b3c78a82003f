import type LocaleData from "../LocaleData";
import splitPattern from "./splitPattern";

/** The text without the words that the locale writes beside a time of day, as in "um 9:30 Uhr". */
export default function withoutTimeWords(text: string, localeData: LocaleData): string {
  const patterns = [localeData.getCombinedDateTimePattern("long", "short"), localeData.getCustomDateTimePattern("H")];
  const texts = patterns.flatMap(splitPattern).map((part) => ("text" in part ? part.text.toLowerCase() : ""));
  const words = texts.flatMap((between) => between.match(/\p{L}+/gu) ?? []);
  // "12:30 a" is half past midnight.
  const isWord = (part: string) => part !== "a" && words.includes(part.toLowerCase().replace(/\.$/, ""));
  const parts = text.split(/(\s+)/);
  return parts
    .filter((part) => !isWord(part))
    .join("")
    .trim();
}
