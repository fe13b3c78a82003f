/*
 * Finds the title and the back button in a page's header, marks them with style classes and
 * records them in one result object. adapt runs the parts that the options ask for, and the later
 * ones build on the earlier: whether the header collapses depends on which controls have been
 * recorded by then. What cannot be found stays null in the result.
 */
import type Control from "vek/ui/core/Control";
import log from "vek.util.log";
import type Bar from "../Bar";
import type Button from "../Button";
import type Text from "../Text";
import type { AdaptationResult, AdaptOptions, TitleInfo } from "./adaptation";
import isA from "./isA";

/** Marks what the shell takes over from one header. */
export default class HeaderAdapter {
  static _isAdaptableHeader(control: unknown): control is Bar {
    return isA(control, "vek.m.Bar") && isA((control as Bar).getParent(), "vek.m.Page", "vek.uxap.ObjectPageHeader");
  }

  private readonly header: Bar;
  private readonly options: AdaptOptions;
  private readonly result: AdaptationResult = {
    oTitleInfo: null,
    oSubTitleInfo: null,
    oBackButton: null,
    oStyledPage: null,
  };

  /**
   * Missing arguments are only logged; adapt then returns the result with its fields still null.
   */
  constructor(header: Bar, options: AdaptOptions) {
    this.header = header;
    this.options = options;
    if (!header || !options) log.error("Cannot initialize: Invalid arguments.");
  }

  adapt(): AdaptationResult {
    if (!this.header || !this.options) return this.result;
    // This comes before the header is checked, so the parent is marked even if its header cannot
    // be adapted.
    if (this.options.bStylePage) this._adaptStyle("vekZ2Adapted");
    if (!HeaderAdapter._isAdaptableHeader(this.header)) return this.result;
    if (this.options.bMoveTitle) this._adaptTitle();
    // The value "initialPage" does not pass this comparison; the button is left alone for it.
    if (this.options.bHideBackButton === true) this._adaptBackButton();
    // Must come last, since it compares the content with the title and button found above.
    if (this.options.bCollapseHeader) this._collapseHeader();
    return this.result;
  }

  getAdaptedContent(): AdaptationResult {
    return this.result;
  }

  _adaptStyle(className: string): void {
    this.result.oStyledPage = (this.header.getParent() as Control | null)?.addStyleClass(className, true) ?? null;
  }

  _adaptTitle(): void {
    this.result.oTitleInfo = this._detectTitle();
    this.result.oTitleInfo?.oControl.addStyleClass("vekZ2AdaptedTitle");
    const owner = this.header.getParent() as Control & { getObjectTitle?(): string };
    // Only an owner that has an object title yields a subtitle.
    if (!owner.getObjectTitle) return;
    const text = owner.getObjectTitle();
    this.result.oSubTitleInfo = { id: owner.getId(), text, oControl: owner, sChangeEventId: "_titleChange" };
  }

  _detectTitle(): TitleInfo | null {
    const [title, another] = this.header.getContentMiddle() as Text[];
    // The title must be the sole control in the middle. An empty middle also gives null, as isA is
    // false for undefined.
    if (another || !isA(title, "vek.m.Label", "vek.m.Text", "vek.m.Title")) return null;
    return { id: title.getId(), text: title.getText(), oControl: title, sChangeEventId: "_change" };
  }

  _adaptBackButton(): void {
    this.result.oBackButton = this._detectBackButton()?.addStyleClass("vekZ2AdaptedNavigation") ?? null;
  }

  _detectBackButton(): Button | null {
    // Only the first control on the left is considered.
    const [button] = this.header.getContentLeft() as Button[];
    if (!isA(button, "vek.m.Button")) return null;
    return ["Back", "Up"].includes(button.getType()) || button.getIcon() === "vek-icon://nav-back" ? button : null;
  }

  _collapseHeader(): void {
    const { header, result } = this;
    const content = [...header.getContentLeft(), ...header.getContentMiddle(), ...header.getContentRight()];
    // An empty header collapses too. If the title was not adapted because bMoveTitle is off, it
    // counts as remaining content and the header stays.
    if (content.every((control) => control === result.oBackButton || control === result.oTitleInfo?.oControl)) {
      this._adaptStyle("vekZ2CollapsedHeader");
    } else {
      // A header that has gained content comes back.
      (header.getParent() as Control).removeStyleClass("vekZ2CollapsedHeader", true);
    }
  }
}
