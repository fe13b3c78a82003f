/*
 * Makes the picker that shows a select's list, and carries it through opening and closing.
 * `toggleOpenState` closes an open picker, opens one that has items, or waits for items that are
 * still being read. `open` gets the picker from `createPicker`, and `_adoptPicker` then ties the
 * before and after handlers here to its events. Steps that differ between popover and dialog are
 * found by name, from a prefix and the picker's type.
 */
import choices from "vek/ui/base/choices";
import shownRecords from "vek/ui/base/shownRecords";
import type ListBinding from "vek/ui/model/ListBinding";
import type { ControlEvent } from "vek.util.events";
import Bar from "../Bar";
import Button from "../Button";
import Dialog from "../Dialog";
import getText from "../helpers/getText";
import labelText from "../helpers/labelText";
import tellReadFailure from "../list/tellReadFailure";
import type Popover from "../Popover";
import type Select from "../Select";
import Title from "../Title";
import createDropdown from "./createDropdown";
import type { Picker } from "./pickerMembers";

/** The picker of a select: a popover, or a dialog on a phone. */
const selectPicker = {
  // A picker that exists is returned as it is, so `type` counts only the first time. "Dialog", for
  // example, leads to `_createDialog`.
  createPicker(this: Select, type: string): Picker {
    const styleClass = `${this.getRenderer().CSS_CLASS}Picker`;
    return (
      this.getPicker() ?? this._adoptPicker(this._callForPickerType("_create", type) as Picker, styleClass, this._oList)
    );
  },

  _createPopover(this: Select): Popover {
    const popover = createDropdown(this);
    popover.addEventDelegate({
      ontouchstart: ({ target }: ControlEvent) => {
        if (target === popover.getDomRef("cont") || target.closest("li")) this._bProcessChange = false;
      },
    });
    this._decoratePopover(popover);
    return popover;
  },

  /** For subclasses that want the popover elsewhere. */
  _decoratePopover(_popover: Popover): void {},

  _createDialog(this: Select): Dialog {
    const header = new Bar({ contentMiddle: new Title() });
    const dialog = new Dialog({ stretch: true, customHeader: header });
    const closeButton = this.createPickerCloseButton();
    // A subclass may return no button, and the header then has none.
    if (closeButton) header.addContentRight(closeButton);
    return dialog;
  },

  createPickerCloseButton(this: Select): Button | undefined {
    const press = () => this.close();
    return new Button({ icon: "vek-icon://decline", type: "Transparent", press }).setTooltip(getText("MSGBOX_CLOSE"));
  },

  _onBeforeOpenDialog(this: Select): void {
    const dialog = this.getPicker() as Dialog;
    // Relies on the header from `_createDialog`, whose first middle content is the title.
    const [title] = (dialog.getCustomHeader() as Bar).getContentMiddle() as Title[];
    title.setText(labelText(this) || getText("SELECT_OPTIONS"));
    // Without a selected or selectable item the id is undefined.
    dialog.setInitialFocus((this.getSelectedItem() ?? this.getSelectableItems()[0])?.getId());
  },

  hasContent(this: Select): boolean {
    return this.getItems().length > 0;
  },

  toggleOpenState(this: Select): void {
    if (this.isOpen()) {
      this.close();
      this._checkSelectionChange();
    } else if (this.hasContent()) {
      this.focus();
      this.open();
    } else {
      this.getBinding<ListBinding>("items")?._readFailedAgain?.();
      this._openOnceFilled();
    }
  },

  /** For a press while the items are being read, unless the user goes on elsewhere. */
  async _openOnceFilled(this: Select): Promise<void> {
    const { binding, startIndex, length } = this.getBindingInfo("items") ?? {};
    // Without a binding, or with one that expects no entries, the press has no effect.
    if (!binding?._awaitsEntries(startIndex, length)) return;
    this.focus();
    const isOfRecord = shownRecords.remember(this);
    await binding._whenCome();
    // During the wait the select may have ended or been bound to other items, and this answer is
    // then no longer its own.
    if (this.bIsDestroyed || this.getBinding("items") !== binding) return;
    // A failure is told even if the user has moved on. Opening also needs the same record and the
    // focus still in the field.
    if (binding._oArrival?.failure) tellReadFailure(this);
    else if (!this.isOpen() && this.hasContent() && isOfRecord() && this.getFocusDomRef() === document.activeElement)
      this.open();
  },

  onBeforeOpen(this: Select): void {
    this.closeValueStateMessage();
    this._showOpenState(true);
    this.addContent();
    this._callForPickerType("_onBeforeOpen");
    const { oPopup: popup } = this.getPicker() as Picker;
    // This can only clear the mark that `onAfterClose` sets, so a first opening goes without it.
    // With the mark kept, the step after rendering is called by hand.
    popup._bStaysDrawn &&= !this._oList._sPending;
    // Once the picker has its place and size, and before it is seen.
    if (popup._bStaysDrawn) queueMicrotask(() => this.isOpen() && this.onAfterRenderingPicker());
  },

  onBeforeRenderingPicker(): void {},

  onAfterRenderingPicker(this: Select): void {
    this._callForPickerType("_onAfterRendering");
    // Once the picker has its place and size, and before it is seen.
    queueMicrotask(() => this.scrollToItem(this.getSelectedItem()));
  },

  onAfterOpen(this: Select): void {
    // Waits until now because the attribute is set only while the picker is open and the item has
    // a node.
    this._handleAriaActiveDescendant(this.getSelectedItem());
  },

  onBeforeClose(this: Select): void {
    this._showOpenState(false);
  },

  onAfterClose(this: Select): void {
    const picker = this.getPicker();
    // There may be hundreds of items.
    if (picker) picker.oPopup._bStaysDrawn = true;
    this._refreshValueStateMessage();
    // A changed selection is not committed here: `toggleOpenState`, for one, calls
    // `_checkSelectionChange` itself after closing.
    if (!this._isChanged()) choices.commit(this);
  },

  _showOpenState(this: Select, isOpen: boolean): void {
    this._showPressed(isOpen);
    this._announceList(isOpen);
  },
};

export default selectPicker;
