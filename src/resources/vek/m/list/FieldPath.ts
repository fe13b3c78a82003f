import dom from "vek.util.dom";
import FoundOrder, { type PresentRows, type RowsAround } from "./FoundOrder";
import StrayTyping from "./StrayTyping";
import strokes, { type Stroke } from "./strokes";

/** Where a field stands. */
export interface FieldCell {
  /** Has the focus when none of its controls has it. */
  node: HTMLElement;
  /** The row's place; -1 for a header. */
  index: number;
  place: number;
}

/** A table that can be filled in. */
export interface FieldTable extends PresentRows {
  cellOf(node: Element | null): FieldCell | undefined;
  /** What Tab reaches in a place of the row, or in all of it. */
  fieldsIn(row: Element | null, place?: number): HTMLElement[];
  /** Brings the row into view, or has it read. @returns Nothing for one that isn't there yet. */
  reveal(index: number): HTMLElement | undefined;
  /** Whether the row may still come. */
  isAwaited(index: number): boolean;
  /** Gives the focus to a cell, or to the nearest one that is there. */
  focusCell(index: number, place: number): void;
}

/** Finds the control that is meant in a row, whichever record that has. */
type Find = (row: HTMLElement) => HTMLElement | undefined;

/** A row that is still to be read. */
interface Ahead {
  index: number;
  /** The row that has the focus meanwhile. */
  from: number | undefined;
  find: Find;
  /** What has been typed for it: letters, and the keys that lead on from there. */
  keys: string[];
}

/** The user is led to a row that isn't there. What he types is meant for no other one. */
interface Nowhere {
  /** Has the focus meanwhile. */
  cellId: string;
  find: Find;
  /** Behind the last row. Otherwise the record is gone or has no such field, and others follow. */
  isEnd: boolean;
  typing: StrayTyping;
}

const VERTICAL = ["ArrowDown", "ArrowUp"];
const TEXT_FIELD = "input:not([type=checkbox], [type=radio], [type=button], [type=search])";
/** Takes a value with each Enter. */
const OF_SEVERAL = ".vekMMultiInputBorder *, .vekMMultiComboBoxBorder *";

/**
 * The way of those who fill in a table without looking up: Enter leads to the field below, Tab to the next. Where the row is
 * yet to be read, what they type waits for it; where it is gone, that gets into no other.
 */
export default class FieldPath {
  private order?: FoundOrder;
  /** Leads to what he typed in last. */
  private typed?: Find;
  /** His place among the rows before they changed. */
  private former?: FoundOrder;
  private ahead?: Ahead;
  private nowhere?: Nowhere;
  /** F2 has just led out of a field. */
  private isBetween = false;

  constructor(private readonly table: FieldTable) {}

  /** To be called when the user goes to a place by pointer, or comes into the table. */
  end(): void {
    this.order = this.ahead = this.nowhere = undefined;
  }

  /** To be called before an entry reaches its record, and may have the rows move. */
  keepOrder({ index, place }: FieldCell, field: HTMLElement): void {
    this.nowhere = undefined;
    this.typed = field.matches(":read-write") ? this.fieldAt(place) : undefined;
    if (!this.order?.isAt(index)) this.order = new FoundOrder(this.table, index);
  }

  /** @param key With the keys held beside it. @returns Whether the key has been dealt with. */
  take(event: Stroke, key: string, cell: FieldCell): boolean {
    const field = event.target as HTMLElement;
    if (field === cell.node) return this.takeOnCell(event, key, cell);
    if (cell.index < 0) return false;
    this.isBetween = key === "F2";
    this.keepOrder(cell, field);
    if (!strokes.isStep(key)) return false;
    if (key.endsWith("Enter") && !field.matches(`${TEXT_FIELD}:not(${OF_SEVERAL})`)) return false;
    // The entry may have opened a dialog.
    return document.activeElement === field && this.step(key, field, cell);
  }

  /**
   * To be called before rows go. Who has come into a field may have typed nothing yet.
   * @param rows Those on show, where the data have changed already.
   */
  notice(rows?: RowsAround): void {
    const { table } = this;
    const field = document.activeElement as HTMLElement;
    const cell = table.cellOf(field);
    if (!cell || cell.index < 0 || field === cell.node || !field.matches(":read-write")) return;
    this.typed = this.fieldAt(cell.place);
    this.former = new FoundOrder(table, cell.index, rows);
  }

  /** To be called when the row that had the focus has left the view, and a cell of another one has got it. */
  lose(): void {
    const { ahead, former, nowhere, table, typed } = this;
    this.former = undefined;
    const cell = table.cellOf(document.activeElement);
    // What is typed ahead is dealt with once the rows are there.
    if (!cell || ahead) return;
    if (nowhere) {
      this.goNowhere(cell, nowhere, true);
      return;
    }
    if (former && former.record !== this.order?.record) this.order = former;
    if (typed && this.order?.index === -1) this.goNowhere(cell, { find: typed, isEnd: false }, true);
  }

  /** To be called when rows have come. */
  goOn(): void {
    const { ahead, table } = this;
    if (!ahead) return;
    const cell = table.cellOf(document.activeElement);
    if (!cell || cell.node !== document.activeElement) {
      this.ahead = undefined;
      return;
    }
    const isWaiting = cell.index === ahead.from;
    const isThere = table.rowAt(ahead.index) !== undefined;
    if (isWaiting && !isThere && table.isAwaited(ahead.index)) return;
    this.ahead = undefined;
    if (isWaiting && isThere) this.goTo(this.order?.index ?? ahead.index, ahead.find, cell, ahead.keys);
    // The rows may have moved under him.
    else this.goNowhere(cell, { find: ahead.find, isEnd: true }, !isWaiting || ahead.keys.length > 0);
  }

  private takeOnCell(event: Stroke, key: string, cell: FieldCell): boolean {
    const { isBetween } = this;
    this.isBetween = false;
    if (this.typeAhead(event, key, cell) || this.typeNowhere(event, key, cell)) return true;
    if (isBetween && VERTICAL.includes(key)) return this.lead(key, toCell, cell);
    // Who goes from cell to cell sees where he is.
    if (key === "Enter" || strokes.leadsAway(key)) this.order = undefined;
    return false;
  }

  /** Keys on the cell of the row that is awaited are meant for its field, but for those that lead away. */
  private typeAhead(event: Stroke, key: string, { index }: FieldCell): boolean {
    const { ahead, table } = this;
    if (ahead?.from !== index) return false;
    if (!table.rowAt(ahead.index) && !table.isAwaited(ahead.index)) {
      this.goOn();
      return false;
    }
    const { keys } = ahead;
    const isLetter = strokes.isLetter(event);
    if (isLetter || strokes.isStep(key)) keys.push(isLetter ? event.key : key);
    else if (key === "Backspace" && keys.at(-1)?.length === 1) keys.pop();
    // The field's text will be selected.
    else if (strokes.isEraser(key)) keys.push("Delete");
    else {
      if (strokes.leadsAway(key)) this.ahead = undefined;
      return false;
    }
    return true;
  }

  private typeNowhere(event: Stroke, key: string, cell: FieldCell): boolean {
    const { nowhere } = this;
    if (nowhere?.cellId !== cell.node.id) {
      this.nowhere = undefined;
      return false;
    }
    const { find, isEnd, typing } = nowhere;
    const isArrow = VERTICAL.includes(key);
    if (!isEnd && (isArrow || key.endsWith("Enter"))) {
      this.nowhere = undefined;
      return this.lead(key, isArrow ? toCell : find, cell);
    }
    const isTaken = typing.take(event, key);
    if (typing.isOver) this.nowhere = undefined;
    return isTaken;
  }

  /**
   * @param later What was typed after the key, if that was some time ago: the browser has no part in it then.
   * @returns False where the browser goes on by itself, or out of the grid.
   */
  private step(key: string, field: HTMLElement, cell: FieldCell, later?: string[]): boolean {
    const isDown = key.endsWith("Enter");
    const direction = directionOf(key);
    const fields = this.table.fieldsIn(rowOf(cell), isDown ? cell.place : undefined);
    const at = fields.indexOf(field);
    const neighbour = isDown ? undefined : fields[at + direction];
    if (neighbour) {
      if (later) this.enter(neighbour, later);
      return !!later;
    }
    this.keepOrder(cell, field);
    const endOf: Find = (row) => this.table.fieldsIn(row).at(direction > 0 ? 0 : -1);
    return this.lead(key, isDown ? this.fieldAt(cell.place, at) : endOf, cell, later);
  }

  /** To the row that was the next one when the user began to type. */
  private lead(key: string, find: Find, cell: FieldCell, later?: string[]): boolean {
    const [isTab, isArrow] = [key.endsWith("Tab"), VERTICAL.includes(key)];
    const direction = directionOf(key);
    const next = this.order?.go(direction, cell.index);
    if (next === undefined) {
      if (isArrow || (isTab && !later)) return false;
      this.goNowhere(cell, { find, isEnd: true }, !!later?.length);
      return true;
    }
    const neighbour = rowOf(cell)?.[direction > 0 ? "nextSibling" : "previousSibling"];
    if (isTab && !later && next >= 0 && this.table.reveal(next) === neighbour) return false;
    this.goTo(next, find, cell, later);
    return true;
  }

  private goTo(index: number, find: Find, cell: FieldCell, keys: string[] = []): void {
    if (index < 0) {
      this.passBy(cell, find, keys, true);
      return;
    }
    const { table } = this;
    const row = table.reveal(index);
    const field = row && find(row);
    if (field) {
      this.enter(field, keys);
      return;
    }
    table.focusCell(index, cell.place);
    const present = table.cellOf(document.activeElement);
    if (!row) this.ahead = { index, from: present?.index, find, keys };
    // What is typed for a field that can't be changed here is meant for no other one.
    else if (find !== toCell && present) this.passBy(present, find, keys, false);
  }

  /** There is nothing to type in, and other rows follow. */
  private passBy(cell: FieldCell, find: Find, keys: string[], hasTyped: boolean): void {
    this.goNowhere(cell, { find, isEnd: false }, hasTyped);
    const end = keys.findIndex((key) => key.endsWith("Enter"));
    if (end >= 0) this.lead(keys[end], find, cell, keys.slice(end + 1));
  }

  /** What is typed on must not get into this row with the next Enter. */
  private goNowhere({ node }: FieldCell, { find, isEnd }: Pick<Nowhere, "find" | "isEnd">, hasTyped: boolean): void {
    node.focus({ preventScroll: true });
    this.nowhere = { cellId: node.id, find, isEnd, typing: new StrayTyping(hasTyped) };
  }

  private fieldAt(place: number, at = 0): Find {
    return (row) => {
      const found = this.table.fieldsIn(row, place);
      return found[at] ?? found[0];
    };
  }

  /** @param keys What has been typed for the field. */
  private enter(field: HTMLElement, keys: string[] = []): void {
    dom.enterField(field);
    const end = keys.findIndex(strokes.isStep);
    const typed = keys.slice(0, end < 0 ? keys.length : end);
    if (typed.length && field instanceof HTMLInputElement && field.matches(TEXT_FIELD)) {
      const text = typed.filter((key) => key.length === 1).join("");
      // The caret only leaves the selected text for another one.
      field.value = "";
      field.value = text;
      field.dispatchEvent(new InputEvent("input", { bubbles: true, data: text, inputType: "insertText" }));
    }
    const cell = this.table.cellOf(field);
    if (end >= 0 && cell) this.step(keys[end], field, cell, keys.slice(end + 1));
  }
}

const directionOf = (key: string): 1 | -1 => (key.startsWith("Shift") || key === "ArrowUp" ? -1 : 1);

/** For a key that leads from cell to cell. */
const toCell: Find = () => undefined;

const rowOf = ({ node }: FieldCell): HTMLElement | null => node.closest("tr");
