import type EventProvider from "vek/ui/base/EventProvider";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import MessageToast from "../MessageToast";
import cellText from "./cellText";
import getText from "./getText";
import writeBlock from "./writeBlock";

interface TickedTable extends EventProvider {
  /** What a function makes of the cells of each row that the user has ticked; nothing if they are too many. */
  _readTickedCells<Found>(read: (cells: Element[]) => Found): Found[] | undefined;
}

/**
 * Who has ticked rows and copies, without having marked a text, means those rows. Browsers have nothing to copy then, and tell
 * only the page of it.
 */
function copyTickedRows(event: ClipboardEvent): void {
  const { clipboardData, defaultPrevented } = event;
  const { activeElement } = document;
  const isFree = !defaultPrevented && !activeElement?.matches(":read-write") && !hasMarkedText();
  const table = isFree && clipboardData ? tableAround(activeElement) : undefined;
  if (!table || !clipboardData) return;
  const rows = table._readTickedCells((cells) => cells.map(cellText));
  // What is pasted then would be something else.
  if (!rows) MessageToast.show(getText("LIST_COPY_TOO_MANY"));
  if (!rows?.length) return;
  writeBlock(clipboardData, rows);
  event.preventDefault();
}

/** A field that was left can keep its text marked. Browsers don't show that, nor copy it, but still tell of the text. */
function hasMarkedText(): boolean {
  const selection = getSelection();
  return !!selection && !selection.isCollapsed && selection.toString() !== "";
}

function tableAround(node: Element | null): TickedTable | undefined {
  let one: EventProvider | null | undefined = ElementRegistry.closest(node);
  while (one && !("_readTickedCells" in one)) one = one.getEventingParent();
  return (one as TickedTable | undefined) ?? undefined;
}

document.addEventListener("copy", copyTickedRows);

export default copyTickedRows;
