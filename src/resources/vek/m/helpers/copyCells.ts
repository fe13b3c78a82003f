import type { ControlEvent } from "vek.util.events";
import cellText from "./cellText";
import writeBlock from "./writeBlock";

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
    [...rows].map((row) => cells.filter((cell) => cell.parentElement === row).map(cellText)),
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
