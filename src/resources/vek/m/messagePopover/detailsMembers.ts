/*
 * Fills and empties the details page as methods mixed into the popover, with their state kept on
 * the popover itself. A showing clears the page, records the item and its bound entry, and fills
 * the page directly or once the app's description handler has settled. Title, description and icon
 * are then added in that order, and the popover reports that the long text is loaded. The
 * sanitizer's tag policy and the link answers come from other members of the popover, which
 * clearing resets too.
 */
import type Control from "vek/ui/core/Control";
import HTML from "vek/ui/core/HTML";
import Icon from "vek/ui/core/Icon";
import sanitizer from "vek/ui/core/sanitizer";
import log from "vek.util.log";
import script from "vek.util.script";
import lendContent from "../helpers/lendContent";
import type MessagePopover from "../MessagePopover";
import type MessagePopoverItem from "../MessagePopoverItem";
import Text from "../Text";
import messageTypes from "./messageTypes";

/**
 * These fields belong to one showing: _clearDetailsPage() sets them all back to undefined
 * together.
 */
export interface DetailsState {
  /** The message whose details are shown, or waited for. */
  _oLastSelectedItem?: MessagePopoverItem;
  /** What that item was bound to. A binding may give it another message. */
  _oShownEntry?: unknown;
  /**
   * Tells the current load from an abandoned one. If A is loading when B is shown, A's promise no
   * longer matches and its result is ignored.
   */
  _oLongtextLoading?: Promise<unknown>;
  /**
   * Made before the description, whose link refers to it for its accessible name.
   */
  _oTitleText?: Text;
}

/** The tag policy rewrites links, so every showing starts from what the app gave. */
const descriptions = new WeakMap<MessagePopoverItem, { given: string; sanitized: string }>();

/** The members of a message popover that fill the page which shows one message in full. */
const detailsMembers = {
  _showDetails(this: MessagePopover, item: MessagePopoverItem): void {
    // Has to run while the former item is still recorded, or its link would keep the label of a
    // title that is destroyed.
    this._clearDetailsPage();
    this._oLastSelectedItem = item;
    this._oShownEntry = entryOf(this, item);
    const load = this.getAsyncDescriptionHandler();
    if (typeof load !== "function" || !item.getLongtextUrl()) {
      this._fillDetails(item);
      return;
    }
    // The flag has to stand before the text is read, as it selects sanitizing and the HTML control
    // over a plain Text.
    item.setMarkupDescription(true);
    // The way back stays free.
    this._detailsPage.setBusy(true, "cont");
    // The handler gets the two settling functions and the item. It delivers by changing the item,
    // since the resolved value is dropped.
    const loading = new Promise((resolve, reject) => load({ promise: { resolve, reject }, item }));
    this._oLongtextLoading = loading;
    // A failed load is logged and then goes on like a successful one, so the page is filled with
    // what the item holds and does not stay busy.
    loading
      .catch(() => log.warning("Async description loading could not be performed."))
      .then(() => this._oLongtextLoading === loading && this._fillDetails(item));
  },

  _hasLostShownMessage(this: MessagePopover): boolean {
    const item = this._oLastSelectedItem;
    if (!item) return false;
    const entry = entryOf(this, item);
    // An item moved out of the popover counts as lost. So does one whose entry has changed, unless
    // the old and new entries are equal in content.
    return item.getParent() !== this || (entry !== this._oShownEntry && !script.equal(entry, this._oShownEntry));
  },

  // Busy ends first, and the event is fired last, when the page has all its content.
  _fillDetails(this: MessagePopover, item: MessagePopoverItem): void {
    this._detailsPage.setBusy(false);
    this._setTitle(item);
    this._sanitizeDescription(item);
    this._setIcon(item);
    this.fireLongtextLoaded();
  },

  _setTitle(this: MessagePopover, item: MessagePopoverItem): void {
    this._oTitleText = new Text().setText(item.getTitle()).addStyleClass("vekMMsgPopoverTitleText");
    this._detailsPage.addContent(this._oTitleText);
  },

  _sanitizeDescription(this: MessagePopover, item: MessagePopoverItem): void {
    let text = item.getDescription();
    if (item.getMarkupDescription()) {
      const former = descriptions.get(item);
      // Recognises its own earlier output: if the item still holds the sanitized text, the
      // original behind it is sanitized again, so rewritten links are not rewritten twice. Any
      // other text counts as newly given.
      const given = former?.sanitized === text ? former.given : text;
      text = sanitizer.sanitizeWithPolicy(given, this._getTagPolicy());
      descriptions.set(item, { given, sanitized: text });
      // A binding would carry it into the app's model.
      if (!item.isBound("description")) item.setProperty("description", text, true);
    }
    this._setDescription(item, text);
  },

  /** @param text Sanitized, if it is markup. */
  _setDescription(this: MessagePopover, item: MessagePopoverItem, text: string): void {
    // Plain text goes into a Text control and is not parsed as HTML; only flagged items get the
    // HTML control.
    const description = item.getMarkupDescription() ? this._createMarkup(text) : new Text().setText(text);
    this._detailsPage.addContent((description as Control).addStyleClass("vekMMsgPopoverDescriptionText"));
    const link = item.getLink()?.addStyleClass("vekMMsgPopoverDescriptionLink");
    if (link && this._oTitleText) link.addAriaLabelledBy(this._oTitleText);
    if (link) lendContent(this._detailsPage, [link]);
  },

  _createMarkup(this: MessagePopover, markup: string): Control {
    // Rendering may come after some answers have arrived, so the known ones are applied once the
    // links are in the page.
    const html = new HTML({ afterRendering: () => this._showLinkAnswers() }).setContent(`<div>${markup}</div>`);
    return html.attachBrowserEvent("click auxclick", (event) => {
      if (this._isInDisabledLink(event.target)) event.preventDefault();
    });
  },

  _setIcon(this: MessagePopover, item: MessagePopoverItem): void {
    const key = messageTypes.keyOf(item);
    const icon = new Icon({ src: messageTypes.iconOf(key), decorative: false });
    // Index 0 puts the icon in front of the title and description that are already there.
    this._detailsPage.insertContent(icon.addStyleClass(`vekMMsgPopoverDescIcon ${messageTypes.classOf(key)}`), 0);
  },

  _clearDetailsPage(this: MessagePopover): void {
    if (this._oTitleText) this._oLastSelectedItem?.getLink()?.removeAllAriaLabelledBy();
    // The counterpart of lending the link in _setDescription(); it comes before destroyContent(),
    // as the link belongs to the item.
    lendContent(this._detailsPage, []);
    this._detailsPage.setBusy(false).destroyContent();
    this._oLinkAnswers.clear();
    this._oLastSelectedItem = this._oShownEntry = this._oLongtextLoading = this._oTitleText = undefined;
  },
};

/**
 * Without a binding for the items there is no entry to compare, and only the item's parent tells
 * whether it is lost.
 */
function entryOf(popover: MessagePopover, item: MessagePopoverItem): unknown {
  const info = popover.getBindingInfo("items");
  return info && item.getBindingContext(info.model)?.getObject();
}

export default detailsMembers;
