/** Hands cells over as spreadsheets do: those with a tab, a line break or quotes stand in quotes. */
export default function writeBlock(clipboard: Pick<DataTransfer, "setData">, rows: string[][]): void {
  const quote = (text: string) => (/[\t\r\n"]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);
  clipboard.setData("text/plain", rows.map((texts) => texts.map(quote).join("\t")).join("\n"));
  const table = document.createElement("table");
  for (const texts of rows) {
    const row = table.insertRow();
    for (const text of texts) row.insertCell().textContent = text;
  }
  clipboard.setData("text/html", table.outerHTML);
}
