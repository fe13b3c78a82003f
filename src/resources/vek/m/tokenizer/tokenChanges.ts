import type { ControlEvent } from "vek.util.events";
import type Token from "../Token";
import type Tokenizer from "../Tokenizer";
import tokenEvents from "./tokenEvents";

const { Added, Removed, TokensChanged } = tokenEvents.TokenChangeType;

/** How tokens come into a tokenizer and leave it, and what is reported of that. */
const tokenChanges = {
  addToken<This>(this: This, token?: Token | null): This {
    const tokenizer = this as Tokenizer;
    tokenizer.insertToken(token, tokenizer.getTokens().length);
    return this;
  },

  insertToken<This>(this: This, token: Token | null | undefined, index: number): This {
    const tokenizer = this as Tokenizer;
    if (!token) return this;
    tokenizer.insertAggregation("tokens", token, index);
    tokenizer.fireTokenChange({ addedTokens: [token], removedTokens: [], type: Added });
    return this;
  },

  removeToken(which: Token | string | number): Token | null {
    const tokenizer = this as unknown as Tokenizer;
    const token = tokenizer.removeAggregation<Token>("tokens", which);
    if (token) tokenizer.fireTokenChange({ addedTokens: [], removedTokens: [token], type: Removed });
    return token;
  },

  removeAllTokens(): Token[] {
    const tokenizer = this as unknown as Tokenizer;
    const removedTokens = tokenizer.removeAllAggregation("tokens") as Token[];
    if (removedTokens.length > 0) tokenizer.fireTokenChange({ addedTokens: [], removedTokens, type: TokensChanged });
    return removedTokens;
  },

  destroyTokens<This>(this: This): This {
    for (const token of (this as Tokenizer).removeAllTokens()) token.destroy();
    return this;
  },

  /** Tokens are equal by their keys, or by their texts where one has no key. @returns Whether it was added. */
  _addUniqueToken(this: Tokenizer, token: Token): boolean {
    const isEqual = (other: Token) =>
      token.getKey() && other.getKey() ? token.getKey() === other.getKey() : token.getText() === other.getText();
    if (!this._hasRoom() || this.getTokens().some(isEqual)) return false;
    this.addToken(token);
    return true;
  },

  /** Adds what the user has entered, and ends the tokens for which there is no place. @returns The added ones. */
  _addUserTokens(this: Tokenizer, tokens: Token[]): Token[] {
    const addedTokens = tokens.filter((token) => !this.bIsDestroyed && this._addUniqueToken(token));
    for (const token of tokens) if (!token.getParent()) token.destroy();
    const type = tokenEvents.TokenUpdateType.Added;
    if (addedTokens.length > 0) this.fireTokenUpdate({ addedTokens, removedTokens: [], type });
    return addedTokens;
  },

  /** A field with a limit puts its own answer here. */
  _hasRoom: (): boolean => true,

  _onTokenDelete(this: Tokenizer, token: Token): void {
    if (!token._isDeletable()) return;
    if (this._checkFocus()) this._releaseFocus();
    this._oDeleted.add(token);
    this.removeToken(token);
    this.fireTokenUpdate({ addedTokens: [], removedTokens: [token], type: Removed });
  },

  onvekbackspace(this: Tokenizer, event: ControlEvent): void {
    event.preventDefault();
    event.setMarked();
    this._removeSelectedTokens();
  },

  onvekdelete(this: Tokenizer, event: ControlEvent): void {
    this.onvekbackspace(event);
  },

  _removeSelectedTokens(this: Tokenizer): Tokenizer {
    const removedTokens = this.getSelectedTokens().filter((token) => token._isDeletable());
    if (removedTokens.length === 0) return this;
    if (this._checkFocus()) this._releaseFocus();
    for (const token of removedTokens) {
      this._oDeleted.add(token.setSelected(false));
      this.removeAggregation("tokens", token);
    }
    this.scrollToEnd();
    this.fireTokenChange({ addedTokens: [], removedTokens, type: TokensChanged });
    this.fireTokenUpdate({ addedTokens: [], removedTokens, type: Removed });
    this._doSelect();
    return this;
  },

  /** Takes the focus off tokens that are about to go. A field puts its own way here. */
  _releaseFocus(this: Tokenizer): void {
    this.focus();
  },
};

export default tokenChanges;
