import type { VekEvent } from "vek/ui/base/Event";
import Item from "vek/ui/core/Item";
import type { ControlEvent } from "vek.util.events";
import type ColumnListItem from "../ColumnListItem";
import type MultiInput from "../MultiInput";
import Token from "../Token";
import type { Proposal } from "../tokenizer/tokenValidation";

type Suggestion = Item | ColumnListItem;

/** How typed, chosen and pasted texts of a multi input become tokens. */
const textToToken = {
  _getIsSuggestionPopupOpen(this: MultiInput): boolean {
    return this._isSuggestionPopupOpen();
  },

  _onSuggestionItemSelected(this: MultiInput, event: VekEvent): void {
    const suggestion = event.getParameter(this._hasTabularSuggestions() ? "selectedRow" : "selectedItem");
    if (!suggestion || !this._tokenizer._hasRoom()) return;
    add(this, propose(this, this.getValue(), suggestion));
    if (this._isTokenizerInDialog()) this._showTokensInDialog();
  },

  /** @param isExact Takes a suggestion even while none are shown, but only one with this very text. */
  _validateCurrentText(this: MultiInput, isExact = false): void {
    const text = this.getValue().trim();
    if (!text || !this._isChangeable() || !this._tokenizer._hasRoom()) return;
    const looksUp = isExact || this._getIsSuggestionPopupOpen();
    const suggestion = looksUp && !this._hasTabularSuggestions() ? this._getSuggestionItem(text, isExact) : undefined;
    add(this, propose(this, text, suggestion));
  },

  onpaste(this: MultiInput, event: ControlEvent): void {
    if (this.getValueHelpOnly() || !this._isChangeable()) return;
    const { clipboardData } = event.originalEvent as ClipboardEvent;
    const texts = this._tokenizer._parseString(clipboardData?.getData("text/plain") ?? "");
    // Once the browser has put the text into the field.
    this.lifetime.start("paste", 0, () => {
      if (texts.length > 0 && this.fireEvent("_validateOnPaste", { texts }, true)) {
        this._oSuggestions.popup.field?.setValue("");
        this.updateDomValue("");
        this.setProperty("value", "", true);
        this._tokenizer._addUserTokens(texts.flatMap((text) => this._convertTextToToken(text) ?? []));
        if (this._isTokenizerInDialog()) this._showTokensInDialog();
      }
      this.cancelPendingSuggest();
    });
  },

  _convertTextToToken(this: MultiInput, given: string): Token | null {
    const text = given.trim();
    if (!text || !this._isChangeable()) return null;
    const suggestion = this._getIsSuggestionPopupOpen() ? this._getSuggestionItem(text, true) : undefined;
    return this._tokenizer._validateToken(propose(this, text, suggestion));
  },

  _getSuggestionItem(this: MultiInput, text: string, isExact?: boolean): Suggestion | undefined {
    if (this._hasTabularSuggestions()) {
      return this._findItem(text, this.getSuggestionRows(), isExact, this._DEFAULTRESULT_TABULAR);
    }
    const items = this.getSuggestionItems().filter((item) => item.getEnabled());
    return this._findItem(text, items, isExact, (item) => item.getText());
  },

  /** The one with this text, or else the first that begins with it. Case does not count. */
  _findItem<One>(text: string, candidates: One[], isExact: boolean | undefined, textOf: (one: One) => string) {
    const wanted = text.toLowerCase();
    const beginning = candidates.filter((one) => textOf(one).toLowerCase().startsWith(wanted));
    return beginning.find((one) => textOf(one).length === text.length) ?? (isExact ? undefined : beginning[0]);
  },
};

/** What a row stands for is up to the validators; without any, it is the row's text. */
function propose(field: MultiInput, text: string, suggestion?: Suggestion): Proposal {
  if (suggestion instanceof Item) {
    const token = new Token().setKey(suggestion.getKey()).setText(suggestion.getText());
    return { text, token, suggestionObject: suggestion };
  }
  const takesRowText = suggestion && field._tokenizer._aValidators.length === 0;
  return { text: takesRowText ? field._oSuggestions.list.textOfRow(suggestion) : text, suggestionObject: suggestion };
}

function add(field: MultiInput, proposal: Proposal): void {
  const shown = field.getValue();
  let isLate = false;
  field._bIsValidating = true;
  const validationCallback = (isAdded: boolean) => {
    field._bIsValidating = false;
    // What the user has typed while a validator was at work stays.
    const texts = [shown, textOfSuggestion(field, proposal)];
    if (isAdded && (!isLate || texts.includes(field.getValue()))) {
      field.setValue("")._oSuggestions.popup.field?.setValue("");
      if (field._isTokenizerInDialog()) field._showTokensInDialog();
    }
    if (isLate) field._collapseIfLeft();
  };
  try {
    field._tokenizer._addValidateToken({ ...proposal, validationCallback });
  } catch (error) {
    field._bIsValidating = false;
    throw error;
  }
  isLate = true;
}

function textOfSuggestion(field: MultiInput, { suggestionObject }: Proposal): string | undefined {
  if (!suggestionObject) return undefined;
  if (suggestionObject instanceof Item) return suggestionObject.getText();
  return field._oSuggestions.list.textOfRow(suggestionObject as ColumnListItem);
}

export default textToToken;
