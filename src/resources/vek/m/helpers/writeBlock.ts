import encoder from "vek.util.encoder";
import SheetValues, { type SheetValue } from "./SheetValues";

/**
 * What spreadsheets take for something else: a formula, which anybody may have written; a number, though it is an account such
 * as 007, a telephone, or too long for one; a day, though it is a cost centre such as 10-12.
 */
const MISTAKEN =
  /^([=@]|\+(?!\d{1,3}([.,]\d+)*\s?%?$)|-\s*(?!\p{Sc}|[A-Z]{3}\s?\d)[^\s\d.,]|0\d+$|\d{16}|\d+e\d+$|\d{1,4}[-/]\d{1,4}$)/iu;

/** That a cell holds a text is told to each spreadsheet in its own way. */
const AS_TEXT = ` sdnum="1033;0;@" style="${encoder.encodeHTML('mso-number-format:"\\@"')}"`;

/** Hands cells over as spreadsheets do: those with a tab, a line break or quotes stand in quotes. */
export default function writeBlock(clipboard: Pick<DataTransfer, "setData">, rows: string[][]): void {
  const quote = (text: string) => (/[\t\r\n"]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);
  const marks = marksOf(rows);
  const cell = (text: string, mark: string) => `<td${mark}>${encoder.encodeHTML(text)}</td>`;
  const lines = rows.map((texts, row) => `<tr>${texts.map((text, at) => cell(text, marks[row][at])).join("")}</tr>`);
  clipboard.setData("text/plain", rows.map((texts) => texts.map(quote).join("\t")).join("\n"));
  clipboard.setData("text/html", `<table><tbody>${lines.join("")}</tbody></table>`);
}

/** What tells a spreadsheet of the texts, days and amounts that it would take for something else. */
function marksOf(rows: string[][]): string[][] {
  const sheet = new SheetValues();
  const currencies: Set<string>[] = [];
  const values = rows.map((texts) =>
    texts.map((text, column) => {
      if (MISTAKEN.test(text)) return AS_TEXT;
      const value = sheet.read(text);
      currencies[column] ??= new Set();
      if (value?.currency) currencies[column].add(value.currency);
      return value;
    }),
  );
  // Nobody is to add up euros and pounds, which a spreadsheet would show alike.
  const isMixed = (value: SheetValue, column: number) => value.currency && currencies[column].size > 1;
  const markOf = (value: SheetValue | undefined, column: number) =>
    value && !isMixed(value, column) ? ` sdval="${value.value}" sdnum="1033;0;${value.format}"` : "";
  return values.map((row) => row.map((value, column) => (typeof value === "string" ? value : markOf(value, column))));
}
