/*
 * Builds the page for one message: an icon, the title, and a description with an optional link.
 * Showing empties the page, remembers the item and its bound entry, then fills the page at once or
 * after the app's asynchronous description handler has settled. The stored promise ties a late
 * answer to the showing that asked for it. Markup goes through the sanitizer under the link
 * checker's tag policy, and clearing resets the checker together with the page.
 */
import showing from "vek/ui/base/showing";
import type Control from "vek/ui/core/Control";
import HTML from "vek/ui/core/HTML";
import Icon from "vek/ui/core/Icon";
import sanitizer from "vek/ui/core/sanitizer";
import log from "vek.util.log";
import script from "vek.util.script";
import lendContent from "../helpers/lendContent";
import type MessagePopover from "../MessagePopover";
import type MessagePopoverItem from "../MessagePopoverItem";
import type Page from "../Page";
import Text from "../Text";
import type LinkCheck from "./LinkCheck";
import messageTypes from "./messageTypes";

/** The tag policy rewrites links, so every showing starts from what the app gave. */
const descriptions = new WeakMap<MessagePopoverItem, { given: string; sanitized: string }>();

/** Fills the page that shows one message in full. */
export default class MessageDetails {
  /** The message that is shown, or waited for. */
  item?: MessagePopoverItem;
  /** What that item was bound to. A binding may give it another message. */
  private entry?: unknown;
  /**
   * Compared by identity when a load settles; once cleared or replaced, the older load fills
   * nothing.
   */
  private loading?: Promise<unknown>;
  private title?: Text;

  constructor(
    private readonly popover: MessagePopover,
    private readonly page: Page,
    private readonly links: LinkCheck,
  ) {}

  show(item: MessagePopoverItem): void {
    // Comes before the new item is stored, because clear() takes the label off the link of the
    // item stored so far and then empties the fields.
    this.clear();
    this.item = item;
    this.entry = this.entryOf(item);
    const load = this.popover.getAsyncDescriptionHandler();
    // Loading needs both a handler function and a long text URL. Otherwise the description the
    // item already has is shown.
    if (typeof load !== "function" || !item.getLongtextUrl()) {
      this.fill(item);
      return;
    }
    // Set before the handler is called, since addDescription() and addSanitized() decide by this
    // flag whether the text is markup.
    showing.run(item, () => item.setMarkupDescription(true));
    // The way back stays free.
    this.page.setBusy(true, "cont");
    // The value the app resolves with is not used; fill() reads the description from the item.
    const loading = new Promise((resolve, reject) => load({ promise: { resolve, reject }, item }));
    this.loading = loading;
    loading
      .catch(() => log.warning("Async description loading could not be performed."))
      .then(() => this.loading === loading && this.fill(item));
  }

  /**
   * A new entry object with equal contents is still the same message, so script.equal() is asked
   * once the identity check fails.
   */
  hasLostMessage(): boolean {
    if (!this.item) return false;
    const entry = this.entryOf(this.item);
    return this.item.getParent() !== this.popover || (entry !== this.entry && !script.equal(entry, this.entry));
  }

  private entryOf(item: MessagePopoverItem): unknown {
    const info = this.popover.getBindingInfo("items");
    return info && item.getBindingContext(info.model)?.getObject();
  }

  /**
   * The order counts: the link is labelled by the title made just before it, and the icon goes to
   * index 0, so it stands first though it is added last.
   */
  private fill(item: MessagePopoverItem): void {
    this.page.setBusy(false);
    this.addTitle(item);
    this.addDescription(item);
    this.addIcon(item);
    this.popover.fireLongtextLoaded();
  }

  addTitle(item: MessagePopoverItem): void {
    this.title = new Text().setText(item.getTitle()).addStyleClass("vekMMsgPopoverTitleText");
    this.page.addContent(this.title);
  }

  /** Sanitizes it first, if it is markup. */
  addDescription(item: MessagePopoverItem): void {
    let text = item.getDescription();
    if (item.getMarkupDescription()) {
      const former = descriptions.get(item);
      // With "A" given and "B" sanitized before, reading "B" starts again from "A", while reading
      // "C" means the app has set a new text.
      const given = former?.sanitized === text ? former.given : text;
      text = sanitizer.sanitizeWithPolicy(given, this.links.getTagPolicy());
      descriptions.set(item, { given, sanitized: text });
      // A binding would carry it into the app's model.
      if (!item.isBound("description")) item.setProperty("description", text, true);
    }
    this.addSanitized(item, text);
  }

  addSanitized(item: MessagePopoverItem, text: string): void {
    const description = item.getMarkupDescription() ? this.createMarkup(text) : new Text().setText(text);
    this.page.addContent((description as Control).addStyleClass("vekMMsgPopoverDescriptionText"));
    const link = item.getLink()?.addStyleClass("vekMMsgPopoverDescriptionLink");
    if (link && this.title) link.addAriaLabelledBy(this.title);
    if (link) lendContent(this.page, [link]);
  }

  private createMarkup(markup: string): Control {
    const html = new HTML({ afterRendering: () => this.links.showAnswers() }).setContent(`<div>${markup}</div>`);
    // The middle mouse button raises auxclick instead of click and would open the link as well.
    return html.addStyleClass("vekUiForeignMarkup").attachBrowserEvent("click auxclick", (event) => {
      if (this.links.isInDisabledLink(event.target)) event.preventDefault();
    });
  }

  addIcon(item: MessagePopoverItem): void {
    const key = messageTypes.keyOf(item);
    const icon = new Icon({ src: messageTypes.iconOf(key), decorative: false });
    this.page.insertContent(icon.addStyleClass(`vekMMsgPopoverDescIcon ${messageTypes.classOf(key)}`), 0);
  }

  /**
   * Also works on an empty page. The item is needed for its link, so the fields are reset last.
   */
  clear(): void {
    if (this.title) this.item?.getLink()?.removeAllAriaLabelledBy();
    lendContent(this.page, []);
    this.page.setBusy(false).destroyContent();
    this.links.clear();
    this.item = this.entry = this.loading = this.title = undefined;
  }
}
