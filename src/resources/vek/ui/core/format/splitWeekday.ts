import type LocaleData from "../LocaleData";
import foldName from "./foldName";

/** "Fr 09.04.2027", "Friday, April 9" and, in Japan, "4/9(金)". */
const FORMS = [
  /^\s*(?<name>[^,،]+)[,،]\s*(?<rest>.+)$/s,
  /^\s*(?<name>\S+)\s+(?<rest>.+)$/s,
  /^(?<rest>[^(]+)\((?<name>[^()]+)\)\s*$/,
];

/** Parts the weekday, from 0 for Sunday, from a day, as mail programs write it. */
export default function splitWeekday(text: string, localeData: LocaleData): [rest: string, weekday?: number] {
  const names = (["wide", "abbreviated"] as const).map((width) => localeData.getDays(width).map(foldName));
  for (const form of FORMS) {
    const { name = "", rest = "" } = form.exec(text)?.groups ?? {};
    const typed = foldName(name.trim());
    const weekday = names.map((known) => known.indexOf(typed)).find((found) => found >= 0);
    if (weekday !== undefined) return [rest, weekday];
  }
  return [text];
}
