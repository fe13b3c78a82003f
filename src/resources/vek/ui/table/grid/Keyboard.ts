/*
 * Turns key presses in the grid into moves of the focus, selection, and work on columns or tree
 * nodes. A press goes first to the field path, then to the table of actions for header or rows,
 * then to the one that holds anywhere. The first action that doesn't return false consumes the
 * key. Inside a control most keys are left alone.
 */
import FieldPath from "vek/m/list/FieldPath";
import keyName from "vek/m/list/keyName";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import type Table from "../Table";
import type { Cell } from "./CellFocus";
import GridFields from "./GridFields";

/** Answers false to leave the key to the next table of actions, and then to the browser. */
type Action = (table: Table, cell: Cell) => unknown;
type Actions = Record<string, Action | undefined>;

const RESIZE_STEP = 16;
const PRESSED = "a, button, [role=button], [role=link], [role=checkbox]";
const SCROLLING_KEYS = ["Next", "Previous", "ArrowDown", "ArrowUp", "Home", "End", "PageDown", "PageUp"];

/**
 * The sums are passed on unchecked, even as Infinity, so goTo has to bound them. ArrowUp in row 0
 * asks for -1, and negative indices are header rows.
 */
const go =
  (rows: number, places: number): Action =>
  (table, { index, place }) =>
    table._oFocus.goTo(index + rows, place + places);

/**
 * The lower limit depends on the start: with a page of 10, PageUp from row 3 gives max(-7, 0) = 0,
 * while from header row -1 it gives max(-11, -1) = -1 and stays there.
 */
const page =
  (direction: number): Action =>
  (table, { index, place }) =>
    table._oFocus.goTo(Math.max(index + direction * table._oViewport.pageSize, Math.min(index, 0)), place);

const extend =
  (direction: number): Action =>
  (table, { index, place }) => {
    // In row 0 an upward step has equal ends, which Picking.extend ignores, so the selection stays
    // as it is.
    table._oPicking.extend(index, Math.max(index + direction, 0));
    table._oFocus.goTo(Math.max(index + direction, 0), place);
  };

const turn =
  (expand: boolean): Action =>
  (table, { index }) =>
    table._turnNode(index, expand);

/**
 * False in other cells lets the same key fall through to ANYWHERE and move the focus instead.
 */
const inTreeCell =
  (action: Action): Action =>
  (table, cell) =>
    cell.place === table._oPlan.offset && action(table, cell);

/**
 * The cell can itself be tabbable, so it is skipped. Without a control the answer is false, and F2
 * is left to the browser.
 */
const enterControl: Action = (_table, { node }) => {
  const control = dom.tabbables(node).find((each) => each !== node);
  if (control) dom.enterField(control);
  return !!control;
};

const ANYWHERE: Actions = {
  Next: go(0, 1),
  Previous: go(0, -1),
  ArrowDown: go(1, 0),
  ArrowUp: go(-1, 0),
  Home: go(0, -Infinity),
  End: go(0, Infinity),
  "Ctrl+Home": (table) => table._oFocus.goTo(0, 0),
  "Ctrl+End": go(Infinity, Infinity),
  PageDown: page(1),
  PageUp: page(-1),
  "Ctrl+a": (table) => table._oPicking.toggleAll(),
  F2: enterControl,
};

const IN_ROW: Actions = {
  Next: inTreeCell(turn(true)),
  Previous: inTreeCell(turn(false)),
  "+": turn(true),
  "Shift++": turn(true),
  "-": turn(false),
  " ": (table, { index }) => table._oPicking.toggle(index),
  "Ctrl+ ": (table, { index }) => table._oPicking.toggle(index),
  "Shift+ ": (table, { index }) => table._oPicking.pickRange(index),
  "Shift+ArrowDown": extend(1),
  "Shift+ArrowUp": extend(-1),
  // Tries a control, then the tree node, then selection. The toggle returns undefined, not false,
  // so Enter is consumed in any row.
  Enter: (table, cell) =>
    enterControl(table, cell) ||
    (cell.place === table._oPlan.offset && table._turnNode(cell.index)) ||
    table._oPicking.toggle(cell.index),
};

const IN_HEADER: Actions = {
  Enter: (table, { place }) => table._pressHeader(place),
  " ": (table, { place }) => table._pressHeader(place),
  "Alt+ArrowDown": (table, { place }) => table._oArranging.openFilter(place),
  "Shift+Next": (table, { place }) => table._oColumnDrag.resizeBy(place, RESIZE_STEP),
  "Shift+Previous": (table, { place }) => table._oColumnDrag.resizeBy(place, -RESIZE_STEP),
  "Ctrl+Next": (table, { place }) => table._oColumnDrag.move(place, place + 1),
  "Ctrl+Previous": (table, { place }) => table._oColumnDrag.move(place, place - 1),
};

/** The keys of a grid. Within a cell's control they are the control's, except those that lead back to the cell. */
export default class Keyboard {
  readonly path: FieldPath;

  constructor(private readonly table: Table) {
    this.path = new FieldPath(new GridFields(table));
  }

  /** Whether the focus is moving on from a control because of the Tab key. */
  get isTabbing(): boolean {
    // True from a Tab press within a control until its timer of 0 ms has run, so it covers the
    // focus events of that press.
    return this.table.lifetime.isPending("tabbing");
  }

  onmousedown(): void {
    this.path.end();
  }

  onkeydown(event: ControlEvent): void {
    const { table } = this;
    const cell = table._oFocus.meantCellOf(event.target);
    if (!cell) return;
    const key = keyName(event);
    const isInControl = event.target !== cell.node;
    if (isInControl && event.key === "Tab") table.lifetime.start("tabbing", 0, () => {});
    // Comes before the Tab branch, so the path can take Tab as well.
    if (!event.isDefaultPrevented() && this.path.take(event, key, cell)) {
      event.preventDefault();
      event.setMarked();
      return;
    }
    // The default is not prevented: the browser still moves the focus, from wherever leaveGrid has
    // left it. A marked event gets this far too, as the mark is tested only below.
    if (event.key === "Tab") {
      if (!isInControl) table._oFocus.leaveGrid(event.shiftKey ? "backward" : "forward");
      return;
    }
    if (event.isMarked()) return;
    // What is only pressed has no use for them, and the browser would scroll its row away.
    if (!isInControl || (SCROLLING_KEYS.includes(key) && event.target.matches(PRESSED))) {
      // The specific table comes first, so its entry for a key wins over the general one unless it
      // returns false.
      const actions = [(cell.index < 0 ? IN_HEADER : IN_ROW)[key], ANYWHERE[key]];
      if (!actions.some((action) => action && action(table, cell) !== false)) return;
    } else if (key === "Escape" || key === "F2") {
      // Leads from the control back to its cell, without letting the browser scroll.
      cell.node.focus({ preventScroll: true });
    } else {
      return;
    }
    event.preventDefault();
    event.setMarked();
  }
}
