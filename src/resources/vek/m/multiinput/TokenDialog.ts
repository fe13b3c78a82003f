import type { ControlEvent } from "vek.util.events";
import type Dialog from "../Dialog";
import type Input from "../Input";
import type MultiInput from "../MultiInput";

const IN_DIALOG = "vekMTokenizerMultiLine";

/** On a phone, the tokens of a multi input move into the dialog of its suggestions for as long as that is open. */
export default class TokenDialog {
  constructor(private readonly field: MultiInput) {}

  private get control(): Dialog {
    return this.field._oSuggestions.popup.control as Dialog;
  }

  get holdsTokens(): boolean {
    return this.field._tokenizer.getParent() === this.field._oSuggestions.popup.control;
  }

  /** Where the user types. */
  get typingField(): Input {
    return (this.holdsTokens && this.field._oSuggestions.popup.field) || this.field;
  }

  /** Once the dialog has been made. */
  prepare(): void {
    const { field } = this;
    field._oSuggestions.popup.field?.addDelegate({ onpaste: (event: ControlEvent) => field.onpaste(event) });
    this.control
      .attachBeforeOpen(() => this.takeTokens())
      .attachAfterClose(() => field._isSuggestionPopupOpen() || this.returnTokens());
  }

  private takeTokens(): void {
    const { _tokenizer: tokenizer } = this.field;
    tokenizer._removeMarkup();
    tokenizer._oScroller.setHorizontal(false);
    this.control.insertContent(tokenizer.setReverseTokens(true).addStyleClass(IN_DIALOG), 0);
    this.makeRoomForSuggestions();
  }

  /** The suggestions take the place of the tokens while the user types. */
  makeRoomForSuggestions(): void {
    const { field } = this;
    if (this.holdsTokens) field._tokenizer.setVisible(!field._oSuggestions.list.control || !field.getValue());
  }

  /** A text has become a token, and the user can go on with the next. */
  showTokens(): void {
    const { field } = this;
    if (!this.holdsTokens) return;
    field._tokenizer.setVisible(true);
    field.cancelPendingSuggest();
    field._oSuggestions.offerNothing();
    this.control.getDomRef("cont")?.scrollTo(0, 0);
    field._oSuggestions.popup.field?.focus();
  }

  returnTokens(): void {
    const { field } = this;
    const { _tokenizer: tokenizer } = field;
    if (!this.holdsTokens || field._bIsBeingDestroyed) return;
    tokenizer._removeMarkup();
    tokenizer._oScroller.setHorizontal(true);
    field.setAggregation("tokenizer", tokenizer.setReverseTokens(false).setVisible(true).removeStyleClass(IN_DIALOG));
  }
}
