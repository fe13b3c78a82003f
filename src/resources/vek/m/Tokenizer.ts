import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import forwardsTo from "vek/ui/base/forwardsTo";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Control from "vek/ui/core/Control";
import ScrollEnablement from "vek/ui/core/delegate/ScrollEnablement";
import EnabledPropagator from "vek/ui/core/EnabledPropagator";
import ResizeHandler from "vek/ui/core/ResizeHandler";
import sharedText from "./helpers/sharedText";
import type Token from "./Token";
import TokenValidation from "./tokenizer/TokenValidation";
import tokenChanges from "./tokenizer/tokenChanges";
import tokenEvents from "./tokenizer/tokenEvents";
import tokenSelection from "./tokenizer/tokenSelection";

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
    ...tokenChanges,
    ...tokenSelection,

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
      const node = this.getDomRef();
      this._bScrollToEndIsActive = true;
      if (node) this._sResizeHandlerId ??= ResizeHandler.register(node, () => this._doScrollToEnd());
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

declare global {
  interface VekTypes {
    "vek.m.Tokenizer": Tokenizer;
  }
}

export default Tokenizer;
