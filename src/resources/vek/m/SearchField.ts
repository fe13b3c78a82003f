/*
 * Runs a search field from typing to the search event. Each change of the text updates the value,
 * fires `liveChange` and may ask the app for suggestions, while Enter, F5, the buttons, Escape or
 * a chosen suggestion lead to a search. `typedText` tracks the stretch between the first key and
 * the search or the loss of focus. The suggestion list is filled from a timer and is only wanted
 * between a request and the next close. Focus flags keep the field's own focusing and redrawing
 * from asking for suggestions again.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import typedText from "vek/ui/base/typedText";
import Control, { type AccessibilityInfo } from "vek/ui/core/Control";
import EnabledPropagator from "vek/ui/core/EnabledPropagator";
import setAttribute from "vek/ui/core/util/setAttribute";
import Device from "vek/ui/Device";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import getText from "./helpers/getText";
import sharedText from "./helpers/sharedText";
import leaveFocus from "./input/leaveFocus";
import writeUndoably from "./input/writeUndoably";
import "./library";
import type SuggestionItem from "./SuggestionItem";
import Suggest from "./searchfield/Suggest";
import itemSteps from "./select/itemSteps";

interface SearchField extends Declared<typeof SearchField> {
  /**
   * Null before the first drawing and again from the start of each drawing until its end.
   */
  _inputElement: HTMLInputElement | null;
  /** The value when the field got the focus. */
  _sOriginalValue: string;
  /** Whether the next focus is the field's own doing, and asks for no suggestions. */
  _bSuggestionSuppressed: boolean;
  /**
   * Taken when a drawing begins, so that a focus coming back after it does not count as a new
   * visit to the field.
   */
  _bRedrawnWithFocus: boolean;
  /** From the request for suggestions until the user has searched or left. */
  _bWantsSuggestions: boolean;
  /**
   * Made when suggestions are first to be shown.
   */
  _oSuggest?: Suggest;
  _sAriaF5Label?: string;
}

/**
 * F5 counts even without a refresh button; it then makes a plain search.
 */
const isSearchKey = ({ keyCode }: ControlEvent) => keyCode === KeyCodes.ENTER || keyCode === KeyCodes.F5;

/** A field for a search text, with buttons to clear it and to search or refresh. */
const SearchField = defineClass("vek.m.SearchField").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      value: { type: "string", group: "Data", bindable: "bindable" },
      width: { type: "vek.ui.core.CSSSize" },
      enabled: { type: "boolean", defaultValue: true },
      maxLength: { type: "int", defaultValue: 0 },
      placeholder: { type: "string" },
      /** While the field does not have the focus, its button refreshes. */
      showRefreshButton: { type: "boolean", defaultValue: false },
      refreshButtonTooltip: { type: "string" },
      enableSuggestions: { type: "boolean", defaultValue: false },
    },
    defaultAggregation: "suggestionItems",
    aggregations: { suggestionItems: { type: "vek.m.SuggestionItem", singularName: "suggestionItem" } },
    associations: {
      ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" },
      ariaDescribedBy: { multiple: true, singularName: "ariaDescribedBy" },
    },
    events: {
      search: {
        parameters: {
          query: { type: "string" },
          suggestionItem: { type: "vek.m.SuggestionItem" },
          refreshButtonPressed: { type: "boolean" },
          clearButtonPressed: { type: "boolean" },
        },
      },
      liveChange: { parameters: { newValue: { type: "string" } } },
      suggest: { parameters: { suggestValue: { type: "string" } } },
    },
  },
  {
    ...itemSteps.keys,

    aTextSettings: ["value"] as readonly string[],

    init() {
      this._inputElement = null;
      this._sOriginalValue = "";
    },

    onBeforeRendering() {
      // Has to come before the next line, since `_hasFocus` compares with the input that is about
      // to be dropped.
      this._bRedrawnWithFocus = this._hasFocus();
      this._inputElement = null;
      this._sAriaF5Label = this.getShowRefreshButton() ? sharedText("SEARCHFIELD_ARIA_F5").getId() : undefined;
    },

    onAfterRendering() {
      this._inputElement = this.getDomRef("I") as HTMLInputElement;
      // These two do not bubble to the controls.
      this._inputElement.addEventListener("search", () => this.onSearch());
      // Without this, Enter in the input could submit the form and leave the page.
      this._inputElement.form?.addEventListener("submit", (event) => event.preventDefault());
      // A field that was disabled while its list was open loses the list here.
      if (!this.getEnabled()) this._closeSuggestions();
    },

    getFocusDomRef(): HTMLElement | null {
      return this.getDomRef("I");
    },

    getIdForLabel(): string {
      // A label has to point at the input itself, not at the root element.
      return `${this.getId()}-I`;
    },

    _hasFocus(): boolean {
      return this._inputElement !== null && this._inputElement === document.activeElement;
    },

    setValue<This>(this: This, given?: string | null): This {
      const field = this as SearchField;
      // Null and undefined become the empty string, and `true` avoids a redrawing because the next
      // lines update the DOM directly.
      const value = field.setProperty("value", given || "", true).getValue();
      if (field._inputElement && field._inputElement.value !== value) field._inputElement.value = value;
      field.getDomRef()?.classList.toggle("vekMSFVal", value !== "");
      return this;
    },

    /** Sets the text as if the user had, and searches for it. */
    clear({ value = "", clearButton = false } = {}): void {
      // Nothing happens, and no event is fired, if the text is already the wanted one or the field
      // is not drawn.
      if (!this._inputElement || this.getValue() === value) return;
      writeUndoably(this._inputElement, value);
      // The input already holds this text, so `setValue` leaves it alone and the change can still
      // be undone.
      this.setValue(value);
      this._reportText({ clearButtonPressed: clearButton });
    },

    _reportText(parameters?: object): void {
      this._updateSuggestions();
      this.fireLiveChange({ newValue: this.getValue() });
      this._search(parameters);
    },

    _search(parameters: object = {}): void {
      // The typing is over before the app hears of the search, so a handler that sets the value
      // does not meet a half-typed text.
      this._endTyping();
      this.fireSearch({
        query: this.getValue(),
        refreshButtonPressed: false,
        clearButtonPressed: false,
        ...parameters,
      });
    },

    onfocusin() {
      this.onFocus();
    },

    onFocus(): void {
      this.getDomRef()?.classList.add("vekMFocus");
      // With the focus inside, the button searches instead of refreshing, so the refresh tooltip
      // would be wrong. `onBlur` puts it back.
      if (this.getShowRefreshButton()) this.getDomRef("search")?.removeAttribute("title");
      const isQuiet = this._bSuggestionSuppressed || this._bRedrawnWithFocus;
      // After a redrawing the old text to return to is kept, or Escape would go back to a
      // half-typed one.
      if (!this._bRedrawnWithFocus) this._sOriginalValue = this.getValue();
      // Both flags hold for one focus event, so they are read into `isQuiet` before they are
      // cleared.
      this._bSuggestionSuppressed = this._bRedrawnWithFocus = false;
      if (!isQuiet) this._suggest();
    },

    oninput() {
      this.onInput();
    },

    onInput(): void {
      const newValue = this._inputElement?.value ?? "";
      // An input event that changes nothing is neither reported nor allowed to ask for
      // suggestions.
      if (newValue === this.getValue()) return;
      if (typedText.dropStray(this)) return;
      // What the browser fills in without the focus is entered at once.
      if (this._hasFocus()) typedText.begin(this);
      // The value is set first, so a `liveChange` handler that reads the field finds the new text.
      this.setValue(newValue);
      typedText.answer(() => this.fireLiveChange({ newValue }));
      this._suggest();
    },

    /** The value follows each key, but the user goes on from it until the search. */
    _isTyping(): boolean {
      return typedText.isOf(this);
    },

    _endTyping(): void {
      typedText.commit(this, () => true);
    },

    // Returns whether there was any typing to end; without it, the focus stays where it is.
    _leave(): boolean {
      if (!this._isTyping()) return false;
      this._endTyping();
      this._leaveFocus();
      return true;
    },

    _leaveFocus(): void {
      this._closeSuggestions();
      leaveFocus(this);
    },

    _dropText(): void {
      // Looks idle, but `setValue` writes the stored value over an input text that differs from
      // it.
      this.setValue(this.getValue());
    },

    _isClosed(): boolean {
      // A field that is not drawn counts as closed too.
      return !this.getEnabled() || !this.getDomRef("I")?.checkVisibility();
    },

    onChange(): void {
      this.setValue(this._inputElement?.value);
    },

    /** The search key of a screen keyboard. */
    onSearch(): void {
      // The text is taken from the input first, because the query is read from the value.
      this.onChange();
      this._search();
      if (!Device.system.desktop) this._blur();
    },

    _blur(): void {
      this.lifetime.start("blur", 13, () => this._inputElement?.blur());
    },

    onkeydown(event: ControlEvent) {
      if (isSearchKey(event)) {
        this.$("search").addClass("vekMSFBA");
        event.stopPropagation();
        event.preventDefault();
        // When the key comes up, the focus may be elsewhere.
        if (!(event.originalEvent as KeyboardEvent | undefined)?.repeat) this._searchByKey(event);
      } else if (event.keyCode === KeyCodes.ESCAPE) {
        this._escape(event);
      }
    },

    /** Closes the suggestions, or else goes back to the text that the field had, or else empties it. */
    _escape(event: ControlEvent): void {
      const former = this.getValue();
      event.preventDefault();
      if (this._oSuggest?.isOpen()) {
        this._closeSuggestions();
        event.setMarked();
        return;
      }
      // This may bring back an earlier value. If it does, that change is reported and the steps
      // below are skipped.
      typedText.release(this);
      if (this.getValue() !== former) {
        this._reportText();
      } else {
        // If the field got the focus with "cat" and now holds "cats", one Escape brings back
        // "cat". At the next, the value equals the original, which is emptied here, so the field
        // is cleared.
        if (former === this._sOriginalValue) this._sOriginalValue = "";
        this.clear({ value: this._sOriginalValue });
      }
      this._closeSuggestions();
      // An Escape that changed nothing stays unmarked, so a control further out can still act on
      // it.
      if (this.getValue() !== former) event.setMarked();
    },

    onkeyup(event: ControlEvent) {
      if (isSearchKey(event)) this.$("search").removeClass("vekMSFBA");
    },

    _searchByKey(event: ControlEvent): void {
      // The chosen item must be read before `_searchFor` closes the list. With nothing selected,
      // the index finds no item and the typed text is searched.
      const item = this._oSuggest?.isOpen() ? this.getSuggestionItems()[this._oSuggest.getSelected()] : undefined;
      this._searchFor(item, this.getShowRefreshButton() && event.keyCode === KeyCodes.F5);
    },

    _searchFor(suggestionItem: SuggestionItem | undefined, refreshButtonPressed = false): void {
      this._closeSuggestions();
      // Set before the search, so the query is the text of the suggestion.
      if (suggestionItem) this.setValue(suggestionItem.getSuggestionText());
      this._search({ suggestionItem, refreshButtonPressed });
    },

    _step(event: ControlEvent, steps: number): void {
      // With the list closed or an endless step, the event is left alone and the key keeps its
      // usual effect in the text.
      if (!this._oSuggest?.isOpen() || !Number.isFinite(steps)) return;
      event.setMarked();
      event.preventDefault();
      this._oSuggest.step(steps);
    },

    onmousedown(event: ControlEvent) {
      this.onButtonPress(event);
    },

    /** The focus stays in the text. */
    onButtonPress(event: ControlEvent): void {
      // A press on the input itself keeps its default, which places the cursor.
      if (event.button !== 2 && this._hasFocus() && event.target !== this._inputElement) event.preventDefault();
    },

    ontouchend(event: ControlEvent) {
      if (event.button === 2 || !this.getEnabled()) return;
      if (event.target === this.getDomRef("reset")) this._pressReset();
      else if (event.target === this.getDomRef("search")) this._pressSearch();
      else this.onmouseup(event);
    },

    _pressReset(): void {
      // On a touch screen, a keyboard that was not there does not come up unasked.
      const wantsFocus =
        Device.system.desktop || !this.getValue() || document.activeElement?.matches("input, textarea");
      this.clear({ clearButton: true });
      this._closeSuggestions();
      // Set only if a focus event is still to come. That event clears it, and the emptied field
      // does not open its list at once.
      this._bSuggestionSuppressed = Boolean(wantsFocus) && !this._hasFocus();
      if (wantsFocus) this.focus();
    },

    _pressSearch(): void {
      // Read before `focus` is called, since the field would then seem to have had the focus all
      // along.
      const refreshButtonPressed = this.getShowRefreshButton() && !this._hasFocus();
      if (Device.system.desktop && !this.getShowRefreshButton()) this.focus();
      // Comes after `focus`, which may just have asked for suggestions that a search no longer
      // needs.
      this._closeSuggestions();
      this._search({ refreshButtonPressed });
    },

    onmouseup(event: ControlEvent) {
      if (this.getEnabled() && event.target === this._inputElement?.form) this.focus();
    },

    ontap(event: ControlEvent) {
      event.setMarked();
    },

    onfocusout() {
      this.onBlur();
    },

    onBlur(): void {
      // Leaving the field ends the typing without firing a search.
      this._endTyping();
      this.getDomRef()?.classList.remove("vekMFocus");
      this._bSuggestionSuppressed = false;
      this._closeSuggestions();
      if (this.getShowRefreshButton()) setAttribute(this.getDomRef("search"), "title", this.getRefreshButtonTooltip());
    },

    _suggest(): void {
      if (!this.getEnableSuggestions()) return;
      // Must be set before the event: items that the app changes in its handler are ignored while
      // no suggestions are wanted.
      this._bWantsSuggestions = true;
      this.fireSuggest({ suggestValue: this.getValue() });
      this._updateSuggestions();
    },

    /** Later, when the app has made all its changes to the items. */
    _updateSuggestions(): void {
      if (!this._bWantsSuggestions) return;
      // Closing cancels this timer by its name, so a list cannot open after the user has searched
      // or left.
      this.lifetime.start("suggestions", 0, () => {
        this._oSuggest ??= new Suggest(this, (item) => this._searchFor(item));
        this._oSuggest.update();
      });
    },

    _closeSuggestions(): void {
      this._bWantsSuggestions = false;
      this.lifetime.cancel("suggestions");
      this._oSuggest?.close();
    },

    /** The suggestions are not part of the field's markup. */
    invalidate(origin?: ManagedObject): void {
      // A changed item refreshes the list alone, without redrawing the input in which the user is
      // typing.
      if (origin?.sParentAggregationName === "suggestionItems") this._updateSuggestions();
      else Control.prototype.invalidate.call(this, origin);
    },

    invalidateAggregation(name: string, child?: ManagedObject): void {
      if (name === "suggestionItems") this._updateSuggestions();
      else Control.prototype.invalidateAggregation.call(this, name, child);
    },

    _getPlaceholder(): string {
      return this.getPlaceholder() || getText("SEARCHFIELD_PLACEHOLDER");
    },

    getAccessibilityInfo(): AccessibilityInfo {
      const enabled = this.getEnabled();
      // An empty field is described by its placeholder, either the app's own or the default text.
      const description = this.getValue() || this._getPlaceholder();
      return { role: "searchbox", type: getText("ACC_CTR_TYPE_INPUT"), description, focusable: enabled, enabled };
    },

    exit() {
      // Cancels the waiting timer first, so it cannot make a new list for a destroyed field.
      this._closeSuggestions();
      this._oSuggest?.destroy();
    },
  },
);

EnabledPropagator.call(SearchField.prototype);

declare global {
  interface VekTypes {
    "vek.m.SearchField": SearchField;
  }
}

export default SearchField;
