import MessageToast from "vek/m/MessageToast";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type { Values } from "vek/ui/model/types";
import askLanguage from "../askLanguage";
import type DecisionTable from "../DecisionTable";
import type DecisionTableCell from "../DecisionTableCell";
import DecisionTableCellExpressionAdvanced from "../DecisionTableCellExpressionAdvanced";
import type { Selection } from "../editor/Field";
import getText from "../getText";
import library from "../library";
import literals from "../parser/businessLanguage/services/literals";
import cellOf from "./cellOf";
import PastedCells, { type Cell } from "./PastedCells";
import readBlock from "./readBlock";

const { DecisionTableColumn, ExpressionType, ValidationStatus } = library;

export interface OpenCell {
  row: number;
  column: number;
  selection: Selection;
}

/** What is entered in the grid, as in a spreadsheet. */
const cellEntry = {
  /**
   * A key that writes something opens the cell, and takes the place of its text. Who has scrolled away from his cell means
   * that one, and goes on where he was in its text.
   */
  type(table: DecisionTable, event: KeyboardEvent): void {
    const hasModifier = event.ctrlKey || event.metaKey || event.altKey;
    const writes = [...event.key].length === 1 && event.key !== " " && !event.isComposing;
    const isOnCell = mayEdit(table) && findCell(table)?.node === event.target;
    if (!isOnCell || !writes || (hasModifier && !event.getModifierState("AltGraph"))) return;
    const wasWriting = table._oGrid._oFocus.returnToLeft()?.isEditing;
    const cell = findCell(table)?.cell;
    cell?.onFocusIn();
    const field = cell && openFieldOf(cell);
    if (!field) return;
    const { path, selection } = table._oLeftCell ?? {};
    const former = wasWriting && path === cell.getValuePath() && selection;
    field.selection = former || { anchor: 0, head: field.text.length };
    // The grid has keys of its own. The browser writes the letter where the focus is now.
    event.stopPropagation();
  },

  /** Fills cells from the one with the focus on. What lies beyond the last row or column is left out, and the user told. */
  paste(table: DecisionTable, event: ClipboardEvent): void {
    const place = mayEdit(table) && findCell(table);
    const session = table._oSession;
    if (!place || !session) return;
    const isOpen = document.activeElement !== place.node;
    const text = event.clipboardData?.getData("text/plain").trim();
    const block = readBlock(event.clipboardData) ?? (isOpen || !text ? undefined : [[text]]);
    // A single text goes to the cursor of one who is in the middle of writing.
    if (!block || (isOpen && block.flat().length === 1 && isBegun(place.cell))) return;
    event.preventDefault();
    event.stopPropagation();

    const { model, columns } = session;
    const keys: string[] = session.context.getProperty("DecisionTable/DecisionTableRows") ?? [];
    const firstColumn = Number(place.cell.data("colId"));
    const pasted: Cell[] = [];
    let isCut = false;
    for (const [down, texts] of block.entries()) {
      for (const [along, given] of texts.entries()) {
        const [row, column] = [place.index + down + 1, firstColumn + along];
        const key = cellOf(model, keys[row - 1], column);
        if (!key) {
          isCut ||= given !== "";
          continue;
        }
        const former: string = model.getProperty(`/${key}/Content`) ?? "";
        const entry = asColumnWants(table, columns[column - 1], given);
        model.setProperty(`/${key}/Content`, entry);
        pasted.push({ row, column, former, entry });
      }
    }
    session.offer(new PastedCells(pasted));
    table.validate();
    if (isCut) MessageToast.show(getText("pastedInPart"));
  },

  /** The cell that the user is writing in, before the table is shown anew. */
  noteOpen(table: DecisionTable): OpenCell | undefined {
    const place = findCell(table);
    const field = place && openFieldOf(place.cell);
    return field && { row: place.index + 1, column: Number(place.cell.data("colId")), selection: field.selection };
  },

  /** He writes on where he was, wherever the cell is by now. */
  reopen(table: DecisionTable, { row, column, selection }: OpenCell): void {
    const { moves } = table._oSession ?? {};
    const [rowNow, columnNow] = moves ? [moves.row(row), moves.column(column)] : [row, column];
    if (!rowNow || !columnNow || !table._focusCell(rowNow - 1, columnNow)) return;
    const cell = findCell(table)?.cell;
    cell?.onFocusIn();
    const field = cell && openFieldOf(cell);
    if (field) field.selection = selection;
  },
};

const mayEdit = (table: DecisionTable) => table.getEditable() && table._oSession?.isBusy === false;

/** The cell that the user is at. */
function findCell(table: DecisionTable) {
  const place = table._oGrid._oFocus.cellOf(document.activeElement);
  const cell = ElementRegistry.byId(place?.node.querySelector(".vekRULDecisionTableSCell")?.id);
  return place && cell ? { ...place, cell: cell as DecisionTableCell } : undefined;
}

function editorOf(cell: DecisionTableCell) {
  const shown = cell._getDisplayedControl();
  return shown instanceof DecisionTableCellExpressionAdvanced ? shown : undefined;
}

const openFieldOf = (cell: DecisionTableCell) => editorOf(cell)?._oField;

/** Not if all is selected, nor if the cell has only been opened. */
function isBegun(cell: DecisionTableCell): boolean {
  const editor = editorOf(cell);
  if (!editor?._oField) return false;
  const { selection, text } = editor._oField;
  const isAtEnd = Math.min(selection.anchor, selection.head) === text.length;
  return Math.abs(selection.anchor - selection.head) < text.length && (!!editor._bIsHalfTyped || !isAtEnd);
}

/** Texts and dates get their quotes, which spreadsheets swallow: some both, some only the first. */
function asColumnWants(table: DecisionTable, { Type, Id }: Values, text: string): string {
  const { model, owner } = table._oSession as NonNullable<DecisionTable["_oSession"]>;
  const isResult = Type === DecisionTableColumn.Result;
  const set = `DecisionTableColumn${isResult ? "Results" : "Conditions"}`;
  const { Expression, FixedOperator, BusinessDataType } =
    model.getProperty(`/${model.createKey(set, { ...owner, Id })}`) ?? {};
  const type = isResult ? BusinessDataType : ExpressionType.BooleanEnhanced;
  const prefix = isResult || Expression === "true" ? "" : `${Expression} ${FixedOperator} `;
  const isValid = (entry: string) =>
    askLanguage(table, (it) => it.validateExpression(prefix + entry, type))?.status === ValidationStatus.Success;
  const quoted = literals.quote(text.endsWith("'") ? `'${text}` : text);
  return text && !isValid(text) && isValid(quoted) ? quoted : text;
}

export default cellEntry;
