import DateFormat from "vek/ui/core/format/DateFormat";
import NumberFormat from "vek/ui/core/format/NumberFormat";
import askLanguage from "./askLanguage";
import getText from "./getText";

const QUOTED = /'(?:\\.|[^'\\])*'?/g;
/** "10.000" is ten, whoever reads it. */
const GROUPED = /(?<![\w.])[1-9]\d{0,2}\.\d{3}(?![\w.])/g;
/** '01/02/2027' is in February, whoever reads it. With points nearly everybody means that. */
const SLASHED = /^'(0?[1-9]|1[0-2])([-/])(0?[1-9]|1[0-2])\2(\d{4})\b/;
/** Such a text may compare all that stands before the sign; the language knows whether it does. */
const COMPARED = /\b(?:and|or)\b[\s\S]*(?:=|is\s+equal\s+to)\s*(?:true|false|:)/i;

/** What is valid, but may well mean something else than its writer thinks. */
export default function findDoubts(control: Parameters<typeof askLanguage>[0], expression: string): string[] {
  const text = expression.replace(QUOTED, "''");
  const numbers = text.match(GROUPED);
  const doubts = Array.from(new Set(numbers && isGroupedByPoints() ? numbers : []), (number) =>
    getText("groupedNumber", [number, number.replace(".", "")]),
  );
  doubts.push(...new Set(expression.match(QUOTED)?.flatMap(findOtherDay)));
  const comparesAll = COMPARED.test(text) && askLanguage(control, (it) => it._getGrouping(expression))?.comparesAll;
  return comparesAll ? [...doubts, getText("comparesAll")] : doubts;
}

/** What the user's language does with numbers. It is asked once for all cells that are checked in one go. */
let groupsByPoints: boolean | undefined;

function isGroupedByPoints(): boolean {
  if (groupsByPoints === undefined) {
    queueMicrotask(() => {
      groupsByPoints = undefined;
    });
    groupsByPoints = NumberFormat.getIntegerInstance({ groupingEnabled: true }).format(100_000).includes(".");
  }
  return groupsByPoints;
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
