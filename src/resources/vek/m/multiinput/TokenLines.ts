import dom from "vek.util.dom";
import getText from "../helpers/getText";
import type MultiInput from "../MultiInput";

/** How much of its tokens a multi input shows: all of them, or only the last until the user is in the field. */
export default class TokenLines {
  private isOn: boolean;
  private showsLastOnly: boolean;
  /** The parent's own `overflow`, while the expanded field reaches out of it. */
  private overflow?: string;

  constructor(private readonly field: MultiInput) {
    this.isOn = this.showsLastOnly = field._bUseDialog;
  }

  get isCollapsed(): boolean {
    return this.showsLastOnly;
  }

  /** Over what follows the field. */
  get isExpanded(): boolean {
    return this.isOn && !this.showsLastOnly && this.field.getEditable();
  }

  /** A field that can only be read shows its tokens on as many lines as they need. */
  get isWrapping(): boolean {
    return this.isOn && !this.field.getEditable();
  }

  /** Empty while no token is hidden. */
  get indicatorText(): string {
    const hidden = this.showsLastOnly ? this.field.getTokens().length - 1 : 0;
    return hidden > 0 ? getText("MULTIINPUT_SHOW_MORE_TOKENS", [hidden]) : "";
  }

  switch(isOn: boolean): void {
    this.isOn = isOn;
    if (isOn && this.field.getEditable()) this.field._showIndicator();
    else this.field._showAllTokens();
  }

  /** The field is about to be drawn anew. */
  onEditableChange(editable: boolean): void {
    this.showsLastOnly = editable && this.isOn;
  }

  /** In place, since it happens in the middle of a click. */
  show(lastOnly: boolean): void {
    this.showsLastOnly = lastOnly;
    const { field, isExpanded, indicatorText } = this;
    const border = field.$("border");
    border.toggleClass("vekMMultiInputMultiModeBorder", isExpanded);
    border.toggleClass("vekMMultiInputCollapsed", lastOnly);
    border.children(".vekMMultiInputIndicator").remove();
    const container = border.children(".vekMMultiInputInputContainer");
    container.toggleClass("vekMMultiInputMultiModeInputContainer", isExpanded);
    if (lastOnly) {
      const attributes = { className: "vekMMultiInputIndicator", textContent: indicatorText };
      container.before(Object.assign(document.createElement("span"), attributes));
    }
    field.$("inner").css("opacity", indicatorText ? "0" : "");
  }

  expand(): void {
    const { field, parentNode } = this;
    const node = field.getDomRef();
    if (parentNode && getComputedStyle(parentNode).overflow === "hidden") {
      this.overflow = parentNode.style.overflow;
      parentNode.style.overflow = "visible";
    }
    const cell = node?.parentElement?.className.includes("vekUiRespGridSpan") ? node.parentElement : null;
    const layout = node?.closest<HTMLElement>(".vekUiVlt") ?? cell ?? node?.closest<HTMLElement>(".vekUiRFLContainer");
    if (layout && getComputedStyle(layout).overflow === "hidden") layout.style.overflow = "visible";
    field._tokenizer._removeLastTokensTruncation();
    field._showAllTokens();
    field._tokenizer.scrollToStart();
  }

  collapse(): void {
    this.restoreOverflow();
    if (this.isExpanded) this.field._showIndicator();
  }

  collapseIfLeft(): void {
    const popup = this.field._oSuggestions.popup.control?.getDomRef();
    const isInPopup = dom.containsOrEquals(popup, document.activeElement);
    if (this.isExpanded && !this.field._checkFocus() && !isInPopup) this.field.closeMultiLine();
  }

  restoreOverflow(): void {
    const { parentNode } = this;
    if (parentNode && this.overflow !== undefined) parentNode.style.overflow = this.overflow;
    this.overflow = undefined;
  }

  private get parentNode(): HTMLElement | null {
    return (this.field.getParent() as Partial<MultiInput> | null)?.getDomRef?.() ?? null;
  }
}
