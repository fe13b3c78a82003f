/*
 * Moves a highlight through the entries of the suggestion list and hands the chosen one to the
 * field. The four key handlers meet in _onvekarrowkey, which only previews an entry's text, while
 * a pressed or confirmed entry goes through _chooseEntry to choose, which fires the event and
 * commits. Both share _iPopupListSelectedIndex, a position among all of the list's entries, hidden
 * ones included, with -1 for none.
 */
import type Item from "vek/ui/core/Item";
import setAttribute from "vek/ui/core/util/setAttribute";
import Device from "vek/ui/Device";
import type { ControlEvent } from "vek.util.events";
import type ColumnListItem from "../ColumnListItem";
import type Input from "../Input";
import type { Entry } from "./suggestionList";

const PAGE_SIZE = 5;

/** How the user walks through an input's suggestions, and chooses one. */
const suggestionChoice = {
  onvekdown(this: Input, event: ControlEvent): void {
    this._onvekarrowkey(event, "down", 1);
  },

  onvekup(this: Input, event: ControlEvent): void {
    this._onvekarrowkey(event, "up", 1);
  },

  onvekpagedown(this: Input, event: ControlEvent): void {
    this._onvekarrowkey(event, "down", PAGE_SIZE);
  },

  onvekpageup(this: Input, event: ControlEvent): void {
    this._onvekarrowkey(event, "up", PAGE_SIZE);
  },

  /** The field shows the text of the entry that is reached, but does not commit it. */
  _onvekarrowkey(this: Input, event: ControlEvent, direction: "up" | "down", step: number): void {
    if (!this._isChangeable() || !this._isSuggestionPopupOpen() || !this._oList) return;
    event.preventDefault();
    event.stopPropagation();
    const entries: Entry[] = this._oList.getItems();
    // Steps count selectable entries only, so the position is translated from all entries to these
    // stops and back again below.
    const stops = entries.filter((entry) => this._isSuggestionItemSelectable(entry));
    const from = stops.indexOf(entries[this._iPopupListSelectedIndex]);
    // With nothing reached yet, both directions start at the first stop. Otherwise the step is cut
    // off at the ends: with 8 stops, a page down from 6 wants 11 and gets 7. Without stops the
    // index becomes -1, which finds no entry.
    const wanted = from < 0 ? 0 : from + (direction === "up" ? -step : step);
    const entry = stops[Math.min(Math.max(wanted, 0), stops.length - 1)];
    if (!entry) return;

    // Has to come first, because it resets the index and the selection that the next lines set.
    this._forgetEntry();
    this._iPopupListSelectedIndex = entries.indexOf(entry);
    entry.setSelected(true);
    setAttribute(this._getInput(), "aria-controls", this._oList.getId());
    setAttribute(this._getInput(), "aria-activedescendant", entry.getId());
    this._scrollToItem(this._iPopupListSelectedIndex);
    this.updateDomValue(entry._oItem?.getText() ?? this._fnRowResultFilter(entry as ColumnListItem));
    this._sSelectedSuggViaKeyboard = this._getInputValue();
    this._doSelect();
  },

  _scrollToItem(this: Input, index: number): void {
    this._oList?.getItems()[index]?.getDomRef()?.scrollIntoView({ block: "nearest" });
  },

  _isSuggestionItemSelectable: (entry: Entry): boolean => entry.getVisible() && entry.getType() !== "Inactive",

  _getSelectedEntry(this: Input): Entry | undefined {
    const entry = this._oList?.getSelectedItem();
    return entry && this._isSuggestionItemSelectable(entry) ? entry : undefined;
  },

  _forgetEntry(this: Input): void {
    this._iPopupListSelectedIndex = -1;
    this._oList?.removeSelections(true);
    if (this._oList) this.$("inner").removeAttr("aria-activedescendant aria-controls");
  },

  _chooseEntry(this: Input, entry: Entry): void {
    if (!this._isSuggestionItemSelectable(entry)) return;
    if (entry._oItem) this.setSelectionItem(entry._oItem);
    else this.setSelectionRow(entry as ColumnListItem);
  },

  setSelectionItem(this: Input, selectedItem: Item): void {
    choose(this, { selectedItem }, selectedItem.getText());
  },

  setSelectionRow(this: Input, selectedRow: ColumnListItem): void {
    choose(this, { selectedRow }, this._fnRowResultFilter(selectedRow));
  },

  _fireSuggestionItemSelectedEvent(this: Input): void {
    const entry: Entry | undefined = this._oList?.getItems()[this._iPopupListSelectedIndex];
    // Cleared before the event, so a handler already finds no entry reached.
    this._iPopupListSelectedIndex = -1;
    if (!entry) return;
    this.fireSuggestionItemSelected(
      entry._oItem ? { selectedItem: entry._oItem } : { selectedRow: entry as ColumnListItem },
    );
  },

  /** For subclasses that collect several values. */
  _staysOpenAfterChoice: (): boolean => false,
};

/**
 * The count is taken before the event and compared after it: if a handler turns "Berlin" into
 * "BER", "BER" is what gets committed.
 */
function choose(input: Input, parameters: object, ownText: string): void {
  const count = input._iSetCount;
  // Otherwise the popover, once closed, would take the entry for one that was walked to, and
  // commit and report it a second time.
  input._iPopupListSelectedIndex = -1;
  input.fireSuggestionItemSelected(parameters);
  if (input.bIsDestroyed) return;
  // A handler that sets the value decides on the text.
  const text = input._iSetCount === count ? ownText : input.getValue();
  if (input._oPopupInput && input._isSuggestionPopupOpen()) {
    // Nothing is committed here, as the dialog copies its input's text to the field and commits it
    // when it closes.
    input._oPopupInput.setValue(text)._doSelect();
  } else {
    input.updateDomValue(text);
    input.onChange();
  }
  if (!input._staysOpenAfterChoice()) input._closeSuggestionPopup();
  if (!Device.support.touch) input._doSelect();
}

export default suggestionChoice;
