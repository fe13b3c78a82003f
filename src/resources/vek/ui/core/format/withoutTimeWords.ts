import type LocaleData from "../LocaleData";
import splitPattern from "./splitPattern";

/** The text without the words that the locale writes beside a time of day, as in "um 9:30 Uhr". */
export default function withoutTimeWords(text: string, localeData: LocaleData): string {
  if (!/\p{L}/u.test(text)) return text.trim();
  const patterns = [localeData.getCombinedDateTimePattern("long", "short"), localeData.getCustomDateTimePattern("H")];
  const texts = patterns.flatMap(splitPattern).map((part) => ("text" in part ? part.text.toLowerCase() : ""));
  const words = texts.flatMap((between) => between.match(/\p{L}+/gu) ?? []);
  const parts = text.trim().split(/(\s+)/);
  // "12:30 a" and "12:30 a. m." are half past midnight, and "a las 12:30" is half past noon.
  const isHalfOfDay = (part: string, index: number) => /^a\.?$/i.test(part) && (part.length > 1 || !parts[index + 1]);
  return parts
    .filter((part, index) => isHalfOfDay(part, index) || !words.includes(part.toLowerCase().replace(/\.$/, "")))
    .join("")
    .trim();
}
