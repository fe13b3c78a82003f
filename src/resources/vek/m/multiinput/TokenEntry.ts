import type { VekEvent } from "vek/ui/base/Event";
import comparable from "vek/ui/core/format/comparable";
import lowerCase from "vek/ui/core/format/lowerCase";
import Item from "vek/ui/core/Item";
import conversion from "vek/ui/model/type/conversion";
import type { ControlEvent } from "vek.util.events";
import type ColumnListItem from "../ColumnListItem";
import getText from "../helpers/getText";
import copiedText from "../input/copiedText";
import RefusedText from "../input/RefusedText";
import MessageToast from "../MessageToast";
import type MultiInput from "../MultiInput";
import Token from "../Token";
import type { Validation } from "../tokenizer/TokenValidation";
import Visit from "./Visit";

type Suggestion = Item | ColumnListItem;

/** How typed, chosen and pasted texts of a multi input become tokens. */
export default class TokenEntry {
  private visit?: Visit;
  /** What was no token yet when the field went to another record. */
  private unfinished: { texts: string[]; visit: Visit }[] = [];
  /** Marks the field while names that were refused stand there to be corrected. */
  private readonly refused: RefusedText;

  constructor(private readonly field: MultiInput) {
    this.refused = new RefusedText(field);
  }

  get isValidating(): boolean {
    return Boolean(this.visit?.names.length);
  }

  begin(): Visit {
    this.visit ??= new Visit(this.field);
    return this.visit;
  }

  /** What is still being checked is wanted no longer. */
  forget(): void {
    this.visit?.end();
    this.visit = undefined;
  }

  end(): void {
    this.tellUnfinished();
    this.forget();
    for (const { visit } of this.unfinished) visit.end();
  }

  /** What has been refused, or is still being checked, is entered again when its record is back. */
  followRecord(): void {
    const { field, visit } = this;
    if (visit?.isOfShown() === false) {
      this.tellUnfinished();
      const texts = [...this.takeTextAway(visit), ...visit.names];
      visit.leave(texts.length > 0);
      if (texts.length) this.unfinished.push({ texts, visit });
      this.visit = undefined;
    }
    if (!this.unfinished.length) return;
    field.lifetime.start("unfinished", 0, () => {
      const back = this.unfinished.find((each) => each.visit.isOfShown());
      if (!back || !field._isChangeable()) return;
      this.unfinished = this.unfinished.filter((other) => other !== back);
      back.visit.end();
      this.addAll(back.texts);
    });
  }

  /** It would become a token of the next record. */
  private takeTextAway(visit: Visit): string[] {
    const { field } = this;
    if (field.isBound("value")) return [];
    const text = field.getValue().trim();
    this.clear();
    return text && !visit.isChecking(text) ? [text] : [];
  }

  /** The changes of its record have been discarded. */
  giveUp(visit: Visit): void {
    this.unfinished = this.unfinished.filter((each) => each.visit !== visit);
    if (visit === this.visit) {
      this.visit = undefined;
      this.clear();
    }
    visit.end();
  }

  /** A token reaches its record by way of the app, and that goes by what the field shows. */
  private tellUnfinished(): void {
    const texts = this.visit?.names ?? [];
    if (texts.length && this.field.isBound("tokens"))
      MessageToast.show(getText("MULTIINPUT_UNFINISHED", [texts.join(", ")]));
  }

  onChoice(event: VekEvent): void {
    const { field } = this;
    const suggestion = event.getParameter(field._hasTabularSuggestions() ? "selectedRow" : "selectedItem");
    if (!suggestion || !field._tokenizer._hasRoom()) return;
    this.add(this.propose(field.getValue(), suggestion));
    field._oTokenDialog.showTokens();
  }

  /** @param isExact Takes only a suggestion with this very text, as always while none are shown: who types fast sees none. */
  validateText(isExact = false): void {
    const { field } = this;
    // Another record may have come to the place of the one that the text is for.
    this.followRecord();
    const text = field.getValue().trim();
    if (!text) this.clear();
    if (!text || !field._isChangeable()) return;
    if (!field._tokenizer._hasRoom() && !field._isThere(text)) {
      this.refuse();
      return;
    }
    if (this.visit?.isChecking(text)) {
      this.clear();
      return;
    }
    const texts = field._tokenizer._parseString(text);
    if (texts.length > 1) {
      this.addAll(texts);
      return;
    }
    const wantsExact = isExact || !field._getIsSuggestionPopupOpen();
    const suggestion = field._hasTabularSuggestions() ? undefined : field._getSuggestionItem(text, wantsExact);
    this.add(this.propose(text, suggestion));
  }

  onPaste(event: ControlEvent): void {
    const { field } = this;
    if (field.getValueHelpOnly() || !field._isChangeable()) return;
    const { clipboardData } = event.originalEvent as ClipboardEvent;
    const texts = field._tokenizer._parseString(copiedText(clipboardData));
    // A single text is one like any other, and may go on.
    if (texts.length < 2) return;
    // What stands around the caret belongs to the first and the last of them.
    const { value = "", selectionStart = 0, selectionEnd = 0 } = event.target as Partial<HTMLInputElement>;
    texts[0] = value.slice(0, selectionStart ?? 0) + texts[0];
    texts.push(texts.pop() + value.slice(selectionEnd ?? 0));
    // Once the browser has put the text into the field.
    field.lifetime.start("paste", 0, () => {
      if (field.fireEvent("_validateOnPaste", { texts }, true)) {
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
    const visit = this.begin();
    let openCount = given.length;
    let isLate = false;
    const end = () => {
      field._oTokenDialog.showTokens();
      if (refused.size > 0 && !field.bIsDestroyed && this.visit === visit) this.giveBack([...refused], isLate);
    };
    this.show("");
    const made = given.flatMap((text) => {
      let isOpen = true;
      const onVerdict = (isValid: boolean) => {
        isOpen = false;
        visit.endCheck(text);
        if (isValid) refused.delete(text);
        openCount--;
        if (isLate && openCount === 0) end();
      };
      const token = field._convertTextToToken(text, onVerdict);
      if (isOpen) visit.beginCheck(text);
      return token ? { text, token } : [];
    });
    const { _tokenizer: tokenizer } = field;
    const added = tokenizer._addUserTokens(made.map(({ token }) => token));
    const hasPlace = (token: Token) => added.includes(token) || tokenizer._hasRoom() || tokenizer._hasEqualToken(token);
    for (const { text, token } of made) if (!hasPlace(token)) refused.add(text);
    if (openCount === 0) end();
    isLate = true;
  }

  /** The user may be typing the next text meanwhile, or be about to: that stays apart, behind them at the caret. */
  private giveBack(texts: string[], isLate = true): void {
    const { field } = this;
    const goesOn = isLate && field.getFocusDomRef() === document.activeElement;
    const next = field.getValue();
    this.show([...texts, next].filter((text, index) => text || (goesOn && index)).join("\t"));
    this.refuse();
    if (goesOn && !next) field._moveCaretToEnd();
    field.fireEvent("_textsRefused", { texts });
  }

  /** An app may have marked the field already, and know better why. */
  private refuse(): void {
    const { field } = this;
    if (field.isBound("value")) return;
    this.begin().setRefused(true);
    if (field.getValueState() === "Error") return;
    const isFull = !field._tokenizer._hasRoom();
    const reason = isFull ? getText("MULTIINPUT_FULL", [field.getMaxTokens()]) : conversion.text("TYPE_VALUE_INVALID");
    this.refused.mark(field.getValue(), reason);
  }

  /** The text has become a token, or something else has taken its place. */
  accept(): void {
    this.visit?.setRefused(false);
    this.refused.accept();
  }

  private show(text: string): void {
    const { field } = this;
    field._oSuggestions.popup.field?.setValue(text);
    field.updateDomValue(text);
    field.setProperty("value", text, true);
  }

  convert(given: string, validationCallback?: (isValid: boolean) => void): Token | null {
    const { field } = this;
    const text = given.trim();
    if (!text || !field._isChangeable()) return null;
    const looksUp = field._getIsSuggestionPopupOpen() || !field._hasTabularSuggestions();
    const suggestion = looksUp ? field._getSuggestionItem(text, true) : undefined;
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

  /** The one with this text, or else the first that begins with it. Case counts only where two would fit: "mW" is no "MW". */
  find<One>(text: string, candidates: One[], isExact: boolean | undefined, textOf: (one: One) => string) {
    const findFirst = (fits: (name: string, wanted: string) => boolean) => {
      for (const plain of [(name: string) => name, lowerCase, comparable]) {
        const found = candidates.find((one) => fits(plain(textOf(one)), plain(text)));
        if (found) return found;
      }
      return undefined;
    };
    const found = findFirst((name, wanted) => name === wanted);
    return found ?? (isExact ? undefined : findFirst((name, wanted) => name.startsWith(wanted)));
  }

  /** What a row stands for is up to the validators; without any, it is the row's text. */
  private propose(text: string, suggestion?: Suggestion): Validation {
    const visit = this.begin();
    const isAwaited = () => this.visit === visit && visit.isOfShown();
    if (suggestion instanceof Item) {
      const token = new Token().setKey(suggestion.getKey()).setText(suggestion.getText());
      return { text, token, suggestionObject: suggestion, isAwaited };
    }
    const takesRowText = suggestion && this.field._tokenizer._oValidation.takesEveryText();
    return { text: takesRowText ? this.textOf(suggestion) : text, suggestionObject: suggestion, isAwaited };
  }

  /** While a validator is at work, the field is free for the next text. */
  private add(proposal: Validation): void {
    const { field } = this;
    const text = field.getValue().trim();
    const { suggestionObject } = proposal;
    const chosen = suggestionObject && this.textOf(suggestionObject as Suggestion);
    const visit = this.begin();
    let isLate = false;
    visit.beginCheck(text, chosen || text);
    const validationCallback = (isAdded: boolean) => {
      visit.endCheck(text);
      if (proposal.isAwaited?.() === false) return;
      if (isAdded && !isLate) this.clear();
      if (isAdded) field._oTokenDialog.showTokens();
      else if (isLate) this.giveBack([chosen || text]);
      else this.refuse();
      if (isLate) field._oLines.collapseIfLeft();
    };
    try {
      field._tokenizer._addValidateToken({ ...proposal, validationCallback });
    } catch (error) {
      visit.endCheck(text);
      throw error;
    }
    isLate = true;
    if (visit.isChecking(text)) this.clear();
  }

  private clear(): void {
    this.field.setValue("")._oSuggestions.popup.field?.setValue("");
  }

  private textOf(suggestion: Suggestion): string {
    return suggestion instanceof Item ? suggestion.getText() : this.field._oSuggestions.list.textOfRow(suggestion);
  }
}
