import DateFormat from "vek/ui/core/format/DateFormat";
import NumberFormat from "vek/ui/core/format/NumberFormat";
import askLanguage from "./askLanguage";
import getText from "./getText";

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

/** What is valid, but may well mean something else than its writer thinks. */
export default function findDoubts(control: Parameters<typeof askLanguage>[0], expression: string): string[] {
  const text = expression.replace(QUOTED, "''");
  const literals = expression.match(QUOTED) ?? [];
  const doubts = [
    ...(text.match(GROUPED) ?? []).flatMap(findThousands),
    ...(text.match(WITH_COMMA) ?? []).flatMap(findOneNumber),
    ...literals.flatMap(findMissingDay),
    ...literals.flatMap(findOtherDay),
  ];
  if (DAY.test(expression) && askLanguage(control, (it) => it._misreadsDays(expression)))
    doubts.push(getText("dayWithoutHours"));
  const comparesAll = COMPARED.test(text) && askLanguage(control, (it) => it._getGrouping(expression))?.comparesAll;
  if (comparesAll) doubts.push(getText("comparesAll"));
  return [...new Set(doubts)];
}

/** How the user's language writes a number. It is asked once for all cells that are checked in one go. */
let sample: string | undefined;

function writeSample(): string {
  if (sample === undefined) {
    queueMicrotask(() => {
      sample = undefined;
    });
    sample = NumberFormat.getFloatInstance({ groupingEnabled: true }).format(100_000.5);
  }
  return sample;
}

const findThousands = (number: string): string[] =>
  writeSample().startsWith("100.") ? [getText("groupedNumber", [number, number.replace(".", "")])] : [];

/** Where people may have meant one number by two. */
function findOneNumber(numbers: string): string[] {
  const isGrouped = writeSample().startsWith("100,") && /^[1-9]\d{0,2},\d{3}$/.test(numbers);
  if (!isGrouped && !writeSample().endsWith(",5")) return [];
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
