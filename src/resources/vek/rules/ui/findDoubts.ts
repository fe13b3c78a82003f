import NumberFormat from "vek/ui/core/format/NumberFormat";
import askLanguage from "./askLanguage";
import getText from "./getText";

const QUOTED = /'(?:\\.|[^'\\])*'?/g;
/** "10.000" is ten, whoever reads it. */
const GROUPED = /(?<![\w.])[1-9]\d{0,2}\.\d{3}(?![\w.])/g;
/** Such a text may compare all that stands before the sign; the language knows whether it does. */
const COMPARED = /\b(?:and|or)\b[\s\S]*(?:=|is\s+equal\s+to)\s*(?:true|false|:)/i;

/** What is valid, but may well mean something else than its writer thinks. */
export default function findDoubts(control: Parameters<typeof askLanguage>[0], expression: string): string[] {
  const text = expression.replace(QUOTED, "''");
  const numbers = isGroupedByPoints() ? new Set(text.match(GROUPED)) : [];
  const doubts = Array.from(numbers, (number) => getText("groupedNumber", [number, number.replace(".", "")]));
  const comparesAll = COMPARED.test(text) && askLanguage(control, (it) => it._getGrouping(expression))?.comparesAll;
  return comparesAll ? [...doubts, getText("comparesAll")] : doubts;
}

const isGroupedByPoints = () =>
  NumberFormat.getIntegerInstance({ groupingEnabled: true }).format(100_000).includes(".");
