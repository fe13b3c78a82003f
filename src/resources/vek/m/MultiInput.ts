import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import forwardsTo from "vek/ui/base/forwardsTo";
import type { AccessibilityInfo } from "vek/ui/core/Control";
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import handOverAggregation from "vek/ui/core/util/handOverAggregation";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import sharedText from "./helpers/sharedText";
import Input from "./Input";
import TokenDialog from "./multiinput/TokenDialog";
import TokenEntry from "./multiinput/TokenEntry";
import TokenLines from "./multiinput/TokenLines";
import type Token from "./Token";
import type Tokenizer from "./Tokenizer";
import createFieldTokenizer from "./tokenizer/createFieldTokenizer";
import type { Validator } from "./tokenizer/TokenValidation";
import tokenEvents from "./tokenizer/tokenEvents";

interface MultiInput extends Declared<typeof MultiInput> {
  _tokenizer: Tokenizer;
  _oEntry: TokenEntry;
  _oLines: TokenLines;
  _oTokenDialog: TokenDialog;
  _sAriaMultiInputContainTokenId: string;
}

const base = Input.prototype;
const toEntry = forwardsTo<TokenEntry>("_oEntry");

/** An input that collects what is typed, chosen or pasted as tokens. */
const MultiInput = defineClass("vek.m.MultiInput").extends(
  Input,
  {
    library: "vek.m",
    properties: {
      /** Shows only the last token, and all of them on several lines while the user is in the field. */
      enableMultiLineMode: { type: "boolean", defaultValue: false },
      /** How many tokens the user can have; 0 for any number. */
      maxTokens: { type: "int", defaultValue: 0 },
    },
    aggregations: {
      tokens: { type: "vek.m.Token", singularName: "token", bindable: "bindable" },
      tokenizer: { type: "vek.m.Tokenizer", multiple: false, visibility: "hidden" },
    },
    events: tokenEvents.declarations,
  },
  {
    aEntrySettings: ["tokens"] as readonly string[],

    init() {
      base.init.call(this);
      this._oEntry = new TokenEntry(this);
      this._oLines = new TokenLines(this);
      this._oTokenDialog = new TokenDialog(this);
      this._sAriaMultiInputContainTokenId = sharedText("MULTIINPUT_ARIA_CONTAIN_TOKEN").getId();
      this._tokenizer = createFieldTokenizer(this)
        .attachTokenChange(this._onTokenChange, this)
        .attachTokenUpdate(this._onTokenUpdate, this)
        .attachEvent("_tokensChange", () => this.invalidate());
      this._tokenizer._hasRoom = () => !this.getMaxTokens() || this.getTokens().length < this.getMaxTokens();
      this._tokenizer._releaseFocus = () => this._oTokenDialog.typingField.focus();
      this.setAggregation("tokenizer", this._tokenizer, true);
      this.setShowValueHelp(true).setShowSuggestion(true);
      this.attachSuggestionItemSelected(this._onSuggestionItemSelected, this);
      this.attachLiveChange(this._onLiveChange, this);
      this.attachModelContextChange(() => this._oEntry.followRecord());
      this._watchSize(() => this._setContainerSizes());
    },

    onAfterRendering() {
      base.onAfterRendering.call(this);
      this._setContainerSizes();
    },

    addToken<This>(this: This, token?: Token | null): This {
      (this as MultiInput)._tokenizer.addToken(token);
      return this;
    },

    insertToken<This>(this: This, token: Token | null | undefined, index: number): This {
      (this as MultiInput)._tokenizer.insertToken(token, index);
      return this;
    },

    removeToken(which: Token | string | number): Token | null {
      return this._tokenizer.removeToken(which);
    },

    removeAllTokens(): Token[] {
      return this._tokenizer.removeAllTokens();
    },

    destroyTokens<This>(this: This): This {
      (this as MultiInput)._tokenizer.destroyTokens();
      return this;
    },

    addValidator(validator: Validator): void {
      this._tokenizer.addValidator(validator);
    },

    removeValidator(validator: Validator): void {
      this._tokenizer.removeValidator(validator);
    },

    setValue<This>(this: This, value?: string | number | null): This {
      base.setValue.call(this, value);
      (this as MultiInput)._oEntry?.accept();
      return this;
    },

    setEditable<This>(this: This, value?: boolean | null): This {
      const field = this as MultiInput;
      const editable: boolean = field.validateProperty("editable", value);
      if (editable === field.getEditable()) return this;
      field.closeMultiLine();
      field._oLines.onEditableChange(editable);
      field.setProperty("editable", editable)._tokenizer.setEditable(editable);
      return this;
    },

    setEnableMultiLineMode<This>(this: This, isOn?: boolean | null): This {
      const field = (this as MultiInput).setProperty("enableMultiLineMode", isOn);
      field.closeMultiLine();
      field._oLines.switch(field.getEnableMultiLineMode() || field._bUseDialog);
      return this;
    },

    _showIndicator(): void {
      this._oLines.show(true);
    },

    _showAllTokens(): void {
      this._oLines.show(false);
    },

    _openMultiLineOnDesktop(): void {
      this._oLines.expand();
    },

    closeMultiLine(): void {
      if (this._oTokenDialog.holdsTokens) this._closeSuggestionPopup();
      this._oLines.collapse();
    },

    /** Suggestions and messages hang under the expanded box. */
    getPopupAnchorDomRef(): HTMLElement | null {
      return this._oLines.isExpanded ? this.getDomRef("border") : this.getDomRef();
    },

    onpaste: toEntry("onPaste"),
    _onSuggestionItemSelected: toEntry("onChoice"),
    _validateCurrentText: toEntry("validateText"),
    _convertTextToToken: toEntry("convert"),
    _getSuggestionItem: toEntry("suggestionFor"),
    _findItem: toEntry("find"),

    _getIsSuggestionPopupOpen(): boolean {
      return this._isSuggestionPopupOpen();
    },

    _lazyInitializeSuggestionPopup(): void {
      if (this._oSuggestions.popup.control) return;
      base._lazyInitializeSuggestionPopup.call(this);
      if (this._bUseDialog) this._oTokenDialog.prepare();
    },

    _destroySuggestionPopup(): void {
      this._oTokenDialog.returnTokens();
      base._destroySuggestionPopup.call(this);
    },

    _onLiveChange(): void {
      this._oTokenDialog.makeRoomForSuggestions();
    },

    _onDialogEnter(): void {
      if (this.getValue().trim() && !this._oSuggestions.list.selected) this._validateCurrentText();
      else base._onDialogEnter.call(this);
    },

    /** The collapsed field would hide the text. */
    _onDialogClose(): void {
      this._validateCurrentText(true);
    },

    _staysOpenAfterChoice(): boolean {
      return (this as unknown as MultiInput)._oTokenDialog.holdsTokens;
    },

    _onTokenChange(event: VekEvent): void {
      this.fireTokenChange(event.getParameters());
    },

    _onTokenUpdate(event: VekEvent): void {
      this.fireTokenUpdate(event.getParameters());
    },

    _getPlaceholder(): string {
      return this.getTokens().length > 0 ? "" : this.getPlaceholder();
    },

    /** The style sheet shares the width between tokens and text; a last token that is too wide for its share is cut. */
    _setContainerSizes(): void {
      const tokenizer = this._tokenizer;
      const row = tokenizer.getDomRef("scrollContainer");
      if (!row || this._oLines.isExpanded || this._oTokenDialog.holdsTokens || tokenizer._checkFocus()) return;
      tokenizer._removeLastTokensTruncation();
      const hidden = row.offsetWidth - (tokenizer.getDomRef()?.clientWidth ?? 0);
      if (hidden > 0) tokenizer._truncateLastToken((tokenizer.$().width() ?? 0) - paddingOf(row));
    },

    onThemeChanged() {
      this._setContainerSizes();
    },

    _checkFocus(): boolean {
      return dom.containsOrEquals(this.getDomRef(), document.activeElement);
    },

    onfocusin(event: ControlEvent) {
      base.onfocusin.call(this, event);
      const isOnHelp = event.target.closest(".vekMInputValHelp");
      const opensDialog = this._bUseDialog && this.getShowSuggestion() && !this._oValueHelp.isOnlyWay;
      if (this._oLines.isCollapsed && !isOnHelp && !opensDialog) this._openMultiLineOnDesktop();
    },

    ontap(event: ControlEvent) {
      if (event.target.closest(".vekMToken")) {
        event.setMarked();
        return;
      }
      base.ontap.call(this, event);
      if (event.target.closest(".vekMMultiInputIndicator, .vekMTokenizer")) this.focus();
    },

    onclick(event: ControlEvent) {
      if (!event.target.closest(".vekMTokenIcon")) base.onclick.call(this, event);
    },

    /** Ctrl+A selects the text first, and the tokens with it the next time. */
    onkeydown(event: ControlEvent) {
      if (event.keyCode !== KeyCodes.A || !(event.ctrlKey || event.metaKey)) return;
      const tokenizer = this._tokenizer;
      event.preventDefault();
      if (event.target !== this._getInput()) {
        if (this.getValue() && tokenizer._iSelectedToken === this.getTokens().length) this._doSelect();
      } else if (this.getSelectedText() !== this.getValue()) {
        this._doSelect();
      } else {
        if (!this.getValue() && this.getTokens().length > 0) tokenizer.focus();
        tokenizer.selectAllTokens(true);
      }
    },

    onvekenter(event: ControlEvent) {
      if (!this._getIsSuggestionPopupOpen() || !this._oSuggestions.list.selected) this._validateCurrentText();
      base.onvekenter.call(this, event);
      this.focus();
    },

    onvekfocusleave(event: ControlEvent) {
      // Who goes to a token hasn't ended the text.
      if (!this._checkFocus()) {
        const wasChangeable = this._isChangeable();
        base.onvekfocusleave.call(this, event);
        if (!leadsToHelp(this, event)) this._endTextOf(wasChangeable);
      }
      if (this._oEntry.isValidating) return;
      this._oLines.collapseIfLeft();
      this._tokenizer.onvekfocusleave(event);
      this._setContainerSizes();
    },

    _beginTyping(): void {
      base._beginTyping.call(this);
      this._oEntry.begin();
    },

    onchange(event: ControlEvent) {
      const isFilledIn = this._oFilledText.isComing;
      base.onchange.call(this, event);
      if (isFilledIn) this._endText();
    },

    /** The app may have made the field read-only when it was told of the text. */
    _endTextOf(isChangeable: boolean): void {
      this._bLeaving = isChangeable;
      try {
        this._endText();
      } finally {
        this._bLeaving = false;
      }
    },

    /** A bound text waits with its record for the user to go on with it. */
    _endText(): void {
      if (this.isBound("value")) return;
      const text = this.getValue().trim();
      if (text) this._validateCurrentText(true);
      if (!text || this._isThere(text)) this.setValue("");
    },

    /** What is there already needs no second token. */
    _isThere(text: string): boolean {
      return this.getTokens().some((token) => token.getText() === text);
    },

    _endEntry(): void {
      this._endText();
      base._endEntry.call(this);
      // Another record may be about to come without a word.
      this.lifetime.start("record", 0, () => this._oEntry.followRecord());
    },

    getAccessibilityInfo(): AccessibilityInfo {
      const info = base.getAccessibilityInfo.call(this);
      const texts = [...this.getTokens().map((token) => token.getText()), info.description];
      return { ...info, description: texts.filter(Boolean).join(" ") };
    },

    exit() {
      this._oEntry.end();
      this._oLines.restoreOverflow();
      base.exit.call(this);
    },

    clone<This>(this: This, ...args: Parameters<Input["clone"]>): This {
      const copy = base.clone.apply(this as MultiInput, args) as MultiInput;
      copy._tokenizer._oValidation.takeOver((this as MultiInput)._tokenizer._oValidation);
      return copy as This;
    },
  },
);

handOverAggregation<MultiInput>(MultiInput.prototype, "tokens", (field) => field._tokenizer);

/** Into a dialog, such as a value help's: what is typed is what the user looks for there. */
function leadsToHelp(field: MultiInput, { relatedControlId }: ControlEvent): boolean {
  const popupOf = (element?: Element) => element?.getDomRef()?.closest("[data-vek-ui-popup]");
  const entered = popupOf(ElementRegistry.byId(relatedControlId));
  return Boolean(entered) && entered !== popupOf(field);
}

function paddingOf(node: HTMLElement): number {
  const { paddingLeft, paddingRight } = getComputedStyle(node);
  return Number.parseFloat(paddingLeft) + Number.parseFloat(paddingRight);
}

declare global {
  interface VekTypes {
    "vek.m.MultiInput": MultiInput;
  }
}

export default MultiInput;
