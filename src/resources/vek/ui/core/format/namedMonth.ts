import LocaleData from "../LocaleData";
import type { Setting } from "./dateFields";
import digitGroups from "./digitGroups";
import foldName from "./foldName";
import type { DateValues } from "./toDate";

const WORD = /\p{L}[\p{L}\p{M}]*\.?/gu;
/** Two days, as in "Jan 14-20" and "14./15. Jan". In "Jan-14-27" the dash parts all. */
const SEVERAL_DAYS = /(?<!\p{L}\.?[-/]|\d)\d\d?\.?\s*[-/\u2010-\u2015\u2212]\s*\d\d?(?!\d)/u;
/** Of a name that is cut short in its own way, such as "Sept". */
const LEAST = 3;

/** Days such as "8 Jan 2027", "Jan 8" or "8-jan-27", which the locale may write otherwise. */
const namedMonth = {
  read(text: string, setting: Setting, hasYearFirst: boolean): DateValues | undefined {
    const [word, other] = text.match(WORD) ?? [];
    const month = word && !other ? monthOf(word, setting) : undefined;
    if (month === undefined || SEVERAL_DAYS.test(text)) return undefined;
    const groups = digitGroups.split(
      text
        .replace(word as string, " ")
        .replace(/^[\s.,/-]+|[\s.,/-]+$/g, "")
        .replace(/[\s.,/-]+/g, " "),
    );
    if (!groups) return undefined;
    const order = groups.length === 1 ? "d" : groups[0].length > 2 ? "yd" : "dy";
    // "27 Jan 8" is a day of two different years.
    if (order === "dy" && hasYearFirst && groups[1].length <= 2) return undefined;
    const values = digitGroups.read(groups, order, setting);
    return values && { ...values, month };
  },
};

/** Nothing unless the word is, or begins, the name of one month alone. */
function monthOf(word: string, { localeData, calendarType }: Setting): number | undefined {
  const typed = foldName(word);
  const lists = (["abbreviated", "wide"] as const).flatMap((width) => [
    localeData.getMonths(width, calendarType),
    localeData.getMonthsStandAlone(width, calendarType),
  ]);
  const find = (fits: (name: string) => boolean) => [
    ...new Set(lists.flatMap((names) => names.flatMap((name, month) => (fits(foldName(name)) ? month : [])))),
  ];
  const exact = find((name) => name === typed);
  const found = exact.length || typed.length < LEAST ? exact : find((name) => name.startsWith(typed));
  if (found.length !== 1) return undefined;
  // "Mar" begins the Finnish November, but was probably copied from an English text.
  const english = calendarType === "Gregorian" ? LocaleData.getInstance("en").getMonths("abbreviated") : [];
  const meant = english.findIndex((name) => foldName(name) === typed);
  return exact.length || meant < 0 || meant === found[0] ? found[0] : undefined;
}

export default namedMonth;
