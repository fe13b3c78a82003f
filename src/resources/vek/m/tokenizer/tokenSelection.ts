/*
 * Keeps a tokenizer's selected tokens, its focus and the text that the browser would copy in step.
 * Previous, next, home and end keys pass through `goTo`, which selects a token before focusing it.
 * The focus then reaches `onfocusin`, whose `_doSelect` renews the browser's own selection, so
 * that a copy command finds the tokens. Range presses share `_oSelectionOrigin`, which lasts until
 * a press without a range or until the focus leaves.
 */
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import type Token from "../Token";
import type Tokenizer from "../Tokenizer";

/** How the user selects tokens, walks through them and copies them. */
const tokenSelection = {
  _getTokensAsShown(this: Tokenizer): Token[] {
    // Reversing works in place, hence the copy. Unreversed, callers get the array of `getTokens`
    // itself and must not change it.
    return this.getReverseTokens() ? [...this.getTokens()].reverse() : this.getTokens();
  },

  getSelectedTokens(this: Tokenizer): Token[] {
    return this.getTokens().filter((token) => token.getSelected());
  },

  selectAllTokens(this: Tokenizer, selected = true): Tokenizer {
    this._changeAllTokensSelection(selected);
    this._iSelectedToken = this.getSelectedTokens().length;
    this._doSelect();
    return this;
  },

  // The skipped token keeps whatever state it has. Callers must see to `_doSelect` themselves.
  _changeAllTokensSelection(this: Tokenizer, selected: boolean, skipped?: Token): void {
    for (const token of this.getTokens()) if (token !== skipped) token._changeSelection(selected);
  },

  _getFocusedToken(this: Tokenizer): Token | null {
    return this.getTokens().find((token) => dom.containsOrEquals(token.getDomRef(), document.activeElement)) ?? null;
  },

  _checkFocus(this: Tokenizer): boolean {
    return dom.containsOrEquals(this.getDomRef(), document.activeElement);
  },

  /** In a field the tokenizer is no tab stop, and its last token stands in for it. */
  getFocusDomRef(): HTMLElement | null {
    const tokenizer = this as unknown as Tokenizer;
    return (tokenizer._bInField && tokenizer.getTokens().at(-1)?.getDomRef()) || tokenizer.getDomRef();
  },

  // A range runs from its origin to the pressed token, in either direction. With the focus on
  // token 1, a range press on 4 selects 1 to 4; another on 0 still starts at 1 and selects 0 to 1.
  // Without a focused token, a range press changes no selection.
  _onTokenSelect(this: Tokenizer, pressed: Token, keepsOthers: boolean, isRange: boolean): void {
    const focused = this._getFocusedToken();
    const tokens = this.getTokens();
    // The remembered origin counts only while its token is still here; otherwise the focused token
    // takes over.
    const origin = tokens.find((token) => token === this._oSelectionOrigin) ?? focused;
    this._oSelectionOrigin = isRange && focused ? origin : null;
    if (this._oSelectionOrigin) {
      const ends = [tokens.indexOf(this._oSelectionOrigin), tokens.indexOf(pressed)];
      tokens.forEach((token, index) => {
        const isInside = index >= Math.min(...ends) && index <= Math.max(...ends);
        // Tokens outside the range are deselected, unless the others are to be kept.
        if (isInside || !keepsOthers) token._changeSelection(isInside);
      });
    } else if (!isRange && !keepsOthers) {
      this._changeAllTokensSelection(false, pressed);
    }
    this._doSelect();
  },

  onvekprevious(this: Tokenizer, event: ControlEvent): void {
    if (event.keyCode === KeyCodes.ARROW_UP || this.getDomRef() === document.activeElement) return;
    const tokens = this._getTokensAsShown();
    const focused = this._getFocusedToken();
    // Before the first token the index is -1, which gives no token, so the event stays unhandled.
    if (focused) selectOnly(this, tokens[tokens.indexOf(focused) - 1], event);
    else goTo(this, tokens.at(-1), event);
  },

  /** Past the last token, the key is left to the field. */
  onveknext(this: Tokenizer, event: ControlEvent): void {
    if (event.keyCode === KeyCodes.ARROW_DOWN || this.getDomRef() === document.activeElement) return;
    const tokens = this._getTokensAsShown();
    // Without a focused token `indexOf` gives -1, so the first shown token is taken.
    selectOnly(this, tokens[tokens.indexOf(this._getFocusedToken() as Token) + 1], event);
  },

  onvekhome(this: Tokenizer, event: ControlEvent): void {
    selectOnly(this, this._getTokensAsShown()[0], event);
  },

  onvekend(this: Tokenizer, event: ControlEvent): void {
    selectOnly(this, this._getTokensAsShown().at(-1), event);
  },

  onvektabnext(this: Tokenizer, event: ControlEvent): void {
    if (event.target === this.getDomRef()) this.onvekhome(event);
  },

  onkeydown(this: Tokenizer, event: ControlEvent): void {
    if (event.keyCode !== KeyCodes.A || !(event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    this.selectAllTokens(true);
  },

  onfocusin(this: Tokenizer): void {
    this._doSelect();
  },

  onvekfocusleave(this: Tokenizer, _event?: ControlEvent): void {
    // The focus may only have moved from one token to another, and then the selection must stay.
    if (this._checkFocus()) return;
    this._oSelectionOrigin = null;
    this.selectAllTokens(false);
  },

  /** Lets the browser's copy command reach `oncopy`. */
  _doSelect(this: Tokenizer): void {
    const clip = this.getDomRef("clip");
    // Without the focus, a selection elsewhere on the page is left alone.
    if (!clip || !this._checkFocus()) return;
    getSelection()?.removeAllRanges();
    if (this.getSelectedTokens().length > 0) getSelection()?.selectAllChildren(clip);
  },

  oncopy(this: Tokenizer, event: ControlEvent): void {
    const texts = this.getSelectedTokens().map((token) => token.getText());
    // With nothing selected, the browser's own copying goes ahead.
    if (texts.length === 0) return;
    (event.originalEvent as ClipboardEvent).clipboardData?.setData("text/plain", texts.join("\r\n"));
    // Otherwise the browser would copy its own selection instead of the texts set here.
    event.preventDefault();
  },
};

function selectOnly(tokenizer: Tokenizer, token: Token | undefined, event: ControlEvent): void {
  if (token) tokenizer._changeAllTokensSelection(false, token);
  goTo(tokenizer, token, event);
}

/**
 * Without a token, the event is neither prevented nor marked, so others can still act on it.
 */
function goTo(tokenizer: Tokenizer, token: Token | undefined, event: ControlEvent): void {
  if (!token) return;
  token._changeSelection(true);
  tokenizer._deactivateScrollToEnd();
  token.focus();
  token.getDomRef()?.scrollIntoView({ block: "nearest", inline: "nearest" });
  event.preventDefault();
  event.setMarked();
}

export default tokenSelection;
