import type Item from "vek/ui/core/Item";
import type { ControlEvent } from "vek.util.events";
import type Select from "../Select";
import itemSteps from "./itemSteps";

const TYPING_PAUSE = 1000;

/** The keyboard of a select. Keys move the selection at once; Enter or leaving reports it, and Escape takes it back. */
const selectKeys = {
  ...itemSteps.keys,

  _step(this: Select, event: ControlEvent, steps: number): void {
    if (this._take(event)) this._moveTo(itemSteps.step(this.getItems(), this.getSelectedItem(), steps));
  },

  onkeypress(this: Select, event: ControlEvent): void {
    const character = event.which ? String.fromCodePoint(event.which) : event.key;
    if (!this.getEnabled() || event.ctrlKey !== event.altKey || event.metaKey || !(character >= " ")) return;
    event.setMarked();
    this.sTypedChars += character;
    const typed = this.sTypedChars;
    const isRepeated = typed === character ? this._sLastLetter === character : !typed.replaceAll(character, "");
    this._sLastLetter = character;
    this.lifetime.start("typing", TYPING_PAUSE, () => {
      this.sTypedChars = "";
    });
    // Who presses a letter again after a pause walks on, and types no word.
    const isWord = typed.length > 1 || !isRepeated;
    if (isWord && itemSteps.beginsWith(this.getSelectedItem(), typed)) return;
    const item = isWord ? this.searchNextItemByText(typed) : null;
    this._moveTo(item ?? (isRepeated ? this.searchNextItemByText(character) : null));
  },

  /** Searches from the item after the selected one, and on from the first. */
  searchNextItemByText(this: Select, text: string): Item | null {
    const items = this.getItems();
    const start = items.indexOf(this.getSelectedItem() as Item) + 1;
    const fits = (item: Item) => itemSteps.isSelectable(item) && itemSteps.beginsWith(item, text);
    return items.slice(start).find(fits) ?? items.find(fits) ?? null;
  },

  onvekshow(this: Select, event: ControlEvent): void {
    if (this._take(event)) this.toggleOpenState();
  },

  onvekhide(this: Select, event: ControlEvent): void {
    this.onvekshow(event);
  },

  onvekspace(this: Select, event: ControlEvent): void {
    // In the middle of a typed text, a blank belongs to it.
    if (this.sTypedChars && this.searchNextItemByText(`${this.sTypedChars} `)) return;
    this.onvekshow(event);
  },

  onvekenter(this: Select, event: ControlEvent): void {
    if (!this._take(event)) return;
    if (this.isOpen()) this._moveTo(this.getSelectedItem());
    this.close();
    this._checkSelectionChange();
  },

  onvekescape(this: Select, event: ControlEvent): void {
    const isUsed = this.isOpen() || this._isChanged();
    if (!isUsed || !this._take(event)) return;
    this._revertSelection();
    this.close();
  },

  /** Claims a key, unless the select is disabled. */
  _take(this: Select, event: ControlEvent): boolean {
    if (!this.getEnabled()) return false;
    event.setMarked();
    event.preventDefault();
    return true;
  },
};

export default selectKeys;
