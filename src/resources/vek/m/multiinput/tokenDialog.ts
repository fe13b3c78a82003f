import type { ControlEvent } from "vek.util.events";
import type Dialog from "../Dialog";
import Input from "../Input";
import type MultiInput from "../MultiInput";

const IN_DIALOG = "vekMTokenizerMultiLine";

/** On a phone, the tokens of a multi input move into the dialog of its suggestions for as long as that is open. */
const tokenDialog = {
  _lazyInitializeSuggestionPopup(this: Input): void {
    const field = this as MultiInput;
    if (field._oSuggestions.popup.control) return;
    Input.prototype._lazyInitializeSuggestionPopup.call(field);
    if (!field._bUseDialog) return;
    field._oSuggestions.popup.field?.addDelegate({ onpaste: (event: ControlEvent) => field.onpaste(event) });
    dialogOf(field)
      .attachBeforeOpen(() => lendTokens(field))
      .attachAfterClose(() => field._isSuggestionPopupOpen() || takeTokensBack(field));
  },

  _destroySuggestionPopup(this: Input): void {
    takeTokensBack(this as MultiInput);
    Input.prototype._destroySuggestionPopup.call(this);
  },

  _opensDialog(this: MultiInput): boolean {
    return this._bUseDialog && this.getShowSuggestion() && !this._isValueHelpOnly();
  },

  _isTokenizerInDialog(this: MultiInput): boolean {
    return this._tokenizer.getParent() === this._oSuggestions.popup.control;
  },

  _getTypingField(this: MultiInput): Input {
    return (this._isTokenizerInDialog() && this._oSuggestions.popup.field) || this;
  },

  /** The suggestions take the place of the tokens while the user types. */
  _onLiveChange(this: MultiInput): void {
    if (this._isTokenizerInDialog()) this._tokenizer.setVisible(!this._oSuggestions.list.control || !this.getValue());
  },

  _showTokensInDialog(this: MultiInput): void {
    this._tokenizer.setVisible(true);
    this.cancelPendingSuggest();
    this._oSuggestions.offerNothing();
    dialogOf(this).getDomRef("cont")?.scrollTo(0, 0);
    this._oSuggestions.popup.field?.focus();
  },

  _onDialogEnter(this: Input): void {
    if (this.getValue().trim() && !this._oSuggestions.list.selected) (this as MultiInput)._validateCurrentText();
    else Input.prototype._onDialogEnter.call(this);
  },

  /** The collapsed field would hide the text. */
  _onDialogClose(this: Input): void {
    (this as MultiInput)._validateCurrentText(true);
  },

  _staysOpenAfterChoice(): boolean {
    return (this as unknown as MultiInput)._isTokenizerInDialog();
  },
};

const dialogOf = (field: MultiInput) => field._oSuggestions.popup.control as Dialog;

function lendTokens(field: MultiInput): void {
  const tokenizer = field._tokenizer;
  tokenizer._removeMarkup();
  tokenizer._oScroller.setHorizontal(false);
  dialogOf(field).insertContent(tokenizer.setReverseTokens(true).addStyleClass(IN_DIALOG), 0);
  field._onLiveChange();
}

function takeTokensBack(field: MultiInput): void {
  const tokenizer = field._tokenizer;
  if (!field._isTokenizerInDialog() || field._bIsBeingDestroyed) return;
  tokenizer._removeMarkup();
  tokenizer._oScroller.setHorizontal(true);
  field.setAggregation("tokenizer", tokenizer.setReverseTokens(false).setVisible(true).removeStyleClass(IN_DIALOG));
}

export default tokenDialog;
