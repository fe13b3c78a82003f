import defineClass, { type Declared } from "vek/ui/base/defineClass";
import defineGetters from "vek/ui/base/defineGetters";
import forwardsTo from "vek/ui/base/forwardsTo";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Control from "vek/ui/core/Control";
import Popup from "vek/ui/core/Popup";
import popupFocus from "vek/ui/core/popup/popupFocus";
import RenderLoop from "vek/ui/core/RenderLoop";
import Button from "./Button";
import getText from "./helpers/getText";
import List from "./List";
import type MessagePopoverItem from "./MessagePopoverItem";
import LinkCheck from "./messagePopover/LinkCheck";
import MessageDetails from "./messagePopover/MessageDetails";
import messageTypes, { type TypeKey } from "./messagePopover/messageTypes";
import NavContainer from "./NavContainer";
import Page from "./Page";
import Popover, { type Opener } from "./Popover";
import popupParts from "./popupParts";
import ResponsivePopover from "./ResponsivePopover";
import SegmentedButton from "./SegmentedButton";
import SegmentedButtonItem from "./SegmentedButtonItem";
import StandardListItem from "./StandardListItem";
import Toolbar from "./Toolbar";
import ToolbarSpacer from "./ToolbarSpacer";

type ListKey = TypeKey | "all";
type Row = StandardListItem & { _oMessagePopoverItem: MessagePopoverItem };

interface MessagePopover extends Declared<typeof MessagePopover> {
  _oDetails: MessageDetails;
  _oLinks: LinkCheck;
  /** The message whose details are shown, or waited for. */
  readonly _oLastSelectedItem?: MessagePopoverItem;
  _oPopover: ResponsivePopover;
  _navContainer: NavContainer;
  _listPage: Page;
  _detailsPage: Page;
  _oLists: Record<ListKey, List>;
  /** None while only the filter shows. */
  _sCurrentList?: ListKey;
  _oSegmentedButton: SegmentedButton;
  _oBackButton: Button;
  /** Had the focus when the list page was left. */
  _oRestoreFocus?: HTMLElement;
  _bRefreshDue?: boolean;
}

const OPEN_BY = { parameters: { openBy: { type: "object" } } } as const;
const LIST_KEYS: ListKey[] = ["all", ...messageTypes.keys];
/** A key that no segment has. */
const NO_SEGMENT = "none";
const SIZE = "440px";
/** Opened from one of these, it lies against the bar without an arrow. */
const BARS = ["vek.m.Toolbar", "vek.m.Bar", "vek.m.semantic.SemanticPage"];

const toDetails = forwardsTo<MessageDetails>("_oDetails");
const toLinks = forwardsTo<LinkCheck>("_oLinks");

/** Lists an app's messages by type, and shows the details of one. */
const MessagePopover = defineClass("vek.m.MessagePopover").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      placement: { type: "vek.m.VerticalPlacementType", defaultValue: "Vertical" },
      /** Otherwise only the filter shows at first. */
      initiallyExpanded: { type: "boolean", defaultValue: true },
      /** Gets `{ item, promise }`, sets the item's description and calls `promise.resolve()`. */
      asyncDescriptionHandler: { type: "any" },
      /** Gets `{ url, id, promise }` and calls `promise.resolve({ id, allowed })`. Without it, links lead nowhere. */
      asyncURLHandler: { type: "any" },
    },
    defaultAggregation: "items",
    aggregations: {
      items: { type: "vek.m.MessagePopoverItem", singularName: "item", bindable: "bindable" },
      _popover: { type: "vek.m.ResponsivePopover", multiple: false, visibility: "hidden" },
    },
    events: {
      beforeOpen: OPEN_BY,
      afterOpen: OPEN_BY,
      beforeClose: OPEN_BY,
      afterClose: OPEN_BY,
      itemSelect: { parameters: { item: { type: "vek.m.MessagePopoverItem" }, messageTypeFilter: { type: "string" } } },
      listSelect: { parameters: { messageTypeFilter: { type: "string" } } },
      longtextLoaded: {},
      urlValidated: {},
    },
  },
  {
    init(): void {
      const id = this.getId();
      this._oSegmentedButton = new SegmentedButton(`${id}-segmented`, {
        items: LIST_KEYS.map(
          (key) => new SegmentedButtonItem({ key, icon: key === "all" ? "" : messageTypes.iconOf(key) }),
        ),
        select: () => this._fnFilterList(this._oSegmentedButton.getSelectedKey() as ListKey),
      });
      const lists = LIST_KEYS.map((key) => [key, this._createList()] as const);
      this._oLists = Object.fromEntries(lists) as Record<ListKey, List>;
      this._listPage = this._createPage("listPage", this._oSegmentedButton, Object.values(this._oLists));
      this._oBackButton = new Button(`${id}-back`, { type: "Back", press: () => this._fnHandleBackPress() });
      this._oBackButton.addStyleClass("vekMMsgPopoverBackBtn").setTooltip(getText("MESSAGEPOPOVER_BACK"));
      this._detailsPage = this._createPage("detailsPage", this._oBackButton, []).addStyleClass("vekMMsgPopoverDetails");
      this._detailsPage.setBusyIndicatorDelay(300);
      this._oLinks = new LinkCheck(this);
      this._oDetails = new MessageDetails(this, this._detailsPage, this._oLinks);
      this._navContainer = new NavContainer(`${id}-navContainer`, {
        pages: [this._listPage, this._detailsPage],
        autoFocus: false,
        navigate: () => this._navigate(),
        afterNavigate: () => this._afterNavigate(),
      });

      const settings = { showHeader: false, contentWidth: SIZE, content: [this._navContainer] };
      this._oPopover = new ResponsivePopover(`${id}-messagePopover`, settings).addStyleClass("vekMMsgPopover");
      this.setAggregation("_popover", this._oPopover.setTitle(getText("MESSAGEPOPOVER_LABEL")), true);
      for (const name of ["beforeOpen", "afterOpen", "beforeClose", "afterClose"]) {
        this._oPopover.attachEvent(name, (event) => {
          if (name === "afterClose") this._leaveDetails();
          this.fireEvent(name, { openBy: event.getParameter("openBy") });
        });
      }
    },

    _createList(): List {
      const list = new List({ visible: false, itemPress: (event) => this._fnHandleItemPress(event) });
      // That part hands the focus on to a row.
      Object.assign(list, { getFocusDomRef: () => list.getDomRef("listUl") });
      return list.setNoDataText(getText("MESSAGEPOPOVER_NO_MESSAGES"));
    },

    _createPage(suffix: string, first: Control, content: Control[]): Page {
      const close = new Button({ icon: "vek-icon://decline", type: "Transparent", press: () => this.close() });
      close.addStyleClass("vekMMsgPopoverCloseBtn").setTooltip(getText("POPUP_CLOSE"));
      const customHeader = new Toolbar({ content: [first, new ToolbarSpacer(), close] });
      return new Page(`${this.getId()}-${suffix}`, { customHeader, content });
    },

    invalidate(_origin?: ManagedObject): void {
      if (!this.isOpen() || this._bRefreshDue) return;
      this._bRefreshDue = true;
      RenderLoop.addPrerenderingTask(() => {
        this._bRefreshDue = false;
        if (!this.bIsDestroyed) this._refresh();
      });
    },

    _refresh(): void {
      const items = this.getItems();
      for (const [index, key] of LIST_KEYS.entries()) {
        const listed = items.filter((item) => key === "all" || messageTypes.keyOf(item) === key);
        const segment = this._oSegmentedButton.getItems()[index];
        fillList(this._oLists[key], listed);
        segment.setText(key === "all" ? getText("MESSAGEPOPOVER_ALL") : String(listed.length));
        if (key === "all") continue;
        segment.setTooltip(getText(`MESSAGEPOPOVER_COUNT_${key.toUpperCase()}`, [listed.length]));
        segment.oButton.setVisible(listed.length > 0).addStyleClass(messageTypes.classOf(key));
        if (listed.length === 0 && this._sCurrentList === key && this.isOpen()) {
          this._oSegmentedButton.setSelectedKey("all");
          this._fnFilterList("all");
        }
      }
      if (this._oDetails.hasLostMessage()) this._leaveDetails();
    },

    addStyleClass<This extends Control>(this: This, names?: string | null): This {
      (this as Control as MessagePopover)._oPopover.addStyleClass(names);
      return Control.prototype.addStyleClass.call(this, names) as This;
    },

    removeStyleClass<This extends Control>(this: This, names?: string | null): This {
      (this as Control as MessagePopover)._oPopover.removeStyleClass(names);
      return Control.prototype.removeStyleClass.call(this, names) as This;
    },

    getDomRef(suffix?: string): HTMLElement | null {
      return this._oPopover.getDomRef(suffix);
    },

    openBy(opener: Opener): MessagePopover {
      const popup = this._oPopover.getAggregation("_popup");
      const parent = "getParent" in opener ? opener.getParent() : null;
      const isInBar = Boolean(parent && BARS.some((name) => popupParts.isA(parent, name)));
      if (popup instanceof Popover) popup.setShowArrow(!isInBar).setResizable(isInBar);
      Popup.adopt(this);
      this._refresh();
      this._oSegmentedButton.setSelectedKey(NO_SEGMENT);
      if (this.getInitiallyExpanded()) this._fnFilterList("all");
      else this._showList(undefined);
      this._setInitialFocus();
      this._oPopover.setPlacement(this.getPlacement()).openBy(opener);
      return this;
    },

    _setInitialFocus(): void {
      if (this._isListPage())
        this._oPopover.setInitialFocus(this._sCurrentList ? this._oLists[this._sCurrentList] : null);
    },

    isOpen(): boolean {
      return Boolean(this._oPopover?.isOpen());
    },

    _fnFilterList(key: ListKey): void {
      this._showList(key);
      this.fireListSelect({ messageTypeFilter: this._getCurrentMessageTypeFilter() });
    },

    /** A height that the user has dragged it to stays. */
    _showList(shown: ListKey | undefined): void {
      const popover = this._oPopover;
      const height = shown ? popover.getContentWidth() : "auto";
      this._sCurrentList = shown;
      for (const key of LIST_KEYS) this._oLists[key].setVisible(key === shown);
      popover.toggleStyleClass("vekMMsgPopover-init", !shown);
      if (popover.getContentHeight() !== height) popover.setContentHeight(height);
    },

    _getCurrentMessageTypeFilter(): string {
      return this._sCurrentList === "all" ? "" : (this._sCurrentList ?? "");
    },

    _fnHandleItemPress(event: { getParameter(name: "listItem"): unknown }): void {
      const item = (event.getParameter("listItem") as Row)._oMessagePopoverItem;
      this.fireItemSelect({ item, messageTypeFilter: this._getCurrentMessageTypeFilter() });
      if (item.getParent() !== this) return;
      this._oDetails.show(item);
      this._navContainer.to(this._detailsPage);
      this._listPage.getDomRef()?.setAttribute("aria-hidden", "true");
    },

    _isListPage(): boolean {
      return this._navContainer.getCurrentPage() === this._listPage;
    },

    _fnHandleBackPress(): void {
      this._listPage.getDomRef()?.removeAttribute("aria-hidden");
      this._navContainer.back();
    },

    _navigate(): void {
      if (this._isListPage()) this._oRestoreFocus = document.activeElement as HTMLElement;
    },

    _afterNavigate(): void {
      this.lifetime.start("focus", 0, () => this._restoreFocus());
    },

    /** The row that was left may have gone with its message. */
    _restoreFocus(): void {
      const page = this._navContainer.getCurrentPage()?.getDomRef();
      if (!page || !this._oPopover._oControl.oPopup._isShown()) return;
      popupFocus.enter(page, this._isListPage() ? this._oRestoreFocus?.id : this._oBackButton.getId());
    },

    _leaveDetails(): void {
      if (!this._isListPage()) this._fnHandleBackPress();
      this._oDetails.clear();
    },

    close(): MessagePopover {
      this._oPopover.close();
      return this;
    },

    exit(): void {
      this._oDetails.clear();
    },

    // For apps' subclasses: the framework calls none of these

    _setTitle: toDetails("addTitle"),
    _setIcon: toDetails("addIcon"),
    _sanitizeDescription: toDetails("addDescription"),
    _setDescription: toDetails("addSanitized"),
    _validateURL: toLinks("getUrlChecker"),
    _getTagPolicy: toLinks("getTagPolicy"),
    _queueValidation: toLinks("ask"),
  },
);

defineGetters<MessagePopover>(MessagePopover.prototype, { _oLastSelectedItem: (popover) => popover._oDetails.item });

/** A message keeps its row, and so the focus. */
function fillList(list: List, items: MessagePopoverItem[]): void {
  const rows = new Map((list.getItems() as Row[]).map((row) => [row._oMessagePopoverItem, row]));
  const wanted = new Set(items);
  for (const [item, row] of rows) if (!wanted.has(item)) row.destroy();
  for (const [index, item] of items.entries()) {
    const key = messageTypes.keyOf(item);
    const row =
      rows.get(item) ?? Object.assign(new StandardListItem({ type: "Navigation" }), { _oMessagePopoverItem: item });
    row.setTitle(item.getTitle()).setIcon(messageTypes.iconOf(key)).addStyleClass("vekMMsgPopoverItem");
    for (const other of messageTypes.keys) row.toggleStyleClass(messageTypes.classOf(other), other === key);
    if (list.indexOfItem(row) !== index) list.insertItem(row, index);
  }
}

declare global {
  interface VekTypes {
    "vek.m.MessagePopover": MessagePopover;
  }
}

export default MessagePopover;
