import typingOn from "vek/ui/core/input/typingOn";
import type Lifetime from "vek/ui/util/Lifetime";

const MODIFIERS = ["Shift", "Control", "Alt", "AltGraph", "Meta", "CapsLock"];

/**
 * Keeps what the user types while the place for it is still on its way. If only the first letters were lost, the rest of a
 * number would stand there, and nobody could tell it from a whole one.
 */
export default class TypedAhead {
  /** Tab parts them. Where there is but one field, it leads away from it. */
  readonly texts = [""];
  /** The last is still being written. Otherwise the next letter replaces it, as in the cells of the grid. */
  isOpen: boolean;
  /** The user has used keys that lead elsewhere, and what he has typed is for there. */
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
    typingOn.isKept = true;
    this.listening.own(() => (typingOn.isKept = false));
    // Before the cover of what is busy stops them.
    this.listening.listen(window, "keydown", (event) => this.follow(event), { capture: true });
  }

  /** @returns Whether the user is to be led to the place. */
  end(): boolean {
    this.listening.end();
    return !this.hasGone;
  }

  private follow(event: KeyboardEvent): void {
    const { key, repeat, target } = event;
    const isCommand = (event.ctrlKey || event.metaKey || event.altKey) && !event.getModifierState("AltGraph");
    const isLetter = [...key].length === 1;
    // The key that has begun it all may still be down, and another field has its own text.
    if (MODIFIERS.includes(key) || (repeat && !isLetter) || (target as Element).matches?.(":read-write")) return;
    if (isCommand || !(isLetter ? this.write(key) : this.press(key))) {
      this.hasGone = true;
      return;
    }
    event.preventDefault();
    event.stopImmediatePropagation();
  }

  private write(letter: string): boolean {
    // On the button that still has the focus it is another press.
    if (letter === " " && !this.last) return true;
    this.last = (this.isOpen ? this.last : "") + letter;
    this.isOpen = true;
    if (!this.hasBegun) this.onBegin?.();
    this.hasBegun = true;
    return true;
  }

  /** @returns Whether the key has a meaning in the place. */
  private press(key: string): boolean {
    if (key === "Backspace") this.last = this.isOpen ? [...this.last].slice(0, -1).join("") : "";
    else if (this.place === "field") return false;
    else if (key === "Tab") this.isOpen = !!this.texts.push("");
    else if (key === "Enter") this.isOpen = !this.isOpen;
    else if (key === "Escape") this.isOpen = false;
    else return false;
    return true;
  }

  private get last(): string {
    return this.texts[this.texts.length - 1];
  }

  private set last(text: string) {
    this.texts[this.texts.length - 1] = text;
  }
}
