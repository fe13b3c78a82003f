import writeBlock from "vek/m/helpers/writeBlock";
import MessageToast from "vek/m/MessageToast";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import isComposing from "vek/ui/core/input/isComposing";
import pointerPress from "vek/ui/core/input/pointerPress";
import type Lifetime from "vek/ui/util/Lifetime";
import script from "vek.util.script";
import type DecisionTable from "../DecisionTable";
import type DecisionTableCell from "../DecisionTableCell";
import DecisionTableCellExpressionAdvanced from "../DecisionTableCellExpressionAdvanced";
import type { Selection } from "../editor/Field";
import getText from "../getText";
import literals from "../parser/businessLanguage/services/literals";
import cellOf from "./cellOf";
import columnEntry from "./columnEntry";
import fillCells from "./fillCells";
import PastedCells from "./PastedCells";
import type RuleGrid from "./RuleGrid";
import type RuleSession from "./RuleSession";
import readBlock from "./readBlock";
import type TypedAhead from "./TypedAhead";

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
      table._oUndo.show();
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
    if (["Tab", "Enter", "F2"].includes(event.key)) bringFieldsBack(table);
    const isCommand = (event.ctrlKey || event.metaKey || event.altKey) && !event.getModifierState("AltGraph");
    // The key with which an input method begins a word has no letter yet.
    const writes = ([...event.key].length === 1 || isComposing(event)) && event.key !== " " && event.code !== "Space";
    // Not in a field.
    const isInGrid = mayEdit(table) && table._oGrid._oFocus.cellOf(event.target as Element)?.node === event.target;
    if (isInGrid && isCommand && event.key === "z" && !event.altKey) {
      event.preventDefault();
      cellEntry.undo(table);
    }
    if (!isInGrid || isCommand || !findCell(table)) return;
    if (event.key === "Delete" || event.key === "Backspace") cellEntry.empty(table);
    if (!writes) return;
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

  /** Writes in their cells what was typed before the user could be led to the row. */
  goOn(table: DecisionTable, index: number, typed: TypedAhead): void {
    const { _oRuleGrid: grid, _oSession: session } = table;
    const { columns, rowKeys } = session as RuleSession;
    const { cells, isOpen } = typed.findCells(index, rowKeys.length, columns.length);
    // He has gone elsewhere by now, and stays there.
    const isAwaited = typed.end() && grid.focusCell(index);
    for (const [at, { row, column, text, caret }] of cells.entries()) {
      if (!isAwaited || !grid.focusCell(row, column)) {
        if (text) fill(table, row + 1, column, [text]);
        continue;
      }
      const staysOpen = isOpen && at === cells.length - 1;
      const cell = text || staysOpen ? findCell(table)?.cell : undefined;
      cell?.onFocusIn();
      if (cell) editorOf(cell)?._write(text, caret);
      if (!staysOpen) grid.focusCell(row, column);
    }
  },

  /** Without opening the cell. */
  empty(table: DecisionTable): void {
    const place = findMeantCell(table);
    if (place) fill(table, place.index + 1, place.column, [""]);
  },

  /** Fills cells from the one with the focus on. */
  paste(table: DecisionTable, event: ClipboardEvent): void {
    const place = mayEdit(table) && (findMeantCell(table) ?? findHead(table));
    const session = table._oSession;
    if (!place || !session) return;
    const { column } = place;
    const isOpen = document.activeElement !== place.node;
    const copied = readBlock(event.clipboardData);
    const block = copied ?? readLines(table, event.clipboardData, column);
    // A single text goes to the cursor of one who is in the middle of writing; so do the lines of a text.
    const isText = !copied || copied.flat().length === 1;
    if (!block || (isOpen && isText && ((place.cell && isBegun(place.cell)) || (!copied && block.length === 1))))
      return;
    event.preventDefault();
    event.stopPropagation();

    const { cells, surplus, isCut } = fillCells(table, place.index + 1, column, block);
    const withdraw = surplus.length ? table._oSurplus.offer(surplus, session) : undefined;
    if (cells.length) {
      const pasted = new PastedCells(cells, withdraw);
      table._oHistory.add(pasted);
      session.offer(pasted);
    }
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
      literals.toShown(session.model.getProperty(`/${cellOf(session.model, keys[row], column)}/Content`) ?? "");
    const selected = grid.getSelectedIndices();
    const column = findCell(table)?.column;
    if (selected.includes(at.index))
      writeBlock(
        event.clipboardData,
        selected.map((row) => session.columns.map(({ Id }) => textOf(row, Id))),
      );
    else if (column) writeBlock(event.clipboardData, [[textOf(at.index, column)]]);
    else return;
    event.preventDefault();
  },

  /**
   * Takes back what was written or pasted last or, if there is nothing, the last change of rows. Who presses the keys once
   * too often must not get back what he has just undone.
   */
  undo(table: DecisionTable): void {
    const session = table._oSession as RuleSession;
    const entry = table._oHistory.takeBack(session);
    if (!entry) {
      if (table._oHistory.hasChangeLast(session)) table._oUndo.accept();
      return;
    }
    if (session.seen.undo === entry) session.offer();
    table.validate();
    table._oRuleGrid.focusCell(entry.row - 1, entry.column);
  },

  /** The cell that the user is in, before the table is shown anew. */
  noteUser(table: DecisionTable): UserCell | undefined {
    const place = findCell(table);
    const selection = place && openFieldOf(place.cell)?.selection;
    return place && { row: place.index + 1, column: place.column, selection };
  },

  /** He goes on where he was, wherever the cell is by now. If it is gone, the next keys must not reach another one. */
  bringBack(table: DecisionTable, { row, column, selection }: UserCell): void {
    const { moves } = table._oSession?.seen ?? {};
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

/** Writes in the cells of a row from one on, without opening them. */
function fill(table: DecisionTable, row: number, column: number, texts: string[]): void {
  const { cells } = fillCells(table, row, column, [texts]);
  if (!cells.some(({ former, entry }) => former !== entry)) return;
  table._oHistory.add(new PastedCells(cells));
  table._oUndo.show();
  table.validate();
}

/** Some keys lead only to fields that are there, and a cell that was just left gets its own with the next drawing. */
function bringFieldsBack(table: DecisionTable): void {
  for (const { id } of table.getDomRef()?.querySelectorAll(".vekRULDecisionTableSCell:empty") ?? [])
    (ElementRegistry.byId(id) as DecisionTableCell).rerender();
}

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
  const cell = ElementRegistry.byId(place?.node.querySelector(".vekRULDecisionTableSCell")?.id) as DecisionTableCell;
  return place && cell ? { ...place, cell, column: Number(cell.data("colId")) } : undefined;
}

/** In a table without rows there is nowhere else to be. */
function findHead(table: DecisionTable) {
  const place = table._oGrid._oFocus.cellOf(document.activeElement);
  const isFree = place && !table._oSession?.rowKeys.length;
  return isFree ? { ...place, cell: undefined, column: Math.max(place.place, 1) } : undefined;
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
