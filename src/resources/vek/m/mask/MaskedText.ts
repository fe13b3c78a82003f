import latinDigits from "vek/ui/core/format/latinDigits";
import narrowSigns from "vek/ui/core/format/narrowSigns";

/** A fixed character, or the test for the one that may be put there. */
export type Slot = string | RegExp;

/** What parts letters and digits: others may write other signs (Japanese keyboards "ー"), or none. A tab parts two texts. */
const PARTING = /[\p{P}\p{Zs}\u2212ー]/u;

/** A text of fixed length, in which typing overwrites and deleting leaves gaps. */
export default class MaskedText {
  protected readonly slots: Slot[];
  protected readonly placeholder: string;
  /** By slot; empty for gaps and fixed characters. */
  protected readonly entered: string[];
  /** What was there before each edit. Browsers forget their own steps once a script has written the text. */
  private readonly steps: string[] = [];

  constructor(slots: Slot[], placeholder: string) {
    this.slots = slots;
    this.placeholder = placeholder;
    this.entered = slots.map(() => "");
  }

  toString(): string {
    const characters = this.slots.map((slot, index) => (typeof slot === "string" ? slot : this.entered[index]));
    return characters.map((character) => character || this.placeholder).join("");
  }

  isEmpty(): boolean {
    return !this.entered.some(Boolean);
  }

  isComplete(): boolean {
    return this.slots.every((slot, index) => typeof slot === "string" || this.entered[index]);
  }

  /** The first slot from a position on that takes a character, or else the end. */
  nextOpen(position: number): number {
    const index = this.slots.findIndex((slot, other) => other >= position && typeof slot !== "string");
    return index < 0 ? this.slots.length : index;
  }

  /** Replaces all by a text, with or without the fixed characters. @returns Whether nothing of it was lost. */
  load(text: string): boolean {
    this.entered.fill("");
    let position = 0;
    let isWhole = true;
    for (const character of text) {
      if (this.slots[position] === character) position++;
      else {
        position = this.nextOpen(position);
        const fitting = this.fit(position, character);
        if (fitting) this.entered[position++] = fitting;
        else if (character === this.placeholder && position < this.slots.length) position++;
        else isWhole = false;
      }
    }
    return isWhole;
  }

  /** Keeps what is there for `undo`, if the work makes something else of it. */
  undoably<Result>(work: () => Result): Result {
    const former = this.toString();
    const result = work();
    if (this.toString() !== former) this.steps.push(former);
    return result;
  }

  /** @returns The place of the last edit, which is gone. Nothing if there was none. */
  undo(): number | undefined {
    const former = this.steps.pop();
    if (former === undefined) return undefined;
    const edited = this.toString();
    this.load(former);
    return this.nextOpen([...former].findIndex((character, index) => character !== edited[index]));
  }

  /** What is shown now isn't the user's doing. */
  forgetSteps(): void {
    this.steps.length = 0;
  }

  /**
   * Follows the browser's own editing of the text, whichever keyboard or clipboard was behind it.
   * @param caret In the edited text, behind what was inserted.
   * @returns Where the caret belongs. Nothing if more than a key was entered and not all of it fits: cut, it would be
   * another text.
   */
  follow(
    edited: string,
    caret: number,
    { data, inputType = "" }: { data?: string | null; inputType?: string },
  ): number | undefined {
    const former = this.toString();
    const end = former.length - (edited.length - caret);
    let start = 0;
    if (data) start = caret - data.length;
    else while (start < Math.min(caret, end) && edited[start] === former[start]) start++;
    const isEdit = start >= 0 && start <= end && former.slice(0, start) === edited.slice(0, start);
    if (!isEdit || former.slice(end) !== edited.slice(caret)) return this.replace(0, former.length, edited);
    if (start < caret || start === end) return this.replace(start, end, edited.slice(start, caret));
    return this.remove(start, end, inputType.endsWith("Forward"));
  }

  protected replace(start: number, end: number, entered: string): number | undefined {
    const text = entered.trim();
    if ([...text].length < 2) return this.enter(start, end, entered).caret;
    if (this.isRearranged(text)) return undefined;
    const former = [...this.entered];
    // A copied text can begin with the fixed characters that the caret stands behind.
    const isAtFirst = start > 0 && !former.slice(0, start).some(Boolean);
    const isWhole = isAtFirst && text.startsWith(this.toString().slice(0, start));
    const starts = isWhole ? [0, start] : isAtFirst ? [start, 0] : [start];
    for (const from of starts) {
      const { caret, fits } = this.enter(from, end, text);
      if (fits) return caret;
      this.entered.splice(0, former.length, ...former);
    }
    return undefined;
  }

  /** Whether the text has the mask's groups in another order, as "2027-01-14" has those of "99.99.9999". */
  private isRearranged(text: string): boolean {
    const own = this.slots.map((slot) => (typeof slot === "string" ? " " : "9")).join("");
    const [wanted, given] = [own, text].map(
      (parted) => parted.match(/[\p{L}\p{N}]+/gu)?.map(({ length }) => length) ?? [],
    );
    return `${given}` !== `${wanted}` && `${given.sort()}` === `${wanted.sort()}`;
  }

  protected enter(start: number, end: number, text: string): { caret: number; fits: boolean } {
    const former = this.entered.slice(start, end);
    this.entered.fill("", start, end);
    let position = start;
    let fits = true;
    for (const character of text) {
      const open = this.nextOpen(position);
      const isFixed = [character, narrowSigns(character)].includes(this.slots[position] as string);
      position = isFixed ? this.pass(position) : this.put(open, character);
      fits &&= isFixed || position > open || character === this.placeholder || PARTING.test(character);
    }
    if (!text || this.entered.slice(start, end).some(Boolean)) return { caret: this.nextOpen(position), fits };
    // A key that fits nowhere deletes nothing, whatever was selected.
    this.entered.splice(start, end - start, ...former);
    return { caret: position > start ? this.nextOpen(position) : start, fits };
  }

  /** A key that meets a fixed character deletes the one beyond it. */
  private remove(start: number, end: number, isForward: boolean): number {
    const isFixed = this.nextOpen(start) >= end;
    const before = this.slots.findLastIndex((slot, index) => index < start && typeof slot !== "string");
    const from = isFixed && !isForward ? Math.max(before, 0) : start;
    const to = isFixed && isForward ? this.nextOpen(end) + 1 : end;
    this.entered.fill("", from, to);
    return isForward && end - start === 1 ? Math.min(to, this.slots.length) : this.nextOpen(from);
  }

  /** A fixed character was typed. */
  protected pass(position: number): number {
    return position + 1;
  }

  /** @returns The position for the next character. */
  protected put(position: number, character: string): number {
    const fitting = this.fit(position, character);
    if (!fitting) return position;
    this.entered[position] = fitting;
    return position + 1;
  }

  /** The character as the slot takes it: digits of any script stand for 0 to 9 where it asks for those. */
  private fit(position: number, character: string): string | undefined {
    const slot = this.slots[position];
    if (!(slot instanceof RegExp) || character === this.placeholder) return undefined;
    const forms = [character, narrowSigns(latinDigits(character))];
    return forms.find((form) => form.length === 1 && slot.test(form));
  }
}
