import tableCells from "./tableCells";

/**
 * Reads what was copied from a table. The lines of a mail are one text, which a field for one line shows in one, and a single
 * cell can hold several lines.
 * @returns Nothing, or the cells' texts.
 */
export default function copiedCells(clipboard: DataTransfer | null): string[] | undefined {
  const text = clipboard?.getData("text/plain").trim() ?? "";
  if (!/[\t\r\n]/.test(text)) return undefined;
  return text.includes("\t") || tableCells(clipboard).length > 1 ? text.split(/[\t\r\n]+/) : undefined;
}
