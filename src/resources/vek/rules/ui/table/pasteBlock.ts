/*
 * Writes a block of copied cells into the rule's model, from the focused cell to the right and
 * down. `readBlock` splits the clipboard's text, the grid's focus gives the first row, and the
 * control shown there gives the first column. The table is validated once, after all texts are in.
 */
import MessageToast from "vek/m/MessageToast";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type DecisionTable from "../DecisionTable";
import getText from "../getText";
import readBlock from "./readBlock";

/** Fills cells from the one with the focus on. What lies beyond the last row or column is left out, and the user told. */
export default function pasteBlock(table: DecisionTable, event: ClipboardEvent): void {
  const { _oGrid: grid, _oSession: session } = table;
  const block = readBlock(event.clipboardData);
  const start = grid._oFocus.cellOf(event.target as Element);
  const shown = ElementRegistry.byId(start?.node.querySelector(".vekRULDecisionTableSCell")?.id);
  // Checked before the event is stopped, so any other paste keeps its usual effect.
  if (!block || !start || !shown || !session || !table.getEditable()) return;
  event.preventDefault();
  event.stopPropagation();

  const rows: string[] = session.context.getProperty("DecisionTable/DecisionTableRows") ?? [];
  // Column numbers count from 1, the keys in `Cells` from 0.
  const firstColumn = Number(shown.data("colId")) - 1;
  let isCut = false;
  for (const [down, texts] of block.entries()) {
    const cells: string[] = session.model.getProperty(`/${rows[start.index + down]}/Cells`) ?? [];
    for (const [along, text] of texts.entries()) {
      const key = cells[firstColumn + along];
      if (key) session.model.setProperty(`/${key}/Content`, text);
      else isCut ||= text !== "";
    }
  }
  table.validate();
  if (isCut) MessageToast.show(getText("pastedInPart"));
}
