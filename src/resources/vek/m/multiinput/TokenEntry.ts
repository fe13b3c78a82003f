import drafts from "vek/ui/base/drafts";
import type { VekEvent } from "vek/ui/base/Event";
import Item from "vek/ui/core/Item";
import type { ControlEvent } from "vek.util.events";
import type ColumnListItem from "../ColumnListItem";
import type MultiInput from "../MultiInput";
import Token from "../Token";
import type { Validation } from "../tokenizer/TokenValidation";

type Suggestion = Item | ColumnListItem;

/** How typed, chosen and pasted texts of a multi input become tokens. */
export default class TokenEntry {
  /** What a validator is at work on. */
  private underWay?: { text: string };
  /** Whether the field still shows the record for which the user has typed. */
  private isOfTyped?: () => boolean;

  constructor(private readonly field: MultiInput) {}

  get isValidating(): boolean {
    return this.underWay !== undefined;
  }

  onTyping(): void {
    this.isOfTyped = drafts.remember(this.field);
  }

  /** A text that was refused, or that a validator is still at work on, does not stand in the next record's field. */
  leaveRecord(): void {
    if (!this.isOfTyped || this.isOfTyped()) return;
    this.isOfTyped = this.underWay = undefined;
    if (!this.field.isBound("value")) this.clear();
  }

  onChoice(event: VekEvent): void {
    const { field } = this;
    const suggestion = event.getParameter(field._hasTabularSuggestions() ? "selectedRow" : "selectedItem");
    if (!suggestion || !field._tokenizer._hasRoom()) return;
    this.add(this.propose(field.getValue(), suggestion));
    field._oTokenDialog.showTokens();
  }

  /** @param isExact Takes a suggestion even while none are shown, but only one with this very text. */
  validateText(isExact = false): void {
    const { field } = this;
    const text = field.getValue().trim();
    if (!text || !field._isChangeable() || !field._tokenizer._hasRoom()) return;
    if (text === this.underWay?.text) return;
    const texts = field._tokenizer._parseString(text);
    if (texts.length > 1) {
      this.addAll(texts);
      return;
    }
    const looksUp = isExact || field._getIsSuggestionPopupOpen();
    const suggestion = looksUp && !field._hasTabularSuggestions() ? field._getSuggestionItem(text, isExact) : undefined;
    this.add(this.propose(text, suggestion));
  }

  onPaste(event: ControlEvent): void {
    const { field } = this;
    if (field.getValueHelpOnly() || !field._isChangeable()) return;
    const { clipboardData } = event.originalEvent as ClipboardEvent;
    const texts = field._tokenizer._parseString(clipboardData?.getData("text/plain") ?? "");
    // Once the browser has put the text into the field.
    field.lifetime.start("paste", 0, () => {
      if (texts.length > 0 && field.fireEvent("_validateOnPaste", { texts }, true)) {
        this.addAll(texts);
      }
      field.cancelPendingSuggest();
    });
  }

  /** Those that are refused stay in the field to be corrected, with tabs between them as in a copied row of a table. */
  private addAll(texts: string[]): void {
    const { field } = this;
    const given = texts.filter((text) => text.trim());
    const refused = new Set(given);
    let openCount = given.length;
    const show = (text: string) => {
      field._oSuggestions.popup.field?.setValue(text);
      field.updateDomValue(text);
      field.setProperty("value", text, true);
    };
    const end = () => {
      field._oTokenDialog.showTokens();
      if (refused.size === 0 || field.bIsDestroyed) return;
      show([field.getValue(), ...refused].filter(Boolean).join("\t"));
      field.fireEvent("_textsRefused", { texts: [...refused] });
    };
    show("");
    let isLate = false;
    const tokens = given.flatMap((text) => {
      const onVerdict = (isValid: boolean) => {
        if (isValid) refused.delete(text);
        openCount--;
        if (isLate && openCount === 0) end();
      };
      return field._convertTextToToken(text, onVerdict) ?? [];
    });
    field._tokenizer._addUserTokens(tokens);
    isLate = true;
    if (openCount === 0) end();
  }

  convert(given: string, validationCallback?: (isValid: boolean) => void): Token | null {
    const { field } = this;
    const text = given.trim();
    if (!text || !field._isChangeable()) return null;
    const suggestion = field._getIsSuggestionPopupOpen() ? field._getSuggestionItem(text, true) : undefined;
    return field._tokenizer._validateToken({ ...this.propose(text, suggestion), validationCallback });
  }

  suggestionFor(text: string, isExact?: boolean): Suggestion | undefined {
    const { field } = this;
    if (field._hasTabularSuggestions()) {
      return this.find(text, field.getSuggestionRows(), isExact, field._DEFAULTRESULT_TABULAR);
    }
    const items = field.getSuggestionItems().filter((item) => item.getEnabled());
    return this.find(text, items, isExact, (item) => item.getText());
  }

  /** The one with this text, or else the first that begins with it. Case does not count. */
  find<One>(text: string, candidates: One[], isExact: boolean | undefined, textOf: (one: One) => string) {
    const wanted = text.toLowerCase();
    const beginning = candidates.filter((one) => textOf(one).toLowerCase().startsWith(wanted));
    return beginning.find((one) => textOf(one).length === text.length) ?? (isExact ? undefined : beginning[0]);
  }

  /** What a row stands for is up to the validators; without any, it is the row's text. */
  private propose(text: string, suggestion?: Suggestion): Validation {
    const isAwaited = drafts.remember(this.field);
    if (suggestion instanceof Item) {
      const token = new Token().setKey(suggestion.getKey()).setText(suggestion.getText());
      return { text, token, suggestionObject: suggestion, isAwaited };
    }
    const takesRowText = suggestion && this.field._tokenizer._oValidation.takesEveryText();
    return { text: takesRowText ? this.textOf(suggestion) : text, suggestionObject: suggestion, isAwaited };
  }

  private add(proposal: Validation): void {
    const { field } = this;
    const shown = field.getValue();
    let isLate = false;
    const underWay = { text: shown.trim() };
    this.underWay = underWay;
    const end = () => {
      if (this.underWay === underWay) this.underWay = undefined;
    };
    const validationCallback = (isAdded: boolean) => {
      end();
      // What the user has typed while a validator was at work stays.
      const { suggestionObject } = proposal;
      const texts = [shown, suggestionObject && this.textOf(suggestionObject as Suggestion)];
      const isOver = isAdded || proposal.isAwaited?.() === false;
      if (isOver && (!isLate || texts.includes(field.getValue()))) {
        this.clear();
        field._oTokenDialog.showTokens();
      }
      if (isLate) field._oLines.collapseIfLeft();
    };
    try {
      field._tokenizer._addValidateToken({ ...proposal, validationCallback });
    } catch (error) {
      end();
      throw error;
    }
    isLate = true;
  }

  private clear(): void {
    this.field.setValue("")._oSuggestions.popup.field?.setValue("");
  }

  private textOf(suggestion: Suggestion): string {
    return suggestion instanceof Item ? suggestion.getText() : this.field._oSuggestions.list.textOfRow(suggestion);
  }
}
