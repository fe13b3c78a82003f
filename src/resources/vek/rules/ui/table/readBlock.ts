/** A cell of copied text: in quotes if it holds a tab, a line break or quotes, which are doubled then. */
const CELL = /(?:"((?:[^"]|"")*)"(?=[\t\r\n]|$)|([^\t\r\n]*))(\t|\r?\n|$)/gy;

/** The cells that were copied from a spreadsheet; undefined for any other text. */
export default function readBlock(clipboard: Pick<DataTransfer, "getData"> | null): string[][] | undefined {
  const text = clipboard?.getData("text/plain").replace(/\r?\n$/, "") ?? "";
  // Other texts have lines too, but only a spreadsheet adds a table.
  if (!text.includes("\t") && !/<t[dr]\b/i.test(clipboard?.getData("text/html") ?? "")) return undefined;
  const rows: string[][] = [[]];
  for (const [, quoted, plain, end] of text.matchAll(CELL)) {
    rows.at(-1)?.push((quoted?.replaceAll('""', '"') ?? plain).trim());
    if (!end) break;
    if (end !== "\t") rows.push([]);
  }
  return rows;
}
