/*
 * Puts a message's icon, title, description and link on one page. Showing a message first clears
 * the page, then fills it at once or, if the popover has a description handler and the item a long
 * text URL, once that handler has settled its promise. The promise kept meanwhile decides whether
 * a late result still counts. Formatted descriptions pass through the sanitizer with a policy that
 * also has the app asked about their links.
 */
import type Control from "vek/ui/core/Control";
import HTML from "vek/ui/core/HTML";
import Icon from "vek/ui/core/Icon";
import sanitizer from "vek/ui/core/sanitizer";
import log from "vek.util.log";
import Link from "../Link";
import type MessagePopover from "../MessagePopover";
import type MessagePopoverItem from "../MessagePopoverItem";
import type Page from "../Page";
import Text from "../Text";
import LinkChecks from "./LinkChecks";
import messageTypes from "./messageTypes";

/** Fills the page that shows one message in full. */
export default class DetailsView {
  readonly links: LinkChecks;
  item?: MessagePopoverItem;
  private readonly owner: MessagePopover;
  private readonly page: Page;
  /** The long text that the page waits for. */
  private loading?: Promise<unknown>;

  constructor(owner: MessagePopover, page: Page) {
    this.owner = owner;
    this.page = page.setBusyIndicatorDelay(300);
    this.links = new LinkChecks(owner);
  }

  show(item: MessagePopoverItem): void {
    this.clear();
    this.item = item;
    const load = this.owner.getAsyncDescriptionHandler();
    if (typeof load !== "function" || !item.getLongtextUrl()) {
      this.fill(item);
      return;
    }
    item.setMarkupDescription(true);
    // The way back stays free.
    this.page.setBusy(true, "cont");
    // The handler settles this promise itself. If it throws, the promise is rejected too.
    const loading = new Promise((resolve, reject) => load({ promise: { resolve, reject }, item }));
    this.loading = loading;
    loading
      .catch(() => log.warning("Async description loading could not be performed."))
      .then(() => this.loading === loading && this.fill(item));
  }

  private fill(item: MessagePopoverItem): void {
    const { page } = this;
    const key = messageTypes.keyOf(item);
    const title = new Text().setText(item.getTitle()).addStyleClass("vekMMsgPopoverTitleText");
    const icon = new Icon({ src: messageTypes.iconOf(key), decorative: false });
    page.setBusy(false).addContent(icon.addStyleClass(`vekMMsgPopoverDescIcon ${messageTypes.classOf(key)}`));
    page.addContent(title).addContent(this.describe(item).addStyleClass("vekMMsgPopoverDescriptionText"));
    const link = item.getLink();
    if (link) page.addContent(link.addAriaLabelledBy(title).addStyleClass("vekMMsgPopoverDescriptionLink"));
    this.owner.fireLongtextLoaded();
  }

  private describe(item: MessagePopoverItem): Control {
    if (!item.getMarkupDescription()) return new Text().setText(item.getDescription());
    const markup = sanitizer.sanitizeWithPolicy(item.getDescription(), this.links.createPolicy());
    // The markup itself says that links are disabled, so answers that are already in have to be
    // applied once it is drawn.
    const html = new HTML({ afterRendering: () => this.links.showAnswers() }).setContent(`<div>${markup}</div>`);
    return html.attachBrowserEvent("click auxclick", (event) => {
      if (this.links.isBlocked(event.target)) event.preventDefault();
    });
  }

  /** The link goes back to its message. */
  clear(): void {
    const { page, item } = this;
    const link = page.getContent().find((control) => control instanceof Link) as Link | undefined;
    // Has to come before `destroyContent`, which would destroy the link as well. An item that was
    // given another link meanwhile keeps that one.
    if (link && item && !item.bIsDestroyed && !item.getLink()) {
      link.removeAllAriaLabelledBy();
      item.setLink(link);
    }
    page.setBusy(false).destroyContent();
    this.item = this.loading = undefined;
  }
}
