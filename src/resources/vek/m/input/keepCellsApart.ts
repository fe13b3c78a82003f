import type { ControlEvent } from "vek.util.events";

/**
 * Keeps two cells of a table that are pasted into a field for one value from becoming one. A browser makes blanks of
 * line breaks, and blanks can group digits: 12 and 500 would be 12500, and 12 and 5 a day in May. Tabs stay, and are refused.
 */
export default function keepCellsApart(event: ControlEvent): void {
  const text = (event.originalEvent as ClipboardEvent).clipboardData?.getData("text/plain").trim() ?? "";
  if (!/[\r\n]/.test(text) || (event.target as HTMLInputElement).readOnly) return;
  event.preventDefault();
  document.execCommand("insertText", false, text.replace(/[\r\n]+/g, "\t"));
}
