import type EventProvider from "vek/ui/base/EventProvider";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import cellText from "./cellText";
import writeBlock from "./writeBlock";

interface TickedTable extends EventProvider {
  /** Hands over the cells of the rows that the user has ticked, if all of them can be had. */
  _useTickedCells(use: (rows: Element[][]) => void): void;
}

/**
 * Who has ticked rows and copies, without having marked a text, means those rows. Browsers have nothing to copy then, and tell
 * only the page of it.
 */
function copyTickedRows(event: ClipboardEvent): void {
  const { clipboardData, defaultPrevented } = event;
  const { activeElement } = document;
  const isFree = !defaultPrevented && !activeElement?.matches(":read-write") && !getSelection()?.toString();
  const table = isFree && clipboardData ? tableAround(activeElement) : undefined;
  table?._useTickedCells((rows) => {
    if (!rows.length || !clipboardData) return;
    writeBlock(
      clipboardData,
      rows.map((cells) => cells.map(cellText)),
    );
    event.preventDefault();
  });
}

function tableAround(node: Element | null): TickedTable | undefined {
  let one: EventProvider | null | undefined = ElementRegistry.closest(node);
  while (one && !("_useTickedCells" in one)) one = one.getEventingParent();
  return (one as TickedTable | undefined) ?? undefined;
}

document.addEventListener("copy", copyTickedRows);

export default copyTickedRows;
