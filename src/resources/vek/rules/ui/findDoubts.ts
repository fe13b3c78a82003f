import DateFormat from "vek/ui/core/format/DateFormat";
import askLanguage from "./askLanguage";
import getText from "./getText";
import numberSamples from "./numberSamples";

const QUOTED = /'(?:\\.|[^'\\])*'?/g;
/** "10.000" is ten, whoever reads it. */
const GROUPED = /(?<![\w.])[1-9]\d{0,2}\.\d{3}(?![\w.])/g;
/** In a list "1,5" is one and five, and "10,000" is ten and nought. Without a blank, "1,2,3" can only be a list. */
const WITH_COMMA = /(?<![\w.]|\d,)\d+,\d+(?![\w.]|,\d)/g;
const DATE = /^'(\d\d?)[-/.](\d\d?)[-/.](\d{4})\b/;
const DAY = /'\d\d?[-/.]\d\d?[-/.]\d{4}'|\b(?:today|tomorrow|yesterday)\b/i;
/** '01/02/2027' is in February, whoever reads it. With points nearly everybody means that. */
const SLASHED = /^'(0?[1-9]|1[0-2])([-/])(0?[1-9]|1[0-2])\2(\d{4})\b/;
/** Such a text may compare all that stands before the sign; the language knows whether it does. */
const COMPARED = /\b(?:and|or)\b[\s\S]*(?:=|is\s+equal\s+to)\s*(?:true|false|:)/i;
/** Spreadsheets have "0-5" for what lies between. */
const DIFFERENCE = /^(\d+(?:\.\d+)?)\s*-\s*(\d+(?:\.\d+)?)$/;
/** As accountants write what is negative. Behind "exists in" it is a list. */
const IN_BRACKETS = /^\(\s*(\d+(?:\.\d+)?)\s*\)$/;
const LISTING = /\bin\s*$/i;
const VALUE = String.raw`(-?\s*\d+(?:\.\d+)?|'[^']*')`;
/** Quoted texts may speak of a range, too. Behind a value there can be more of it, such as "* 2" or "weeks". */
const RANGE = new RegExp(
  String.raw`\bbetween\s+${VALUE}\s+(?:and|to)\s+${VALUE}(?=\s*(?:$|[);]|(?:and|or|is)\b))|${QUOTED.source}`,
  "gi",
);
const MOMENT = /^'(?:(\d\d?)[-/.](\d\d?)[-/.](\d{4})[ T]?)?(?:(\d\d?):(\d\d):(\d\d))?'$/;

/**
 * What is valid, but may well mean something else than its writer thinks.
 * @param head What stands before the text, and is read with it.
 */
export default function findDoubts(control: Parameters<typeof askLanguage>[0], entry: string, head = ""): string[] {
  const expression = head + entry;
  const text = expression.replace(QUOTED, "''");
  const literals = expression.match(QUOTED) ?? [];
  const doubts = [
    ...findSum(entry.trim(), head),
    ...(text.match(GROUPED) ?? []).flatMap(findThousands),
    ...(text.match(WITH_COMMA) ?? []).flatMap(findOneNumber),
    ...literals.flatMap(findMissingDay),
    ...literals.flatMap(findOtherDay),
    ...[...expression.matchAll(RANGE)].flatMap(findEmptyRange),
  ];
  if (DAY.test(expression) && askLanguage(control, (it) => it._misreadsDays(expression)))
    doubts.push(getText("dayWithoutHours"));
  const comparesAll = COMPARED.test(text) && askLanguage(control, (it) => it._getGrouping(expression))?.comparesAll;
  if (comparesAll) doubts.push(getText("comparesAll"));
  return [...new Set(doubts)];
}

function findSum(entry: string, head: string): string[] {
  const [, from, to] = DIFFERENCE.exec(entry) ?? [];
  if (from) return [getText("difference", [entry, from, to])];
  const [, number] = (!LISTING.test(head) && IN_BRACKETS.exec(entry)) || [];
  return number ? [getText("numberInBrackets", [entry, number])] : [];
}

const findThousands = (number: string): string[] =>
  numberSamples().some((sample) => sample.startsWith("100."))
    ? [getText("groupedNumber", [number, number.replace(".", "")])]
    : [];

/** Where people may have meant one number by two. */
function findOneNumber(numbers: string): string[] {
  const isGrouped = numberSamples()[0].startsWith("100,") && /^[1-9]\d{0,2},\d{3}$/.test(numbers);
  if (!isGrouped && !numberSamples().some((sample) => sample.endsWith(",5"))) return [];
  return [getText("twoNumbers", [numbers, numbers.replace(",", isGrouped ? "" : ".")])];
}

/** The language takes a 31st of November. */
function findMissingDay(literal: string): string[] {
  const [, day, month, year] = DATE.exec(literal) ?? [];
  const isKnown = !day || new Date(Number(year), Number(month) - 1, Number(day)).getDate() === Number(day);
  return isKnown ? [] : [getText("noSuchDay", [literal.replaceAll("'", "")])];
}

/** For those who have the month first. */
function findOtherDay(literal: string): string[] {
  const [, day, , month, year] = SLASHED.exec(literal) ?? [];
  if (!day || Number(day) === Number(month)) return [];
  const { pattern } = DateFormat.getDateInstance({ style: "short" }).oFormatOptions;
  if (!/^M.*d/.test(pattern)) return [];
  const meant = new Date(Number(year), Number(month) - 1, Number(day));
  return [
    getText("dayFirst", [literal.replaceAll("'", ""), DateFormat.getDateInstance({ style: "long" }).format(meant)]),
  ];
}

function findEmptyRange([, from = "", to = ""]: RegExpExecArray): string[] {
  return placeOf(from) > placeOf(to) ? [getText("emptyRange", [from, to])] : [];
}

/** Of a number, a day or a time among its like. */
function placeOf(value: string): number {
  if (!value.startsWith("'")) return Number(value.replace(/\s/g, ""));
  const [text, day = 1, month = 1, year = 2000, ...clock] = MOMENT.exec(value) ?? [];
  const [hours, minutes, seconds] = clock.map((part) => Number(part ?? 0));
  return text ? Date.UTC(Number(year), Number(month) - 1, Number(day), hours, minutes, seconds) : Number.NaN;
}
