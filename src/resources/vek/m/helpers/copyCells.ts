import type { ControlEvent } from "vek.util.events";
import writeBlock from "./writeBlock";

const FIELDS = "input, textarea";

/**
 * Hands marked rows over as a spreadsheet takes them, with what stands in their fields: the browser leaves that out. A text
 * within one cell is the browser's.
 */
export default function copyCells(event: ControlEvent, table: Element | null, cellSelector: string): void {
  const { clipboardData } = event.originalEvent as ClipboardEvent;
  const selection = getSelection();
  if (!table || !clipboardData || !selection?.rangeCount || event.isDefaultPrevented()) return;
  const range = selection.getRangeAt(0);
  const cells = [...table.querySelectorAll(cellSelector)].filter((cell) => isMarked(cell, range));
  if (cells.length < 2) return;
  const rows = new Set(cells.map((cell) => cell.parentElement));
  writeBlock(
    clipboardData,
    [...rows].map((row) => cells.filter((cell) => cell.parentElement === row).map(textOf)),
  );
  event.preventDefault();
}

/** A range that ends right before a cell's text touches the cell, too. */
function isMarked(cell: Element, range: Range): boolean {
  if (!range.intersectsNode(cell)) return false;
  const shared = document.createRange();
  shared.selectNodeContents(cell);
  if (range.comparePoint(cell, 0) === 0 && range.comparePoint(cell, cell.childNodes.length) === 0) return true;
  if (range.isPointInRange(cell, 0)) shared.setEnd(range.endContainer, range.endOffset);
  else shared.setStart(range.startContainer, range.startOffset);
  return shared.toString() !== "";
}

/** What was entered, without the unit beside it: to a spreadsheet, "12.50 EUR" is no number. Else what is seen. */
function textOf(cell: Element): string {
  const fields = [...cell.querySelectorAll<HTMLInputElement>(FIELDS)].filter((field) => field.checkVisibility());
  // biome-ignore lint/performance/useDomNodeTextContent: only what is seen counts, with its lines apart.
  const text = fields.length ? fields.map(({ value }) => value).join(" ") : (cell as HTMLElement).innerText;
  return text.trim();
}
