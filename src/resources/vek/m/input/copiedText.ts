import tableCells from "./tableCells";

/**
 * What was copied, as its user saw it. Spreadsheets put a cell of several lines in quotes and double those within it, so that
 * plain text tells where it ends.
 */
export default function copiedText(clipboard: DataTransfer | null): string {
  const text = clipboard?.getData("text/plain") ?? "";
  const quoted = /^"(.*)"\s*$/s.exec(text)?.[1].replaceAll('""', '"');
  if (!quoted) return text;
  const cells = tableCells(clipboard);
  return cells.length === 1 && lettersOf(cells[0]) === lettersOf(quoted) ? quoted : text;
}

const lettersOf = (text: string) => text.replace(/\s/g, "");
