import type Item from "vek/ui/core/Item";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import ComboBoxBase from "../ComboBoxBase";
import type ComboBoxTextField from "../ComboBoxTextField";
import type MultiComboBox from "../MultiComboBox";
import itemSteps from "../select/itemSteps";

const FLASH_DURATION = 1000;

/** The text of a multi combo box, which is always the beginning of an item's. */
const itemTyping = {
  _getTypingField(this: MultiComboBox): ComboBoxTextField {
    return (this.isOpen() && this.getPickerTextField()) || this;
  },

  onkeydown(event: ControlEvent): void {
    const box = this as unknown as MultiComboBox;
    ComboBoxBase.prototype.onkeydown.call(box, event);
    if (!box._isChangeable()) return;
    const isCommand = event.ctrlKey || event.metaKey;
    const field = box._getTypingField();
    box._bIsPasteEvent = isCommand && event.keyCode === KeyCodes.V;
    box._sOldValue = field.getValue();
    box._iOldCursorPos = field._getInput()?.selectionStart;
    if (isCommand && event.keyCode === KeyCodes.A && field === box && !box.getValue() && box._hasTokens()) {
      event.preventDefault();
      box._oTokenizer.focus();
      box._oTokenizer.selectAllTokens(true);
    }
  },

  oninput(event: ControlEvent): void {
    const box = this as unknown as MultiComboBox;
    const isPasted = box._bIsPasteEvent;
    box._bIsPasteEvent = false;
    ComboBoxBase.prototype.oninput.call(box, event);
    if (event.isMarked("invalid")) return;
    if (isPasted) takeBack(box);
    else box.loadItems(() => narrow(box), { name: "input", busyIndicator: false });
  },

  _getItemsStartingText(this: MultiComboBox, text: string): Item[] {
    return this.getItems().filter((item) => itemSteps.isEnabled(item) && itemSteps.beginsWith(item, text));
  },

  _getUnselectedItems(this: MultiComboBox, text = ""): Item[] {
    return this._getItemsStartingText(text).filter((item) => !this.isItemSelected(item));
  },

  _showWrongValueVisualEffect(this: MultiComboBox): void {
    const field = this._getTypingField();
    const former = field.getValueState();
    if (former === "Error") return;
    field.setValueState("Error");
    field.lifetime.start(
      "flash",
      FLASH_DURATION,
      () => field.getValueState() === "Error" && field.setValueState(former),
    );
  },

  onvekdown(this: MultiComboBox, event: ControlEvent): void {
    if (!claim(this, event)) return;
    const [first] = this.getSelectableItems();
    if (this.isOpen() && first) this.getListItem(first)?.focus();
    else this.loadItems(() => traverse(this, this._getNextTraversalItem()), { name: "key" });
  },

  onvekup(this: MultiComboBox, event: ControlEvent): void {
    if (claim(this, event)) traverse(this, this._getPreviousTraversalItem());
  },

  _getNextTraversalItem(this: MultiComboBox): Item | null {
    return itemSteps.step(this.getItems(), this._oTraversalItem ?? null, 1);
  },

  _getPreviousTraversalItem(this: MultiComboBox): Item | null {
    return itemSteps.step(this.getItems(), this._oTraversalItem ?? null, this._oTraversalItem ? -1 : Infinity);
  },

  onvekenter(event: ControlEvent): void {
    const box = this as unknown as MultiComboBox;
    if (box.getValue()) box._selectItemByKey(event);
    else if (box.isOpen()) box.onvekshow(event);
  },

  _selectItemByKey(this: MultiComboBox, event?: ControlEvent): void {
    if (!this._isChangeable()) return;
    event?.setMarked();
    const text = this.getValue().toUpperCase();
    const item = this._getUnselectedItems().find((candidate) => candidate.getText().toUpperCase() === text);
    this._bPreventValueRemove = !item;
    this.setSelection({ item, fireChangeEvent: true, fireFinishEvent: true, suppressInvalidate: true });
    if (event) this.close();
    if (item) this._dropTypedText();
    else this._showWrongValueVisualEffect();
  },

  _dropTypedText(this: MultiComboBox): void {
    if (!this._bPreventValueRemove) this.setValue("");
    this._sOldValue = this._sOldInput = "";
    this._oTraversalItem = null;
    this._setContainerSizes();
  },
};

function narrow(box: MultiComboBox): void {
  const text = box.getValue();
  if (text && box._getItemsStartingText(text).length === 0) {
    takeBack(box);
    box._showWrongValueVisualEffect();
    return;
  }
  box._sOldValue = box._sOldInput = text;
  box._bPreventValueRemove = false;
  box.filterItems(box.getItems(), text);
  box._setContainerSizes();
  if (text || box.bOpenedByKeyboardOrButton || box.isPickerDialog()) box.open();
  else box.close();
}

function takeBack(box: MultiComboBox): void {
  const field = box._getTypingField();
  for (const one of [box, field]) one.updateDomValue(box._sOldValue);
  box.setProperty("value", box._sOldValue, true);
  if (box._iOldCursorPos) field.selectText(box._iOldCursorPos, box._iOldCursorPos);
}

function claim(box: MultiComboBox, event: ControlEvent): boolean {
  if (!box._isChangeable()) return false;
  event.setMarked();
  event.preventDefault();
  return true;
}

/** Shows the item's text, for Enter to select it. */
function traverse(box: MultiComboBox, item: Item | null): void {
  if (!item || box._oTokenizer.getSelectedTokens().length > 0) return;
  box._oTraversalItem = item;
  for (const field of [box, box._getTypingField()]) field.updateDomValue(item.getText());
  box._getTypingField()._doSelect();
  box._setContainerSizes();
}

export default itemTyping;
