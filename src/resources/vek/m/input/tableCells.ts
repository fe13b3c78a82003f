/** The texts in a copied table, without its empty cells. */
export default function tableCells(clipboard: DataTransfer | null): string[] {
  const html = clipboard?.getData("text/html") ?? "";
  if (!/<t[dh]\b/i.test(html)) return [];
  const cells = new DOMParser().parseFromString(html, "text/html").querySelectorAll("td, th");
  return [...cells].map((cell) => cell.textContent ?? "").filter((text) => text.trim());
}
