import typedText from "vek/ui/base/typedText";
import findNamed from "vek/ui/core/format/findNamed";
import foldName from "vek/ui/core/format/foldName";
import type Item from "vek/ui/core/Item";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import type ComboBoxTextField from "../ComboBoxTextField";
import getText from "../helpers/getText";
import copiedText from "../input/copiedText";
import type MultiComboBox from "../MultiComboBox";
import itemSteps from "../select/itemSteps";

const FLASH_DURATION = 1000;

/** The text of a multi combo box, which is always the beginning of an item's, once there are items. */
export default class ItemTyping {
  /** Text and caret to return to when a keystroke is refused. */
  private accepted = "";
  private caret?: number | null;
  private narrowing = "";
  private isUndoing = false;
  /** The user has typed on while the list was closing. */
  goesOn = false;
  /** The item whose text Up or Down has shown last. */
  private traversed: Item | null = null;
  private beforeFlash?: { field: ComboBoxTextField; state: VekTypes["vek.ui.core.ValueState"]; text: string };

  constructor(private readonly box: MultiComboBox) {}

  /** The box itself, or the field of its open dialog. */
  get field(): ComboBoxTextField {
    return (this.box.isOpen() && this.box.getPickerTextField()) || this.box;
  }

  /** Whether the text names no item, and stays to be corrected. */
  private get isRefused(): boolean {
    return this.box._oRefused.text !== undefined;
  }

  get acceptedText(): string {
    return this.accepted;
  }

  /** The text that narrows the list. */
  get filterText(): string {
    return this.narrowing;
  }

  onKeyDown(event: ControlEvent): void {
    const { box, field } = this;
    if (!box._isChangeable()) return;
    const isCommand = event.ctrlKey || event.metaKey;
    if (!(event.originalEvent as KeyboardEvent | undefined)?.isComposing) {
      this.accepted = field.getValue();
      this.caret = field._getInput()?.selectionStart;
    }
    if (isCommand && event.keyCode === KeyCodes.A && field === box && !box.getValue() && box._hasTokens()) {
      event.preventDefault();
      box._oTokenizer.focus();
      box._oTokenizer.selectAllTokens(true);
    }
  }

  onInput(event: ControlEvent): void {
    // What the browser fills in comes as a whole.
    if (event.isMarked("invalid") || this.box._oFilledText.isComing) return;
    const { inputType, isComposing } = (event.originalEvent ?? {}) as Partial<InputEvent>;
    this.isUndoing = inputType === "historyUndo";
    this.box.loadItems(() => this.narrow(isComposing), { name: "input", busyIndicator: false });
    this.isUndoing = false;
  }

  /** The cells of a copied table are names of their own. A single one is a text like any other. */
  onPaste(event: ControlEvent): void {
    const { box, field } = this;
    const names = this.namesIn(copiedText((event.originalEvent as ClipboardEvent).clipboardData));
    if (names.length < 2 || !box._isChangeable()) return;
    event.preventDefault();
    box._beginTyping();
    for (const one of [box, field]) one.updateDomValue(names.join("\t"));
    box.loadItems(() => this.leave(true), { name: "input", busyIndicator: false });
  }

  onComposed(): void {
    if (this.box._isChangeable()) this.box.loadItems(() => this.narrow(), { name: "input", busyIndicator: false });
  }

  private narrow(isComposing = false): void {
    const { box } = this;
    // Phones propose a word with a blank after it.
    const text = box.getValue().trimEnd();
    const isWrong = box.getItems().length > 0 && this.itemsBeginningWith(text).length === 0;
    // Android's keyboards compose each word letter by letter. Others begin with letters that are yet to become the word.
    if (isWrong && isComposing) return;
    // What stood there may have been no name either, and is being mended.
    if (isWrong && this.itemsBeginningWith(this.accepted.trimEnd()).length > 0) {
      this.refuse();
      return;
    }
    this.accepted = box.getValue();
    this.narrowing = text;
    this.goesOn = true;
    box._oRefused.accept();
    box.filterItems(box.getItems(), text);
    box._setContainerSizes();
    if ((text && !isWrong) || box.bOpenedByKeyboardOrButton || box.isPickerDialog()) box.open();
    else box.close();
  }

  private refuse(): void {
    const { box, field, accepted, caret } = this;
    // What was refused then is on the way back to what the user means.
    if (this.isUndoing && document.execCommand("undo")) return;
    for (const one of [box, field]) one.updateDomValue(accepted);
    box.setProperty("value", accepted, true);
    if (caret) field.selectText(caret, caret);
    this.flash();
  }

  /** Shows for a moment that the text is wrong, and why. */
  flash(): void {
    const { box, field } = this;
    const former = { field, state: field.getValueState(), text: field.getValueStateText() };
    if (former.state === "Error") return;
    field.setValueStateText(getText("COMBOBOX_CHOOSE")).setValueState("Error");
    this.beforeFlash = former;
    box.lifetime.start("flash", FLASH_DURATION, () => this.endFlash());
  }

  endFlash(): void {
    const former = this.beforeFlash;
    this.beforeFlash = undefined;
    former?.field.setValueStateText(former.text).setValueState(former.state);
  }

  itemsBeginningWith(text: string): Item[] {
    return this.box.getItems().filter((item) => itemSteps.isEnabled(item) && this.isBegunBy(item, text));
  }

  isBegunBy(item: Item, text: string): boolean {
    return itemSteps.beginsWith(item, text) || foldName(this.box._getOtherName(item)).startsWith(foldName(text));
  }

  unselectedItems(text = ""): Item[] {
    return this.itemsBeginningWith(text).filter((item) => !this.box.isItemSelected(item));
  }

  onDown(event: ControlEvent): void {
    const { box } = this;
    if (!this.claim(event)) return;
    const [first] = box.getSelectableItems();
    if (box.isOpen() && first) box.getListItem(first)?.focus();
    else box.loadItems(() => this.traverse(this.nextItem()), { name: "key" });
  }

  onUp(event: ControlEvent): void {
    if (this.claim(event)) this.traverse(this.previousItem());
  }

  private claim(event: ControlEvent): boolean {
    if (!this.box._isChangeable()) return false;
    event.setMarked();
    event.preventDefault();
    return true;
  }

  nextItem(): Item | null {
    return itemSteps.step(this.box.getItems(), this.traversed, 1);
  }

  previousItem(): Item | null {
    return itemSteps.step(this.box.getItems(), this.traversed, this.traversed ? -1 : Infinity);
  }

  /** Shows the item's text, for Enter to select it. */
  private traverse(item: Item | null): void {
    const { box, field } = this;
    if (!item || box._oTokenizer.getSelectedTokens().length > 0) return;
    this.traversed = item;
    for (const one of [box, field]) one.updateDomValue(item.getText());
    field._doSelect();
    box._setContainerSizes();
  }

  /** Up and Down go on from there. */
  continueFrom(item: Item | null): void {
    this.traversed = item;
  }

  /** Selects the item that has the typed text. */
  commit(event?: ControlEvent): void {
    const { box } = this;
    if (!box._isChangeable()) return;
    event?.setMarked();
    box._oLoading.forget();
    const item = this.findTyped();
    const text = box.getValue();
    box.setSelection({ item, fireChangeEvent: true, fireFinishEvent: true, suppressInvalidate: true });
    if (event) box.close();
    // What is selected already may be meant once more.
    if (item || this.findTyped(text, this.itemsBeginningWith(""))) {
      box._oRefused.accept();
      this.end();
    } else if (text.trim()) this.keep(text);
    else this.flash();
  }

  findTyped(text = this.box.getValue(), items = this.unselectedItems()): Item | null {
    const [other = null] = findNamed(items, text, (item) => this.box._getOtherName(item));
    return itemSteps.findTyped(items, text) ?? other;
  }

  /** Selects what is named. @returns The names of no item. */
  private takeNames(): string[] {
    const { box } = this;
    const names = this.namesIn(box.getValue());
    // Some may be selected already.
    const items = this.itemsBeginningWith("");
    return names.filter((name) => {
      const item = this.findTyped(name, items);
      box.setSelection({ item, fireChangeEvent: true, fireFinishEvent: true, suppressInvalidate: true });
      return !item;
    });
  }

  private namesIn(text: string): string[] {
    return this.box._oTokenizer._parseString(text).flatMap((name) => name.trim() || []);
  }

  /**
   * An item's whole name is meant, also without Enter. While there are no items, the text waits for them. What stays since
   * Enter found no item for it is marked until it is corrected.
   */
  leave(isAwaited = false): void {
    const { box } = this;
    box._oLoading.forget();
    const isTyped = isAwaited || typedText.isOf(box) || box._oFilledText.isComing;
    if (isTyped && box.getValue().trim() && box._isChangeable()) {
      const others = this.takeNames().join("\t");
      const mayCome = isAwaited || box.bProcessingLoadItemsEvent;
      if (!others) box._oRefused.accept();
      else if (mayCome || (box._holdsKeyOnly() && (this.isRefused || box.getItems().length === 0))) this.keep(others);
    }
    this.end();
  }

  /** The text stays to be corrected, or until the items and the field's place in the page are there. */
  keep(text: string): void {
    const { box, field } = this;
    this.endFlash();
    field.updateDomValue(text);
    if (box._holdsKeyOnly()) {
      box._refuseText(text);
    } else {
      box.updateDomValue(text);
      box._oRefused.mark(text, getText("COMBOBOX_CHOOSE"));
    }
    field._moveCaretToEnd();
  }

  /** There may be items by now that the refused text names. */
  reconsider(): void {
    const text = this.box._oRefused.text ?? "";
    const items = this.itemsBeginningWith("");
    const isNamed = this.namesIn(text).some((name) => this.findTyped(name, items));
    if (isNamed && !typedText.isOf(this.box)) this.box._enterAgain(text);
  }

  giveUpRefusedText(): void {
    this.box._oRefused.accept();
    this.accepted = "";
  }

  /** Drops the text, unless it stays to be corrected. */
  end(): void {
    if (!this.isRefused) this.box.setValue("");
    this.accepted = this.isRefused ? this.box.getValue() : "";
    this.narrowing = "";
    this.traversed = null;
    this.box._setContainerSizes();
  }
}
