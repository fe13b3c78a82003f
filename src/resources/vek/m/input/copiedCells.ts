/**
 * Reads what was copied from a table. The lines of a mail are one text, which a field for one line shows in one.
 * @returns Nothing, or the cells' texts.
 */
export default function copiedCells(clipboard: DataTransfer | null): string[] | undefined {
  const text = clipboard?.getData("text/plain").trim() ?? "";
  if (!/[\t\r\n]/.test(text)) return undefined;
  return text.includes("\t") || isTable(clipboard?.getData("text/html") ?? "") ? text.split(/[\t\r\n]+/) : undefined;
}

/** A single cell can hold several lines. */
function isTable(html: string): boolean {
  const cells = /<t[dh]\b/i.test(html)
    ? new DOMParser().parseFromString(html, "text/html").querySelectorAll("td, th")
    : [];
  return [...cells].filter((cell) => cell.textContent?.trim()).length > 1;
}
