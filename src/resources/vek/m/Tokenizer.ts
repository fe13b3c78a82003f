import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import forwardsTo from "vek/ui/base/forwardsTo";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Control from "vek/ui/core/Control";
import ScrollEnablement from "vek/ui/core/delegate/ScrollEnablement";
import EnabledPropagator from "vek/ui/core/EnabledPropagator";
import ResizeHandler from "vek/ui/core/ResizeHandler";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import sharedText from "./helpers/sharedText";
import type Token from "./Token";
import TokenValidation from "./tokenizer/TokenValidation";
import tokenEvents from "./tokenizer/tokenEvents";

interface Tokenizer extends Declared<typeof tokenizerClass> {
  _sAriaTokenizerLabelId: string;
  _oScroller: ScrollEnablement;
  _bScrollToEndIsActive: boolean;
  _sResizeHandlerId?: string | null;
  _bCopyToClipboardSupport: boolean;
  /** Where a selection with Shift begins. */
  _oSelectionOrigin: Token | null;
  /** How many tokens the last "select all" has left selected. */
  _iSelectedToken: number;
  _oValidation: TokenValidation;
  /** Tokens that the user has deleted. Listeners may take them back; the others end with the tokenizer. */
  _oDeleted: Set<Token>;
  _fnEndTruncation?: () => void;
  /** In a field, which is the tab stop then. */
  _bInField?: boolean;
}

const toValidation = forwardsTo<TokenValidation>("_oValidation");

const { Added, Removed, TokensChanged } = tokenEvents.TokenChangeType;

const tokenizerClass = defineClass("vek.m.Tokenizer").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      /** Without it, no token can be deleted, whatever its own `editable` says. */
      editable: { type: "boolean", defaultValue: true },
      enabled: { type: "boolean", defaultValue: true },
      width: { type: "vek.ui.core.CSSSize" },
      reverseTokens: { type: "boolean", defaultValue: false },
    },
    defaultAggregation: "tokens",
    aggregations: { tokens: { type: "vek.m.Token", singularName: "token", bindable: "bindable" } },
    associations: { ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" } },
    events: tokenEvents.declarations,
  },
  {
    init() {
      this._sAriaTokenizerLabelId = sharedText("TOKENIZER_ARIA_LABEL").getId();
      this._oScroller = new ScrollEnablement(this, `${this.getId()}-scrollContainer`, { horizontal: true });
      this._bScrollToEndIsActive = this._bCopyToClipboardSupport = false;
      this._oSelectionOrigin = null;
      this._iSelectedToken = 0;
      this._oValidation = new TokenValidation(this);
      this._oDeleted = new Set();
    },

    addValidator: toValidation("add"),
    removeValidator: toValidation("remove"),
    _validateToken: toValidation("validate"),
    _addValidateToken: toValidation("addValidated"),

    /** Lines and the cells of a table each make a token. */
    _parseString: (text: string): string[] => text.split(/[\r\n\t]+/).filter(Boolean),

    onBeforeRendering() {
      this._fnEndTruncation?.();
      this._stopWatchingSize();
    },

    onAfterRendering() {
      if (this._bScrollToEndIsActive) this.scrollToEnd();
    },

    invalidateAggregation(name: string, child?: ManagedObject): void {
      Control.prototype.invalidateAggregation.call(this, name, child);
      if (name === "tokens") this.fireEvent("_tokensChange");
    },

    _isChangeable(): boolean {
      return this.getEnabled() && this.getEditable();
    },

    getScrollWidth(): number {
      return this.getDomRef("scrollContainer")?.scrollWidth ?? 0;
    },

    setPixelWidth(width: number): void {
      this.setProperty("width", `${width}px`, true).$().css("width", this.getWidth());
    },

    /** Also keeps the end in view from now on. */
    scrollToEnd(): void {
      this._bScrollToEndIsActive = true;
      // The first token has it drawn anew, and comes by here.
      const node = this.getTokens().length > 0 && this.getDomRef();
      if (!node) return;
      this._sResizeHandlerId ??= ResizeHandler.register(node, () => this._doScrollToEnd());
      this._doScrollToEnd();
    },

    _doScrollToEnd(): void {
      const node = this.getDomRef();
      if (node) node.scrollLeft = node.matches(":dir(rtl)") ? -node.scrollWidth : node.scrollWidth;
    },

    _deactivateScrollToEnd(): void {
      this._bScrollToEndIsActive = false;
      this._stopWatchingSize();
    },

    _stopWatchingSize(): void {
      ResizeHandler.deregister(this._sResizeHandlerId);
      this._sResizeHandlerId = null;
    },

    scrollToStart(): void {
      this._deactivateScrollToEnd();
      this.getDomRef()?.scrollTo(0, 0);
    },

    /** Cuts the last token to a width in pixels, until it is selected. */
    _truncateLastToken(width: number): void {
      const token = this._removeLastTokensTruncation();
      if (!token) return;
      if (!token.getSelected() && width >= 0 && width < (token.$().outerWidth(true) ?? 0)) {
        const showWhole = () => {
          this._fnEndTruncation?.();
          this.scrollToEnd();
        };
        token.addStyleClass("vekMTokenTruncate").attachSelect(showWhole).$().outerWidth(width, true);
        this._fnEndTruncation = () => {
          token.removeStyleClass("vekMTokenTruncate").detachSelect(showWhole).$().removeAttr("style");
          this._fnEndTruncation = undefined;
        };
      }
      this.scrollToEnd();
    },

    _removeLastTokensTruncation(): Token | null {
      this._fnEndTruncation?.();
      return this.getTokens().at(-1) ?? null;
    },

    // Tokens come and go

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
      const token = this.removeAggregation<Token>("tokens", which);
      if (token) this.fireTokenChange({ addedTokens: [], removedTokens: [token], type: Removed });
      return token;
    },

    removeAllTokens(): Token[] {
      const removedTokens = this.removeAllAggregation<Token>("tokens");
      if (removedTokens.length > 0) this.fireTokenChange({ addedTokens: [], removedTokens, type: TokensChanged });
      return removedTokens;
    },

    destroyTokens<This>(this: This): This {
      for (const token of (this as Tokenizer).removeAllTokens()) token.destroy();
      return this;
    },

    /** Tokens are equal by their keys, or by their texts where one has no key. */
    _hasEqualToken(token: Token): boolean {
      return this.getTokens().some((other) =>
        token.getKey() && other.getKey() ? token.getKey() === other.getKey() : token.getText() === other.getText(),
      );
    },

    /** @returns Whether it was added. */
    _addUniqueToken(token: Token): boolean {
      if (!this._hasRoom() || this._hasEqualToken(token)) return false;
      this.addToken(token);
      return true;
    },

    /** Adds what the user has entered, and ends the tokens for which there is no place. @returns The added ones. */
    _addUserTokens(tokens: Token[]): Token[] {
      const addedTokens = tokens.filter((token) => !this.bIsDestroyed && this._addUniqueToken(token));
      for (const token of tokens) if (!token.getParent()) token.destroy();
      const type = tokenEvents.TokenUpdateType.Added;
      if (addedTokens.length > 0) this.fireTokenUpdate({ addedTokens, removedTokens: [], type });
      return addedTokens;
    },

    /** A field with a limit puts its own answer here. */
    _hasRoom: (): boolean => true,

    _onTokenDelete(token: Token): void {
      if (!token._isDeletable()) return;
      if (this._checkFocus()) this._releaseFocus();
      this._oDeleted.add(token);
      this.removeToken(token);
      this.fireTokenUpdate({ addedTokens: [], removedTokens: [token], type: Removed });
    },

    onvekbackspace(event: ControlEvent): void {
      event.preventDefault();
      event.setMarked();
      this._removeSelectedTokens();
    },

    onvekdelete(event: ControlEvent): void {
      this.onvekbackspace(event);
    },

    _removeSelectedTokens(): Tokenizer {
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
    _releaseFocus(): void {
      this.focus();
    },

    // The user selects tokens, walks through them and copies them

    _getTokensAsShown(): Token[] {
      return this.getReverseTokens() ? [...this.getTokens()].reverse() : this.getTokens();
    },

    getSelectedTokens(): Token[] {
      return this.getTokens().filter((token) => token.getSelected());
    },

    selectAllTokens(selected = true): Tokenizer {
      this._changeAllTokensSelection(selected);
      this._iSelectedToken = this.getSelectedTokens().length;
      this._doSelect();
      return this;
    },

    _changeAllTokensSelection(selected: boolean, skipped?: Token): void {
      for (const token of this.getTokens()) if (token !== skipped) token._changeSelection(selected);
    },

    _getFocusedToken(): Token | null {
      return this.getTokens().find((token) => dom.containsOrEquals(token.getDomRef(), document.activeElement)) ?? null;
    },

    _checkFocus(): boolean {
      return dom.containsOrEquals(this.getDomRef(), document.activeElement);
    },

    /** In a field the tokenizer is no tab stop, and its last token stands in for it. */
    getFocusDomRef(): HTMLElement | null {
      return (this._bInField && this.getTokens().at(-1)?.getDomRef()) || this.getDomRef();
    },

    _onTokenSelect(pressed: Token, keepsOthers: boolean, isRange: boolean): void {
      const focused = this._getFocusedToken();
      const tokens = this.getTokens();
      const origin = tokens.find((token) => token === this._oSelectionOrigin) ?? focused;
      this._oSelectionOrigin = isRange && focused ? origin : null;
      if (this._oSelectionOrigin) {
        const ends = [tokens.indexOf(this._oSelectionOrigin), tokens.indexOf(pressed)];
        tokens.forEach((token, index) => {
          const isInside = index >= Math.min(...ends) && index <= Math.max(...ends);
          if (isInside || !keepsOthers) token._changeSelection(isInside);
        });
      } else if (!isRange && !keepsOthers) {
        this._changeAllTokensSelection(false, pressed);
      }
      this._doSelect();
    },

    onvekprevious(event: ControlEvent): void {
      if (event.keyCode === KeyCodes.ARROW_UP || this.getDomRef() === document.activeElement) return;
      const tokens = this._getTokensAsShown();
      const focused = this._getFocusedToken();
      if (focused) selectOnly(this, tokens[tokens.indexOf(focused) - 1], event);
      else goTo(this, tokens.at(-1), event);
    },

    /** Past the last token, the key is left to the field. */
    onveknext(event: ControlEvent): void {
      if (event.keyCode === KeyCodes.ARROW_DOWN || this.getDomRef() === document.activeElement) return;
      const tokens = this._getTokensAsShown();
      selectOnly(this, tokens[tokens.indexOf(this._getFocusedToken() as Token) + 1], event);
    },

    onvekhome(event: ControlEvent): void {
      selectOnly(this, this._getTokensAsShown()[0], event);
    },

    onvekend(event: ControlEvent): void {
      selectOnly(this, this._getTokensAsShown().at(-1), event);
    },

    onvektabnext(event: ControlEvent): void {
      if (event.target === this.getDomRef()) this.onvekhome(event);
    },

    onkeydown(event: ControlEvent): void {
      if (event.keyCode !== KeyCodes.A || !(event.ctrlKey || event.metaKey)) return;
      event.preventDefault();
      this.selectAllTokens(true);
    },

    onfocusin(): void {
      this._doSelect();
    },

    onvekfocusleave(_event?: ControlEvent): void {
      if (this._checkFocus()) return;
      this._oSelectionOrigin = null;
      this.selectAllTokens(false);
    },

    /** Lets the browser's copy command reach `oncopy`. */
    _doSelect(): void {
      const clip = this.getDomRef("clip");
      if (!clip || !this._checkFocus()) return;
      getSelection()?.removeAllRanges();
      if (this.getSelectedTokens().length > 0) getSelection()?.selectAllChildren(clip);
    },

    oncopy(event: ControlEvent): void {
      const texts = this.getSelectedTokens().map((token) => token.getText());
      if (texts.length === 0) return;
      (event.originalEvent as ClipboardEvent).clipboardData?.setData("text/plain", texts.join("\r\n"));
      event.preventDefault();
    },

    /** Only what can be deleted, as by the key for that: the copy of the others would look like a move. */
    oncut(event: ControlEvent): void {
      this.oncopy(event);
      if (event.isDefaultPrevented() && this._isChangeable()) this._removeSelectedTokens();
    },

    exit() {
      this._stopWatchingSize();
      this._oScroller.destroy();
      for (const token of this._oDeleted) if (!token.getParent()) token.destroy();
    },
  },
);

EnabledPropagator.call(tokenizerClass.prototype);

/** A row of tokens that the user can select, copy and delete. */
const Tokenizer = Object.assign(tokenizerClass, {
  TokenChangeType: tokenEvents.TokenChangeType,
  TokenUpdateType: tokenEvents.TokenUpdateType,
});

function selectOnly(tokenizer: Tokenizer, token: Token | undefined, event: ControlEvent): void {
  if (token) tokenizer._changeAllTokensSelection(false, token);
  goTo(tokenizer, token, event);
}

function goTo(tokenizer: Tokenizer, token: Token | undefined, event: ControlEvent): void {
  if (!token) return;
  token._changeSelection(true);
  tokenizer._deactivateScrollToEnd();
  token.focus();
  token.getDomRef()?.scrollIntoView({ block: "nearest", inline: "nearest" });
  event.preventDefault();
  event.setMarked();
}

declare global {
  interface VekTypes {
    "vek.m.Tokenizer": Tokenizer;
  }
}

export default Tokenizer;
