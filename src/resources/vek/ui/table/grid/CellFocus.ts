import passOverPress from "vek/m/list/passOverPress";
import family from "vek/ui/base/managed/family";
import userWork from "vek/ui/base/userWork";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type Context from "vek/ui/model/Context";
import type Lifetime from "vek/ui/util/Lifetime";
import Row from "../Row";
import type Table from "../Table";
import type { RowContent } from "./RowSource";

export interface Cell {
  node: HTMLElement;
  /** The row's place in the binding; -1 for the header. */
  index: number;
  place: number;
}

export interface CellWork {
  row: Row;
  place: number;
  /** Not on the cell itself. */
  isEditing: boolean;
}

/** Where the user was before he scrolled on. */
interface LeftCell {
  context?: Context;
  place: number;
  isEditing: boolean;
}

/** The focus within a table. The grid is one stop of the Tab key, at the cell that had the focus last. */
export default class CellFocus {
  private index = 0;
  private place = 0;
  /** Of the row at the index, unless others have come in its place. */
  private record: unknown;
  /** The focus is being moved from here, and nothing is to follow from that. */
  private isQuiet = false;
  /** The user has scrolled it away. Another cell has the focus, which he has not gone to. */
  private left?: LeftCell;

  constructor(private readonly table: Table) {}

  /** For the markup of one drawing. */
  attach(drawing: Lifetime): void {
    for (const gate of this.getGates()) {
      drawing.listen(gate, "focus", () => {
        if (this.isQuiet) return;
        this.table._oKeyboard.path.end();
        this.comeBack();
      });
    }
    drawing.listen(this.getGates()[0], "focusin", ({ target }) => this.notice(target as HTMLElement));
    drawing.listen(this.getGates()[0], "focusout", ({ target }) => {
      if ((target as HTMLElement).matches(".vekUiTableCell")) (target as HTMLElement).ariaLabel = null;
    });
  }

  /** The cell of this table around a node; of the header's cells only those that belong to one column. */
  cellOf(target: Element | null): Cell | undefined {
    const grid = this.table.getDomRef("grid");
    const node = target?.closest<HTMLElement>(".vekUiTableCell, .vekUiTableCol[tabindex]");
    if (!node || node.closest("table") !== grid) return undefined;
    const row = ElementRegistry.byId(node.parentElement?.id);
    return { node, index: row instanceof Row ? row.getIndex() : -1, place: Number(node.ariaColIndex) - 1 };
  }

  /** For what the user does there: he means the record that he sees, though the rows may have moved since. */
  meantCellOf(target: Element | null): Cell | undefined {
    const { _oDisplay: display, _oSource: source } = this.table;
    const cell = this.cellOf(target);
    const row = display.isDue && ElementRegistry.byId(cell?.node.parentElement?.id);
    const context = row instanceof Row && row._oContent?.context;
    if (!cell || !context) return cell;
    const index = source.indexOf(context);
    return index < 0 ? undefined : { ...cell, index };
  }

  /** The row that the user works in: on a cell, or else in one of its controls or in what was opened from there. */
  getWork(): CellWork | undefined {
    const [work] = userWork.in(this.table.getRows());
    if (!work) return undefined;
    const active = document.activeElement;
    const cell = this.cellOf(active);
    return { row: work.holder, place: cell?.place ?? this.place, isEditing: cell?.node !== active };
  }

  /** Gives the focus to a cell in view, since the user has scrolled his own away, or it has gone. */
  comeAlong(index: number, left: LeftCell): void {
    const meant = this.left ?? left;
    // What he types has its own way to go.
    const isOfOthers = this.record === undefined && left.context && !left.isEditing;
    this.comeBack(this.index < 0 ? index : this.index, left.place);
    this.left = meant;
    const node = document.activeElement as HTMLElement;
    if (isOfOthers && this.cellOf(node)) passOverPress(node, this.table.lifetime);
  }

  /** Brings the cell back that the user has scrolled away. @returns What he did there, if there is such a cell. */
  returnToLeft(): LeftCell | undefined {
    const { left } = this;
    const index = left?.context ? this.table._oSource.indexOf(left.context) : -1;
    if (!left || index < 0) return undefined;
    this.goTo(index, left.place);
    return left;
  }

  /** Has the focus come back to where the row is now. @param indexOf Gives -1, the header, for a row that is gone. */
  followRows(indexOf: (former: number) => number): void {
    if (this.index >= 0) this.index = indexOf(this.index);
    this.record = undefined;
  }

  /**
   * To be called before rows show that the data have changed. Where the record is gone, the next one that is left takes its
   * place: others may have gone with it, as after an approval of many, and none may be passed over.
   */
  followRecord(): void {
    const { _oSource: source, _oViewport: viewport } = this.table;
    const rows = this.table.getRows().flatMap(({ _oContent }) => _oContent ?? []);
    const at = this.record === undefined ? -1 : rows.findIndex(({ record }) => record === this.record);
    if (at < 0) return;
    const indexOf = ({ context }: RowContent) => source.indexOf(context);
    const next = rows.slice(at).find((row) => indexOf(row) >= 0);
    const last = next ?? rows.slice(0, at).findLast((row) => indexOf(row) >= 0);
    this.record = next?.record;
    if (last) {
      this.index = indexOf(last) + (next ? 0 : 1);
      return;
    }
    // The next one has yet to be read. All that have gone may have stood above it.
    this.index = Math.max(Math.min(viewport.first, this.index - source.lostCount), 0);
    viewport.position = Math.min(viewport.position, this.index);
  }

  /** The rows are others, or in another order. */
  startOver(): void {
    this.record = undefined;
  }

  /** Scrolls to the cell and gives it the focus. Places and rows outside the table stand for the nearest. */
  goTo(index: number, place: number): void {
    const { table } = this;
    const row = Math.max(Math.min(index, table._oSource.length - 1), table.getColumnHeaderVisible() ? -1 : 0);
    if (row >= 0) table._oViewport.reveal(row);
    const node = this.focus(row, place);
    if (node) table._oSideways.reveal(node);
  }

  /** Gives the focus to the nearest cell in view, without scrolling. A dialog that has it keeps it. */
  comeBack(index = this.index, place = this.place): void {
    const { table } = this;
    if (document.activeElement !== document.body && !table.getDomRef()?.contains(document.activeElement)) return;
    const isHeader = index < 0 && table.getColumnHeaderVisible();
    this.focus(isHeader ? -1 : table._oViewport.nearestInView(index), place);
  }

  /** Takes the focus from a control of the row to its cell, on which the control commits what was typed. */
  leaveControl(row: Row): void {
    const focused = ElementRegistry.closest(document.activeElement);
    const node = focused && family.isWithin(focused, row) && row.getDomRef(`col${this.getWork()?.place}`);
    if (!node) return;
    this.quietly(() => {
      node.focus({ preventScroll: true });
      // A window in the background can be scrolled, but tells nothing of its focus.
      if (!document.hasFocus()) node.dispatchEvent(new FocusEvent("focusin", { bubbles: true }));
    });
  }

  /** Puts the focus at one end of the grid, from where the Tab key that is being pressed takes it further. */
  leaveGrid(direction: "backward" | "forward"): void {
    this.quietly(() => this.getGates()[direction === "forward" ? 1 : 0].focus({ preventScroll: true }));
  }

  private focus(index: number, wanted: number): HTMLElement | null | undefined {
    const { table } = this;
    this.left = undefined;
    const place = Math.max(Math.min(wanted, table._oPlan.placeCount - 1), 0);
    const header = table._oPlan.columnAt(place)?.getDomRef() ?? table.getDomRef("selectAll");
    const row = table.getRows().find((each) => each.getIndex() === index);
    const node = index < 0 ? header : row?.getDomRef(`col${place}`);
    // It may have been an empty row until now.
    if (index >= 0 && index < table._oSource.length) node?.parentElement?.removeAttribute("inert");
    if (node && row && index >= 0) this.describe(node, row, place);
    this.quietly(() => node?.focus({ preventScroll: true }));
    if (node) [this.index, this.place, this.record] = [index, place, index < 0 ? undefined : row?._oContent?.record];
    return node;
  }

  /** A screen reader takes a cell's name from the texts in it. They don't tell whether a box is ticked, nor a field's kind. */
  private describe(node: HTMLElement, row: Row, place: number): void {
    const info = row._aCells[place - this.table._oPlan.offset]?.getAccessibilityInfo();
    node.ariaLabel = info?.type ? [info.description, info.type].filter(Boolean).join(" ") : null;
  }

  private notice(target: HTMLElement): void {
    const cell = this.isQuiet ? undefined : this.cellOf(target);
    if (!cell) return;
    this.left = undefined;
    [this.index, this.place] = [cell.index, cell.place];
    const row = ElementRegistry.byId(cell.node.parentElement?.id);
    this.record = row instanceof Row ? row._oContent?.record : undefined;
    if (target === cell.node && row instanceof Row) this.describe(target, row, cell.place);
    // Nothing may move under a pointer, nor when a drawing gives the focus back.
    if (!this.table._oKeyboard.isTabbing) return;
    if (cell.index >= 0) this.table._oViewport.reveal(cell.index);
    this.table._oSideways.reveal(cell.node);
  }

  private quietly(move: () => void): void {
    const wasQuiet = this.isQuiet;
    this.isQuiet = true;
    try {
      move();
    } finally {
      this.isQuiet = wasQuiet;
    }
  }

  /** Where the Tab key enters the grid, from before and from behind. */
  private getGates(): HTMLElement[] {
    return ["port", "after"].map((suffix) => this.table.getDomRef(suffix) as HTMLElement);
  }
}
