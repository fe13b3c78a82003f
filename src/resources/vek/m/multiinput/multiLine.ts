import dom from "vek.util.dom";
import getText from "../helpers/getText";
import type MultiInput from "../MultiInput";

/** A multi input that is collapsed to its last token, and expands over what follows it while the user is in it. */
const multiLine = {
  setEnableMultiLineMode<This>(this: This, isOn?: boolean | null): This {
    const field = (this as MultiInput).setProperty("enableMultiLineMode", isOn);
    field.closeMultiLine();
    field._isMultiLineMode = field.getEnableMultiLineMode() || field._bUseDialog;
    if (field._isMultiLineMode && field.getEditable()) field._showIndicator();
    else field._showAllTokens();
    return this;
  },

  _isExpanded(this: MultiInput): boolean {
    return this._isMultiLineMode && !this._bShowIndicator && this.getEditable();
  },

  /** Empty while no token is hidden. */
  _getIndicatorText(this: MultiInput): string {
    const hidden = this._bShowIndicator ? this.getTokens().length - 1 : 0;
    return hidden > 0 ? getText("MULTIINPUT_SHOW_MORE_TOKENS", [hidden]) : "";
  },

  _showIndicator(this: MultiInput): void {
    this._bShowIndicator = true;
    showState(this);
  },

  _showAllTokens(this: MultiInput): void {
    this._bShowIndicator = false;
    showState(this);
  },

  _openMultiLineOnDesktop(this: MultiInput): void {
    const node = this.getDomRef();
    const parent = this._getParentDomRef();
    if (parent && getComputedStyle(parent).overflow === "hidden") {
      this._originalOverflow = parent.style.overflow;
      parent.style.overflow = "visible";
    }
    const cell = node?.parentElement?.className.includes("vekUiRespGridSpan") ? node.parentElement : null;
    const layout = node?.closest<HTMLElement>(".vekUiVlt") ?? cell ?? node?.closest<HTMLElement>(".vekUiRFLContainer");
    if (layout && getComputedStyle(layout).overflow === "hidden") layout.style.overflow = "visible";
    this._tokenizer._removeLastTokensTruncation();
    this._showAllTokens();
    this._tokenizer.scrollToStart();
  },

  closeMultiLine(this: MultiInput): void {
    if (this._isTokenizerInDialog()) this._closeSuggestionPopup();
    this._restoreOverflow();
    if (this._isExpanded()) this._showIndicator();
  },

  _collapseIfLeft(this: MultiInput): void {
    const isInPopup = dom.containsOrEquals(this._oSuggestions.popup.control?.getDomRef(), document.activeElement);
    if (this._isExpanded() && !this._checkFocus() && !isInPopup) this.closeMultiLine();
  },

  _restoreOverflow(this: MultiInput): void {
    const parent = this._getParentDomRef();
    if (parent && this._originalOverflow !== undefined) parent.style.overflow = this._originalOverflow;
    this._originalOverflow = undefined;
  },

  _getParentDomRef(this: MultiInput): HTMLElement | null {
    return (this.getParent() as Partial<MultiInput> | null)?.getDomRef?.() ?? null;
  },

  /** Suggestions and messages hang under the expanded box. */
  getPopupAnchorDomRef(this: MultiInput): HTMLElement | null {
    return this._isExpanded() ? this.getDomRef("border") : this.getDomRef();
  },
};

/** In place, since it happens in the middle of a click. */
function showState(field: MultiInput): void {
  const isExpanded = field._isExpanded();
  const text = field._getIndicatorText();
  const border = field.$("border");
  border.toggleClass("vekMMultiInputMultiModeBorder", isExpanded);
  border.toggleClass("vekMMultiInputCollapsed", field._bShowIndicator);
  border.children(".vekMMultiInputIndicator").remove();
  const container = border.children(".vekMMultiInputInputContainer");
  container.toggleClass("vekMMultiInputMultiModeInputContainer", isExpanded);
  if (field._bShowIndicator) {
    const attributes = { className: "vekMMultiInputIndicator", textContent: text };
    container.before(Object.assign(document.createElement("span"), attributes));
  }
  field.$("inner").css("opacity", text ? "0" : "");
}

export default multiLine;
