import type LocaleData from "../LocaleData";

/** Parts the weekday, from 0 for Sunday, from a text such as "Fr 09.04.2027", as mail programs write it. */
export default function splitWeekday(text: string, localeData: LocaleData): [rest: string, weekday?: number] {
  const [whole = "", name] = /^\s*(\p{L}+)\.?,?\s+(?=\d)/u.exec(text) ?? [];
  if (!name) return [text];
  const isName = (known: string) => known.toLowerCase().replace(/\.$/, "") === name.toLowerCase();
  const weekdays = (["wide", "abbreviated"] as const).map((width) => localeData.getDays(width).findIndex(isName));
  const weekday = weekdays.find((found) => found >= 0);
  return weekday === undefined ? [text] : [text.slice(whole.length), weekday];
}
