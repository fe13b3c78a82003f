import pressSeries from "vek/ui/core/input/pressSeries";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import type Table from "../Table";
import type { Cell } from "./CellFocus";

/** Finds the control that is meant in a row, whichever record that has. */
type Find = (row: HTMLElement) => HTMLElement | undefined;

/** For a row that is still to be read. */
interface Ahead {
  index: number;
  find: Find;
  /** What has been typed for it: letters, and the keys that lead on from there. */
  keys: string[];
  /** There is no such row: it would be the one behind the last, whose cell has the focus. */
  isMissing?: boolean;
}

const STEPS = ["Enter", "Shift+Enter", "Tab", "Shift+Tab"];
const AWAY = /Escape|Arrow|Next|Previous|Home|End|Page/;
const TEXT_FIELD = "input:not([type=checkbox], [type=radio], [type=button], [type=search])";
/** Takes a value with each Enter. */
const OF_SEVERAL = ".vekMMultiInputBorder *, .vekMMultiComboBoxBorder *";

/**
 * The way of those who fill in a grid without looking up: Enter leads to the field below, Tab to the next. Where the row is
 * yet to be read, what they type waits for it.
 */
export default class FieldPath {
  private ahead?: Ahead;

  constructor(private readonly table: Table) {}

  /** @param key With the keys held beside it. @returns Whether the key has been dealt with. */
  take(event: ControlEvent, key: string, cell: Cell): boolean {
    if (event.target === cell.node) return this.typeAhead(event, key, cell);
    if (cell.index < 0 || !STEPS.includes(key)) return false;
    if (key.endsWith("Enter") && !event.target.matches(`${TEXT_FIELD}:not(${OF_SEVERAL})`)) return false;
    // The entry may have opened a dialog.
    return document.activeElement === event.target && this.step(key, event.target, cell);
  }

  /** To be called when the user goes to a place by pointer. */
  end(): void {
    this.ahead = undefined;
  }

  /** To be called when rows have come. */
  goOn(): void {
    const { ahead, table } = this;
    if (!ahead || ahead.isMissing) return;
    const cell = table._oFocus.cellOf(document.activeElement);
    const isWaiting = cell?.index === ahead.index && cell.node === document.activeElement;
    const isThere = table._oSource.contextAt(ahead.index) !== undefined;
    if (isWaiting && !isThere && ahead.index < table._oSource.length && !table._oSource.hasFailed) return;
    this.ahead = undefined;
    const field = isWaiting && isThere && ahead.find(cell.node.parentElement as HTMLElement);
    if (field) this.enter(field, ahead.keys);
  }

  /** Keys on the cell of the row that is awaited are meant for its field, but for those that lead away. */
  private typeAhead(event: ControlEvent, key: string, { index }: Cell): boolean {
    const { keys, isMissing = false } = (this.ahead?.index === index && this.ahead) || {};
    const isLetter = event.key.length === 1 && !event.ctrlKey && !event.metaKey;
    if (!keys) return false;
    // Who has typed nothing since for that row may well mean the last one.
    const leadsBack = isMissing && (key.endsWith("Tab") || STEPS.includes(keys.at(-1) ?? "Enter"));
    if (isLetter || (STEPS.includes(key) && !leadsBack)) keys.push(isLetter ? event.key : key);
    else if (key === "Backspace" && !STEPS.includes(keys.at(-1) ?? "Tab")) keys.pop();
    else {
      if (leadsBack || AWAY.test(key)) this.ahead = undefined;
      return false;
    }
    return true;
  }

  /**
   * @param later What was typed after the key, if that was some time ago: the browser has no part in it then.
   * @returns False where the browser goes on by itself, or out of the grid.
   */
  private step(key: string, field: HTMLElement, { node, index, place }: Cell, later?: string[]): boolean {
    const { _oSource: source, _oViewport: viewport, _oFocus: focus } = this.table;
    const direction = key.startsWith("Shift") ? -1 : 1;
    const isDown = key.endsWith("Enter");
    const fields = dom.tabbables(isDown ? node : node.parentElement);
    const at = fields.indexOf(field);
    const neighbour = isDown ? undefined : fields[at + direction];
    if (neighbour) {
      if (later) this.enter(neighbour, later);
      return !!later;
    }
    const next = index + direction;
    if (next < 0 || next >= source.length) {
      if (isDown || later) node.focus({ preventScroll: true });
      // What is typed on is meant for no row, and must not get into this one with the next Enter.
      if (isDown) this.ahead = { index, find: () => undefined, keys: later ?? [], isMissing: true };
      return isDown;
    }
    const find: Find = (row) => {
      const found = dom.tabbables(isDown ? row.children[place] : row);
      return isDown ? (found[at] ?? found[0]) : found.at(direction > 0 ? 0 : -1);
    };
    viewport.reveal(next);
    const isThere = source.contextAt(next) !== undefined;
    if (isThere && !isDown && !later) return false;
    // Each stroke counts for the field that the one before has led to.
    pressSeries.startAnew();
    const row = this.table.getRows().find((each) => each.getIndex() === next);
    const target = isThere && row ? find(row.getDomRef() as HTMLElement) : undefined;
    if (target) this.enter(target, later);
    else focus.goTo(next, place);
    if (!isThere) this.ahead = { index: next, find, keys: later ?? [] };
    return true;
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
