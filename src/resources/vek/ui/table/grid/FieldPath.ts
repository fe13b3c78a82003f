import pressSeries from "vek/ui/core/input/pressSeries";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import type Table from "../Table";
import type { Cell } from "./CellFocus";
import FoundOrder from "./FoundOrder";

/** Finds the control that is meant in a row, whichever record that has. */
type Find = (row: HTMLElement) => HTMLElement | undefined;

/** A row that is still to be read. */
interface Ahead {
  index: number;
  find: Find;
  /** What has been typed for it: letters, and the keys that lead on from there. */
  keys: string[];
}

/** The user is led to a row that isn't there. What he types is meant for no other one. */
interface Nowhere {
  /** Has the focus meanwhile. */
  cellId: string;
  find: Find;
  /** Behind the last row. Otherwise the record is gone, and others follow. */
  isEnd: boolean;
  /** Who has typed nothing since the last key that leads on may well mean the cell that he sees. */
  hasTyped: boolean;
}

const STEPS = ["Enter", "Shift+Enter", "Tab", "Shift+Tab"];
const VERTICAL = ["ArrowDown", "ArrowUp"];
const AWAY = /Escape|Arrow|Next|Previous|Home|End|Page/;
const TEXT_FIELD = "input:not([type=checkbox], [type=radio], [type=button], [type=search])";
/** Takes a value with each Enter. */
const OF_SEVERAL = ".vekMMultiInputBorder *, .vekMMultiComboBoxBorder *";

/**
 * The way of those who fill in a grid without looking up: Enter leads to the field below, Tab to the next. Where the row is
 * yet to be read, what they type waits for it; where it is gone, that gets into no other.
 */
export default class FieldPath {
  private order?: FoundOrder;
  private ahead?: Ahead;
  private nowhere?: Nowhere;
  /** F2 has just led out of a field. */
  private isBetween = false;

  constructor(private readonly table: Table) {}

  /** To be called when the user goes to a place by pointer, or comes into the grid. */
  end(): void {
    this.order = this.ahead = this.nowhere = undefined;
  }

  /** @param key With the keys held beside it. @returns Whether the key has been dealt with. */
  take(event: ControlEvent, key: string, cell: Cell): boolean {
    if (event.target === cell.node) return this.takeOnCell(event, key, cell);
    if (cell.index < 0) return false;
    this.isBetween = key === "F2";
    this.keepOrder(cell.index);
    if (!STEPS.includes(key)) return false;
    if (key.endsWith("Enter") && !event.target.matches(`${TEXT_FIELD}:not(${OF_SEVERAL})`)) return false;
    // The entry may have opened a dialog.
    return document.activeElement === event.target && this.step(key, event.target, cell);
  }

  /** To be called when the row with the user's field has left the view, and the focus is on a cell of another. */
  lose(): void {
    const cell = this.table._oFocus.cellOf(document.activeElement);
    if (cell && this.order?.index === -1)
      this.goNowhere(cell, { find: fieldAt(cell.place), isEnd: false, hasTyped: true });
  }

  /** To be called when rows have come. */
  goOn(): void {
    const { ahead, table } = this;
    if (!ahead) return;
    const cell = table._oFocus.cellOf(document.activeElement);
    const isWaiting = cell?.index === ahead.index && cell.node === document.activeElement;
    const isThere = table._oSource.contextAt(ahead.index) !== undefined;
    if (isWaiting && !isThere && ahead.index < table._oSource.length && !table._oSource.hasFailed) return;
    this.ahead = undefined;
    if (isWaiting && isThere) this.goTo(this.order?.index ?? ahead.index, ahead.find, cell, ahead.keys);
  }

  private takeOnCell(event: ControlEvent, key: string, cell: Cell): boolean {
    const { isBetween } = this;
    this.isBetween = false;
    if (this.typeAhead(event, key, cell) || this.typeNowhere(event, key, cell)) return true;
    if (isBetween && VERTICAL.includes(key)) return this.lead(key, toCell, cell);
    // Who goes from cell to cell sees where he is.
    if (key === "Enter" || AWAY.test(key)) this.order = undefined;
    return false;
  }

  /** Keys on the cell of the row that is awaited are meant for its field, but for those that lead away. */
  private typeAhead(event: ControlEvent, key: string, { index }: Cell): boolean {
    if (this.ahead?.index !== index) return false;
    const { keys } = this.ahead;
    if (isLetter(event) || STEPS.includes(key)) keys.push(isLetter(event) ? event.key : key);
    else if (key === "Backspace" && !STEPS.includes(keys.at(-1) ?? "Tab")) keys.pop();
    else {
      if (AWAY.test(key)) this.ahead = undefined;
      return false;
    }
    return true;
  }

  private typeNowhere(event: ControlEvent, key: string, cell: Cell): boolean {
    const { nowhere } = this;
    if (nowhere?.cellId !== cell.node.id) return false;
    const { find, hasTyped, isEnd } = nowhere;
    // The space bar selects the row.
    if ((isLetter(event) && (hasTyped || key !== " ")) || key === "Backspace") {
      nowhere.hasTyped = true;
      return true;
    }
    const leadsOn = STEPS.includes(key) || key === "F2";
    if (!leadsOn && !AWAY.test(key)) return false;
    this.nowhere = undefined;
    if (!isEnd && key.endsWith("Enter")) return this.lead(key, find, cell);
    if (!isEnd && VERTICAL.includes(key)) return this.lead(key, toCell, cell);
    if (!hasTyped || !leadsOn || (isEnd && key.endsWith("Tab"))) return false;
    this.nowhere = { ...nowhere, hasTyped: false };
    return true;
  }

  private keepOrder(index: number): void {
    if (!this.order?.isAt(index)) this.order = new FoundOrder(this.table._oSource, index);
  }

  /**
   * @param later What was typed after the key, if that was some time ago: the browser has no part in it then.
   * @returns False where the browser goes on by itself, or out of the grid.
   */
  private step(key: string, field: HTMLElement, cell: Cell, later?: string[]): boolean {
    const isDown = key.endsWith("Enter");
    const direction = directionOf(key);
    const fields = dom.tabbables(isDown ? cell.node : cell.node.parentElement);
    const at = fields.indexOf(field);
    const neighbour = isDown ? undefined : fields[at + direction];
    if (neighbour) {
      if (later) this.enter(neighbour, later);
      return !!later;
    }
    this.keepOrder(cell.index);
    const endOf: Find = (row) => dom.tabbables(row).at(direction > 0 ? 0 : -1);
    return this.lead(key, isDown ? fieldAt(cell.place, at) : endOf, cell, later);
  }

  /** To the row that was the next one when the user began to type. */
  private lead(key: string, find: Find, cell: Cell, later?: string[]): boolean {
    const [isTab, isArrow] = [key.endsWith("Tab"), VERTICAL.includes(key)];
    const direction = directionOf(key);
    const next = this.order?.go(direction, cell.index);
    if (next === undefined) {
      if (isArrow || (isTab && !later)) return false;
      this.goNowhere(cell, { find, isEnd: true, hasTyped: !!later?.length });
      return true;
    }
    const row = cell.node.parentElement as HTMLElement;
    const isBeside = next >= 0 && this.reveal(next) === row[direction > 0 ? "nextSibling" : "previousSibling"];
    if (isBeside && isTab && !later) return false;
    this.goTo(next, find, cell, later);
    return true;
  }

  private goTo(index: number, find: Find, cell: Cell, keys: string[] = []): void {
    if (index < 0) {
      this.goNowhere(cell, { find, isEnd: false, hasTyped: true });
      return;
    }
    const row = this.reveal(index);
    // Each stroke counts for the field that the one before has led to.
    pressSeries.startAnew();
    const field = row && find(row);
    if (field) this.enter(field, keys);
    else this.table._oFocus.goTo(index, cell.place);
    if (!row) this.ahead = { index, find, keys };
  }

  /** What is typed on must not get into this row with the next Enter. */
  private goNowhere({ node }: Cell, state: Omit<Nowhere, "cellId">): void {
    node.focus({ preventScroll: true });
    this.nowhere = { ...state, cellId: node.id };
  }

  /** @returns Nothing for a row that has yet to be read. */
  private reveal(index: number): HTMLElement | undefined {
    const { _oSource: source, _oViewport: viewport } = this.table;
    viewport.reveal(index);
    const context = source.contextAt(index);
    const find = () => this.table.getRows().find((row) => row.getIndex() === index);
    // Rows may have moved without having been drawn yet.
    if (context && find()?._oContent?.context !== context) this.table._showRows();
    return context && (find()?.getDomRef() as HTMLElement | undefined);
  }

  /** @param keys What has been typed for the field. */
  private enter(field: HTMLElement, keys: string[] = []): void {
    dom.enterField(field);
    const end = keys.findIndex((key) => STEPS.includes(key));
    const text = keys.slice(0, end < 0 ? keys.length : end).join("");
    if (text && field instanceof HTMLInputElement && field.matches(TEXT_FIELD)) {
      field.value = text;
      field.dispatchEvent(new InputEvent("input", { bubbles: true, data: text, inputType: "insertText" }));
    }
    const cell = this.table._oFocus.cellOf(field);
    if (end >= 0 && cell) this.step(keys[end], field, cell, keys.slice(end + 1));
  }
}

const isLetter = ({ key, ctrlKey, metaKey }: ControlEvent): boolean => key.length === 1 && !ctrlKey && !metaKey;

const directionOf = (key: string): 1 | -1 => (key.startsWith("Shift") || key === "ArrowUp" ? -1 : 1);

/** For a key that leads from cell to cell. */
const toCell: Find = () => undefined;

const fieldAt =
  (place: number, at = 0): Find =>
  (row) => {
    const found = dom.tabbables(row.children[place]);
    return found[at] ?? found[0];
  };
