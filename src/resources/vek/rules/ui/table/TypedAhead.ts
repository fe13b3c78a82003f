import keyName from "vek/m/list/keyName";
import type Lifetime from "vek/ui/util/Lifetime";

/** The text of one place. */
interface Typed {
  /** The key that has led there. */
  by: string;
  letters: string[];
  caret: number;
}

/** Rows count from 0, and columns from 1. Before them are the headers, which take no text. */
interface CellText {
  row: number;
  column: number;
  text: string;
  caret: number;
}

const MODIFIERS = ["Shift", "Control", "Alt", "AltGraph", "Meta", "CapsLock"];

/** Within a text that is being written. */
const CARET_STEPS: Record<string, number> = {
  ...{ ArrowLeft: -1, ArrowUp: -Infinity, Home: -Infinity, PageUp: -Infinity },
  ...{ ArrowRight: 1, ArrowDown: Infinity, End: Infinity, PageDown: Infinity },
};

/** From cell to cell, as in the grid. */
const CELL_STEPS: Record<string, [rows: number, columns: number]> = {
  ...{ Next: [0, 1], Previous: [0, -1], ArrowDown: [1, 0], ArrowUp: [-1, 0] },
  ...{ Home: [0, -Infinity], End: [0, Infinity], Tab: [0, 1], "Shift+Tab": [0, -1] },
};

/** From a text that is being written. */
const TEXT_STEPS: Record<string, string | undefined> = { Enter: "ArrowDown", "Shift+Enter": "ArrowUp" };

/** They lead to what isn't known here. */
const AWAY = { cells: ["PageUp", "PageDown"], field: ["Tab", "Shift+Tab", "Enter", "Escape"] };

const ERASERS = ["Backspace", "Delete"];
/** What is typed next takes the place of the text, or of its last word. Rather nothing stands there than a wrong number. */
const REPLACING = ["Ctrl+a", "Ctrl+Backspace"];

/**
 * Keeps what the user types while the place for it is still on its way. If only the first letters were lost, the rest of a
 * number would stand there, and nobody could tell it from a whole one.
 */
export default class TypedAhead {
  private readonly typed: Typed[] = [{ by: "", letters: [], caret: 0 }];
  /** The last is still being written. Otherwise the next letter replaces it, as in the cells of the grid. */
  private isOpen: boolean;
  /** The user has gone elsewhere, and what he types from then on is for there. */
  private hasGone = false;
  /** There has been something to keep. */
  hasBegun = false;
  private readonly listening: Lifetime;

  constructor(
    owner: Lifetime,
    private readonly place: "cells" | "field",
    private readonly onBegin?: () => void,
  ) {
    this.isOpen = place === "field";
    this.listening = owner.renew("typedAhead");
    // Before the cover of what is busy stops them.
    this.listening.listen(window, "keydown", (event) => this.follow(event), { capture: true });
  }

  /** @returns Whether the user is to be led to the place. */
  end(): boolean {
    this.listening.end();
    return !this.hasGone;
  }

  get texts(): string[] {
    return this.typed.map(({ letters }) => letters.join(""));
  }

  /** Of the first text. */
  get caret(): number {
    return this.typed[0].caret;
  }

  /**
   * @param first The row in which the user has begun to type.
   * @returns The cells that he has gone through, and whether he is still writing in the last one.
   */
  findCells(first: number, rowCount: number, columnCount: number): { cells: CellText[]; isOpen: boolean } {
    const cells: CellText[] = [];
    let [row, column] = [first, 1];
    for (const { by, letters, caret } of this.typed) {
      const [down, along] = CELL_STEPS[by] ?? [0, 0];
      row = Math.min(Math.max(row + down, -1), rowCount - 1);
      column += along;
      if (by.endsWith("Tab") && (column < 1 || column > columnCount)) {
        [row, column] = column < 1 ? [row - 1, columnCount] : [row + 1, 1];
        // Out of the grid.
        if (row < 0 || row >= rowCount) return { cells, isOpen: false };
      }
      column = Math.min(Math.max(column, 0), columnCount);
      cells.push({ row, column, text: row < 0 || column < 1 ? "" : letters.join(""), caret });
    }
    return { cells, isOpen: this.isOpen };
  }

  private follow(event: KeyboardEvent): void {
    const { key, repeat, target } = event;
    const isCommand = (event.ctrlKey || event.metaKey || event.altKey) && !event.getModifierState("AltGraph");
    const isLetter = [...key].length === 1;
    // The key that has begun it all may still be down, and another field has its own text.
    if (MODIFIERS.includes(key) || (repeat && !isLetter) || (target as Element).matches?.(":read-write")) return;
    // Commands, such as one that saves, lead nowhere.
    if (this.hasGone || !(isLetter && !isCommand ? this.write(key) : this.press(key, keyName(event)))) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  }

  private write(letter: string): boolean {
    const { last } = this;
    // On the button that still has the focus it is another press.
    if (letter === " " && !last.letters.length) return true;
    if (!this.isOpen) this.empty();
    last.letters.splice(last.caret++, 0, letter);
    this.isOpen = true;
    if (!this.hasBegun) this.onBegin?.();
    this.hasBegun = true;
    return true;
  }

  /** @returns Whether the key has a meaning in the place. */
  private press(key: string, name: string): boolean {
    const { isOpen, last } = this;
    if (isOpen && key in CARET_STEPS && !name.includes("+")) {
      last.caret = Math.min(Math.max(last.caret + CARET_STEPS[key], 0), last.letters.length);
      return true;
    }
    this.hasGone = AWAY[this.place].includes(name);
    if (this.hasGone) return false;
    const step = (isOpen && TEXT_STEPS[name]) || name;
    if (step in CELL_STEPS) {
      this.typed.push({ by: step, letters: [], caret: 0 });
      this.isOpen = step.endsWith("Tab");
    } else if (name === "Enter") this.isOpen = true;
    else if (name === "Escape") this.isOpen = false;
    else if (REPLACING.includes(name) || (!isOpen && ERASERS.includes(name))) this.empty();
    else if (!ERASERS.includes(name)) return false;
    else if (name === "Delete") last.letters.splice(last.caret, 1);
    else if (last.caret) last.letters.splice(--last.caret, 1);
    return true;
  }

  private empty(): void {
    Object.assign(this.last, { letters: [], caret: 0 });
  }

  private get last(): Typed {
    return this.typed[this.typed.length - 1];
  }
}
