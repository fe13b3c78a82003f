import writeBlock from "vek/m/helpers/writeBlock";
import MessageToast from "vek/m/MessageToast";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import pointerPress from "vek/ui/core/input/pointerPress";
import type Lifetime from "vek/ui/util/Lifetime";
import script from "vek.util.script";
import type DecisionTable from "../DecisionTable";
import type DecisionTableCell from "../DecisionTableCell";
import DecisionTableCellExpressionAdvanced from "../DecisionTableCellExpressionAdvanced";
import type { Selection } from "../editor/Field";
import getText from "../getText";
import cellOf from "./cellOf";
import columnEntry from "./columnEntry";
import fillCells from "./fillCells";
import PastedCells from "./PastedCells";
import type RuleGrid from "./RuleGrid";
import type RuleSession from "./RuleSession";
import readBlock from "./readBlock";

/** What was written in a cell. */
interface CellEntry {
  path: string;
  former: string;
  entry: string;
}

/** Where the user is in the grid. */
export interface UserCell {
  row: number;
  column: number;
  /** Within the text of a cell that is open. */
  selection?: Selection;
}

/** What is entered in the grid, as in a spreadsheet. */
const cellEntry = {
  /** Follows what the user writes in the cells of a table. */
  attach(table: DecisionTable): void {
    table.attachEvent("_edited", (event) => {
      const entry = event.getParameters() as CellEntry;
      note(table, entry);
      table._oFindings.checkRowOf(entry.path);
    });
    table.attachEvent("_left", (event) => {
      table._oRuleGrid.leftCell = event.getParameters() as RuleGrid["leftCell"];
      table._oRuleGrid.userCell = undefined;
    });
  },

  /** For the markup of one drawing. Before the editor of a cell takes it all. */
  listen(table: DecisionTable, drawing: Lifetime): void {
    const first = { capture: true };
    // Browsers tell of it where a text was selected last, which need not be the cell with the focus.
    drawing.listen(document, "paste", (event) => cellEntry.paste(table, event), first);
    drawing.listen(document, "copy", (event) => cellEntry.copy(table, event), first);
    drawing.listen(table.getDomRef() as HTMLElement, "keydown", (event) => cellEntry.type(table, event), first);
  },

  /**
   * A key that writes something opens the cell, and takes the place of its text. Who has scrolled away from his cell means
   * that one, and goes on where he was in its text.
   */
  type(table: DecisionTable, event: KeyboardEvent): void {
    const hasModifier = event.ctrlKey || event.metaKey || event.altKey;
    const writes = [...event.key].length === 1 && event.key !== " " && !event.isComposing;
    const isOnCell = mayEdit(table) && findCell(table)?.node === event.target;
    if (!isOnCell || !writes) return;
    if (hasModifier && !event.getModifierState("AltGraph")) {
      if (event.key !== "z" || event.altKey) return;
      event.preventDefault();
      cellEntry.undo(table);
      return;
    }
    const wasWriting = table._oGrid._oFocus.returnToLeft()?.isEditing;
    const cell = findCell(table)?.cell;
    cell?.onFocusIn();
    const field = cell && openFieldOf(cell);
    if (!field) return;
    const { path, selection } = table._oRuleGrid.leftCell ?? {};
    const former = wasWriting && path === cell.getValuePath() && selection;
    field.selection = former || { anchor: 0, head: field.text.length };
    // The grid has keys of its own. The browser writes the letter where the focus is now.
    event.stopPropagation();
  },

  /** Fills cells from the one with the focus on. */
  paste(table: DecisionTable, event: ClipboardEvent): void {
    const place = mayEdit(table) && findMeantCell(table);
    const session = table._oSession;
    if (!place || !session) return;
    const isOpen = document.activeElement !== place.node;
    const column = Number(place.cell.data("colId"));
    const copied = readBlock(event.clipboardData);
    const block = copied ?? readLines(table, event.clipboardData, column);
    // A single text goes to the cursor of one who is in the middle of writing; so do the lines of a text.
    const isText = !copied || copied.flat().length === 1;
    if (!block || (isOpen && isText && (isBegun(place.cell) || (!copied && block.length === 1)))) return;
    event.preventDefault();
    event.stopPropagation();

    const { cells, surplus, isCut } = fillCells(table, place.index + 1, column, block);
    if (cells.length) {
      const pasted = new PastedCells(cells);
      table._oHistory.add(pasted);
      session.offer(pasted);
    }
    table._oSurplus.offer(surplus);
    table.validate();
    if (isCut) MessageToast.show(getText("pastedInPart"));
  },

  /** The text of the cell with the focus; in a selected row, all that are selected. */
  copy(table: DecisionTable, event: ClipboardEvent): void {
    const { _oGrid: grid, _oSession: session } = table;
    const at = grid._oFocus.cellOf(document.activeElement);
    if (!session || !event.clipboardData || !at || at.index < 0 || at.node !== document.activeElement) return;
    const keys = session.rowKeys;
    const textOf = (row: number, column: number): string =>
      session.model.getProperty(`/${cellOf(session.model, keys[row], column)}/Content`) ?? "";
    const selected = grid.getSelectedIndices();
    const cell = findCell(table)?.cell;
    if (selected.includes(at.index))
      writeBlock(
        event.clipboardData,
        selected.map((row) => session.columns.map(({ Id }) => textOf(row, Id))),
      );
    else if (cell) writeBlock(event.clipboardData, [[textOf(at.index, Number(cell.data("colId")))]]);
    else return;
    event.preventDefault();
  },

  /** Takes back what was written or pasted last or, if there is nothing, the last change of rows. */
  undo(table: DecisionTable): void {
    const session = table._oSession as RuleSession;
    const entry = table._oHistory.takeBack(session);
    if (!entry) {
      table._oUndo.accept();
      return;
    }
    if (session.undo === entry) session.offer();
    table.validate();
    table._oRuleGrid.focusCell(entry.row - 1, entry.column);
  },

  /** The cell that the user is in, before the table is shown anew. */
  noteUser(table: DecisionTable): UserCell | undefined {
    const place = findCell(table);
    const selection = place && openFieldOf(place.cell)?.selection;
    return place && { row: place.index + 1, column: Number(place.cell.data("colId")), selection };
  },

  /** He goes on where he was, wherever the cell is by now. If it is gone, the next keys must not reach another one. */
  bringBack(table: DecisionTable, { row, column, selection }: UserCell): void {
    const { moves } = table._oSession ?? {};
    const [rowNow, columnNow] = moves ? [moves.row(row), moves.column(column)] : [row, column];
    const isGone = !rowNow || !columnNow;
    const present = cellEntry.noteUser(table);
    const isThere = present?.row === rowNow && present.column === columnNow;
    if (!isThere && !table._oRuleGrid.focusCell(isGone ? -1 : rowNow - 1, columnNow)) return;
    // The click that would open a cell does not come if the cell was taken from under the button.
    const isOpen = selection || (!isThere && pointerPress.isDown);
    const cell = isOpen && !isGone ? findCell(table)?.cell : undefined;
    cell?.onFocusIn();
    const field = cell && openFieldOf(cell);
    if (field && selection && !script.equal(field.selection, selection)) field.selection = selection;
  },
};

/** So that it can be taken back. */
function note(table: DecisionTable, { path, former, entry }: CellEntry): void {
  const name = path.slice(table._getBindModelName().length, path.lastIndexOf("/"));
  const { RowId: row, ColId: column } = table._oSession?.model.getProperty(name) ?? {};
  if (row && former !== entry) table._oHistory.add(new PastedCells([{ row, column, former, entry }]));
}

const mayEdit = (table: DecisionTable) => table.getEditable() && table._oSession?.isBusy === false;

/** The cell that the user is at; one that he has scrolled away comes back. */
function findMeantCell(table: DecisionTable) {
  const found = findCell(table);
  return found && table._oGrid._oFocus.returnToLeft() ? findCell(table) : found;
}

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

/** A text from elsewhere has a line for each cell, unless the whole is an expression. */
function readLines(table: DecisionTable, clipboard: DataTransfer | null, column: number): string[][] | undefined {
  const text = clipboard?.getData("text/plain").trim();
  if (!text) return undefined;
  const lines = text.split(/\s*\n\s*/);
  const head = table._oSession?.columns[column - 1];
  return lines.length > 1 && head && columnEntry.isValid(table, head, text) ? [[text]] : lines.map((line) => [line]);
}

export default cellEntry;
