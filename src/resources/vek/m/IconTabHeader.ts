/*
 * Runs a strip of tabs of which one is selected. Before a drawing, the selected key is resolved to
 * a visible tab and the overflow list is refilled; after it, the tab is marked, the overflow
 * measured and the tab scrolled into sight. Taps, keys, list entries and the app meet in
 * setSelectedItem, which stores the tab, writes its key here and to the bar, and for a user's
 * choice fires the event from the bar if there is one. The selected tab is held as an object
 * beside its key, and _resolveSelection brings the two together.
 */
import "./library";
import choices from "vek/ui/base/choices";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import showing from "vek/ui/base/showing";
import Configuration from "vek/ui/core/Configuration";
import Control from "vek/ui/core/Control";
import ItemNavigation from "vek/ui/core/delegate/ItemNavigation";
import ScrollEnablement from "vek/ui/core/delegate/ScrollEnablement";
import setAttribute from "vek/ui/core/util/setAttribute";
import Device from "vek/ui/Device";
import type { ControlEvent } from "vek.util.events";
import Button from "./Button";
import getText from "./helpers/getText";
import ImageHelper, { type Picture } from "./helpers/ImageHelper";
import type IconTabBar from "./IconTabBar";
import IconTabBarSelectList from "./IconTabBarSelectList";
import IconTabFilter from "./IconTabFilter";
import type IconTabSeparator from "./IconTabSeparator";
import selectEvent from "./icontab/selectEvent";
import Popover from "./Popover";

interface IconTabHeader extends Declared<typeof headerClass> {
  /**
   * Held as an object, so that the selection survives a change of the tab's key: if no other tab
   * has the old key, the next drawing keeps this tab and selectedKey follows it.
   */
  oSelectedItem?: IconTabFilter;
  _oArrowLeft?: Picture;
  _oArrowRight?: Picture;
  _oItemNavigation: ItemNavigation;
  _oScroller: ScrollEnablement;
  /**
   * This and the next two fields hold the result of the last _checkOverflow. The renderer reads
   * them, so that a redrawn header starts with the same arrows.
   */
  _scrollable?: boolean;
  _bPreviousScrollBack?: boolean;
  _bPreviousScrollForward?: boolean;
  /** The selected tab is still to be brought into sight: it was not drawn, or the header was hidden. */
  _scrollAfterRendering?: boolean;
  /**
   * Set by the first drawing that has a selected tab. Until then the first scroll is still due,
   * and it waits a second.
   */
  _bFirstScrollDone?: boolean;
}

/** The pixels at each end of the strip over which it fades. */
const FADE = 12;
const SCROLL_TIME = 500;

/** Back and forward follow the reading direction, in which a right-to-left page counts downwards. */
const forward = () => (Configuration.current.getRTL() ? -1 : 1);

/**
 * What an entry of the overflow list takes over from its tab. The tooltip is passed on separately,
 * and no key is needed, because the entry refers to its tab through _tabFilter.
 */
const COPIED = ["visible", "enabled", "icon", "text", "count", "iconColor", "iconDensityAware", "textDirection"];

const headerClass = defineClass("vek.m.IconTabHeader").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      selectedKey: { type: "string", group: "Data" },
      /** Adds a button that lists all tabs. */
      showOverflowSelectList: { type: "boolean", defaultValue: false },
      /** "Inline" writes the counts of tabs without icons into their texts. */
      mode: { type: "vek.m.IconTabHeaderMode", defaultValue: "Standard" },
    },
    defaultAggregation: "items",
    aggregations: {
      items: { type: "vek.m.IconTab", singularName: "item" },
      _overflowButton: { type: "vek.m.Button", multiple: false, visibility: "hidden" },
      _popover: { type: "vek.m.Popover", multiple: false, visibility: "hidden" },
    },
    events: { select: selectEvent },
  },
  {
    aLimitSettings: ["items"] as readonly string[],

    init() {
      this._oScroller = new ScrollEnablement(this, `${this.getId()}-head`, { horizontal: true });
      this._oScroller.setIconTabBar(this, this._checkOverflow);
      this._oItemNavigation = new ItemNavigation().setCycling(false);
      this.addDelegate(this._oItemNavigation);
      this._watchSize(() => this._onResize());
    },

    // Leaves out separators but keeps hidden tabs, so positions in this array count the hidden
    // ones as well.
    getTabFilters(): IconTabFilter[] {
      return this.getItems().filter((item) => item instanceof IconTabFilter);
    },

    // Undefined for a header that stands on its own; the callers then use the header itself, for
    // example to fire the event.
    _getBar(): IconTabBar | undefined {
      return this.sParentAggregationName === "_header" ? (this.getParent() as IconTabBar) : undefined;
    },

    // Hidden tabs count too, so one hidden tab with an icon makes this false. A header without
    // tabs gives true.
    _isTextOnly(): boolean {
      return this.getTabFilters().every((filter) => !filter.getIcon());
    },

    _hasNoText(): boolean {
      return this.getTabFilters().every((filter) => !filter.getText());
    },

    // Tabs go on one line if none has an icon and there is either no count to place or the mode
    // asks for counts within the texts. A single icon rules this out, whatever the mode.
    _isInLine(): boolean {
      const hasCounts = this.getTabFilters().some((filter) => filter.getCount());
      return this._isTextOnly() && (this.getMode() === "Inline" || !hasCounts);
    },

    /** A key whose tab has not come yet waits for the next drawing. */
    setSelectedKey<This>(this: This, key?: string | null): This {
      const header = (this as IconTabHeader).setProperty("selectedKey", key, true);
      const filter = header._findFilter(header.getSelectedKey());
      if (filter && header.getDomRef()) header.setSelectedItem(filter, true);
      // The key did not lead to the selected tab: no tab has it, nothing is drawn yet, or the tab
      // is disabled or hidden and setSelectedItem has refused it. The next drawing then resolves
      // the key.
      if (!filter || filter !== header.oSelectedItem) header.invalidate();
      return this;
    },

    // A tab without a key of its own is found by its id. If two tabs share a key, the first one
    // wins.
    _findFilter(key: string): IconTabFilter | undefined {
      return this.getTabFilters().find((filter) => filter._getNonEmptyKey() === key);
    },

    /** Makes sure that one of the visible tabs is selected. */
    _resolveSelection(): void {
      const filters = this.getTabFilters();
      const current = filters.find((filter) => filter === this.oSelectedItem);
      const key = this.getSelectedKey();
      // The current tab has precedence while its key still matches, which matters when several
      // tabs share that key. Otherwise the key decides, and if no tab has it, the current tab
      // stays.
      const wanted = current?._getNonEmptyKey() === key ? current : (this._findFilter(key) ?? current);
      const visible = filters.filter((filter) => filter.getVisible());
      // With tab "a" hidden, "b" disabled and "c" enabled, the key "a" leads to "c", and
      // selectedKey becomes "c". Only if all visible tabs are disabled is the first of them taken.
      const first = visible.find((filter) => filter.getEnabled()) ?? visible[0];
      this.oSelectedItem = wanted?.getVisible() ? wanted : first;
      this._storeKey();
    },

    _storeKey(): void {
      const key = this.oSelectedItem?._getNonEmptyKey();
      // With no tab to select, the key is left as it is, so that a tab added later can still match
      // it.
      if (!key) return;
      this.setProperty("selectedKey", key, true);
      this._getBar()?.setProperty("selectedKey", key, true);
    },

    onBeforeRendering() {
      const former = this.oSelectedItem;
      showing.run(this._getBar() ?? this, () => this._resolveSelection());
      // The selection has changed here without passing through setSelectedItem, so the bar has not
      // been told yet and still has the content of the former tab.
      if (this.oSelectedItem !== former) this._getBar()?.invalidate();
      this._setSelectListItems();
    },

    onAfterRendering() {
      const root = this.getDomRef();
      if (!root) return;
      // Hidden tabs have no node but keep their place in this array, so its positions equal those
      // in getTabFilters. _markSelection relies on this for the index it sets.
      const nodes = this.getTabFilters().map((filter) => filter.getDomRef());
      this._oItemNavigation.setRootDomRef(this.getDomRef("head")).setItemDomRefs(nodes);
      this._markSelection();
      this.lifetime.start("overflow", 350, () => this._checkOverflow());
      if (!this.oSelectedItem) return;
      // Whoever has moved the strip by then is looking at something else.
      const scrollFirst = () => this._oScroller.getScrollLeft() || this._scrollIntoView(this.oSelectedItem, 0);
      if (!this._bFirstScrollDone) this.lifetime.start("first", 1000, scrollFirst);
      else if (this._scrollAfterRendering) this._scrollIntoView(this.oSelectedItem);
      // Reached only with a selected tab, so a header that is first drawn empty still gets its
      // delayed first scroll once tabs have come.
      this._bFirstScrollDone = true;
    },

    _onResize(): void {
      this._checkOverflow();
      // A header that was hidden had no width to measure. Being shown changes its size, and the
      // scroll that was put off is made up for here, without animation.
      if (this._scrollAfterRendering) this._scrollIntoView(this.oSelectedItem, 0);
    },

    /** In a collapsed bar no tab looks selected. */
    _markSelection(): void {
      const bar = this._getBar();
      const filters = this.getTabFilters();
      for (const filter of filters) {
        const node = filter.getDomRef();
        const isSelected = filter === this.oSelectedItem;
        // A header without a bar cannot be collapsed and counts as expanded.
        const isMarked = isSelected && (bar?.getExpanded() ?? true);
        node?.classList.toggle("vekMITBSelected", isMarked);
        node?.setAttribute("aria-selected", String(isMarked));
        setAttribute(node, "aria-expanded", isSelected && bar?.getExpandable() && String(isMarked));
      }
      this._oItemNavigation.setSelectedIndex(filters.indexOf(this.oSelectedItem as IconTabFilter));
    },

    getFocusDomRef(filter?: IconTabFilter): HTMLElement | null {
      return (filter ?? this.oSelectedItem)?.getDomRef() ?? null;
    },

    ontouchstart(event: ControlEvent) {
      if (event.target.matches(".vekMITBArrowScroll")) event.preventDefault();
    },

    ontap(event: ControlEvent) {
      this._handleActivation(event);
    },

    onvekselect(event: ControlEvent) {
      this._handleActivation(event);
    },

    _handleActivation(event: ControlEvent): void {
      const { target } = event;
      const filter = this.getTabFilters().find((one) => one.getDomRef()?.contains(target));
      const arrow = [this._oArrowLeft, this._oArrowRight].find((one) => one?.getDomRef()?.contains(target));
      // A press on anything else, such as a separator, is neither prevented nor marked and stays
      // free for others. A press on a disabled tab is used up here, although setSelectedItem then
      // refuses the tab.
      if (!filter && !arrow) return;
      event.preventDefault();
      event.setMarked();
      if (filter) this.setSelectedItem(filter);
      else this._scrollByArrow(arrow === this._oArrowLeft ? -1 : 1);
    },

    /** @param isFromApi The app's choice fires no event, and neither folds nor unfolds the bar. */
    setSelectedItem<This>(this: This, item?: IconTabFilter | null, isFromApi?: boolean): This {
      const header = this as IconTabHeader;
      // Nothing changes and no event is fired for a disabled or hidden tab. The check also catches
      // the undefined that removeAggregation passes when no tab is left.
      if (!item?.getEnabled() || !item.getVisible()) return this;
      const bar = header._getBar();
      const former = header.oSelectedItem;
      header.oSelectedItem = item;
      // A tab that is open only for want of a key can be chosen, too.
      if (isFromApi) header._storeKey();
      else choices.confirm(bar ?? header, "selectedKey", () => header._storeKey());
      header._markSelection();
      header._selectListEntry();
      // Pressing the selected tab again leaves the content alone.
      if (item !== former) bar?._showTab(item, former);
      // Another tab passes true, which opens the bar; the same tab passes undefined and so demands
      // no direction.
      if (!isFromApi && bar?.getExpandable()) bar._toggleExpandCollapse(item !== former || undefined);
      header._scrollIntoView(item);

      const key = item._getNonEmptyKey();
      // Fired last, so that listeners find the key, the marks and the list entry up to date. Tab
      // and key are each passed under two names.
      if (!isFromApi) (bar ?? header).fireSelect({ selectedItem: item, selectedKey: key, item, key });
      return this;
    },

    /** As if the user had pressed the tab. */
    _reveal(tab: ManagedObject): void {
      const bar = this._getBar();
      if (tab !== this.oSelectedItem) this.setSelectedItem(tab as IconTabFilter);
      // Selecting another tab may already have opened the bar through setSelectedItem. This step
      // is for the tab that was selected before, in a collapsed bar.
      if (bar && !bar.getExpanded()) bar._toggleExpandCollapse(true);
    },

    /** The tab that moves up takes the place of a selected one that is removed, unless a binding may bring its key back. */
    removeAggregation<Removed>(
      name: string,
      which: ManagedObject | string | number | null | undefined,
      suppress?: boolean,
    ): Removed | null {
      // Must be read before the removal, after which the tab has no position any more.
      const position = this.getTabFilters().indexOf(this.oSelectedItem as IconTabFilter);
      const removed = Control.prototype.removeAggregation.call(this, name, which, suppress) as Removed | null;
      if (!removed || (removed as object) !== this.oSelectedItem) return removed;
      const filters = this.getTabFilters();
      // Selection and key stay untouched in this case. The drawing asked for here runs
      // _resolveSelection, which looks the key up again and finds a tab that has come back with
      // it.
      if (showing.covers(this)) {
        (this._getBar() ?? this).invalidate();
        return removed;
      }
      // Of tabs a, b and c, removing b leaves c at position 1, so c is selected. Removing c caps
      // position 2 to 1 and selects b. With no tabs left the index is -1, and the resulting
      // undefined is refused.
      this.setSelectedItem(filters[Math.min(position, filters.length - 1)], true);
      // No tab can follow, so the reference to the removed one is dropped by hand and the bar is
      // given an empty content.
      if (filters.length === 0) {
        this.oSelectedItem = undefined;
        this._getBar()?._rerenderContent([]);
      }
      return removed;
    },

    // Tabs for which there is no room

    _getScrollingArrow(side: "left" | "right"): Picture {
      const name = side === "left" ? "Left" : "Right";
      const style = `vekMITBArrowScroll${name}`;
      // Made once for each side and used again by later drawings; exit destroys both.
      this[`_oArrow${name}`] ??= ImageHelper.getImageControl(
        `${this.getId()}-arrowScroll${name}`,
        null,
        this,
        { src: `vek-icon://slim-arrow-${side}`, useIconTooltip: false },
        [
          "vekMITBArrowScroll",
          this._isTextOnly() ? `${style}TextOnly` : style,
          this._isInLine() ? `${style}InLine` : "",
        ],
      );
      return this[`_oArrow${name}`] as Picture;
    },

    /** The pixels of the strip that are out of sight. */
    _getScrollRange(): number {
      const container = this.getDomRef("scrollContainer");
      // A strip 900 pixels wide in a container of 600 gives 300. Without a drawn container the
      // result is 0, which counts as not scrollable.
      return container ? container.scrollWidth - container.clientWidth : 0;
    },

    _checkScrolling(): boolean {
      this._scrollable = this._getScrollRange() > 0;
      switchClass(this, "vekMITBScrollable", "vekMITBNotScrollable", this._scrollable);
      return this._scrollable;
    },

    _checkOverflow(): void {
      const isScrollable = this._checkScrolling();
      const position = Math.abs(this._oScroller.getScrollLeft());
      // In right-to-left pages rounding can keep the strip a pixel off its ends.
      this._bPreviousScrollBack = isScrollable && position > 1;
      // With a range of 300, position 298 still offers a way forward, since 299 is less than 300;
      // position 298.5 rounds up to 299, gives 300 and counts as the end.
      this._bPreviousScrollForward = isScrollable && Math.ceil(position) + 1 < this._getScrollRange();
      // The flags are stored before this exit, so the renderer finds both false when everything
      // fits.
      if (!isScrollable) return;
      switchClass(this, "vekMITBScrollBack", "vekMITBNoScrollBack", this._bPreviousScrollBack);
      switchClass(this, "vekMITBScrollForward", "vekMITBNoScrollForward", this._bPreviousScrollForward);
    },

    /** On touch devices the arrows only hint that there is more. */
    _scrollByArrow(direction: 1 | -1): void {
      if (!Device.system.desktop) return;
      const position = Math.abs(this._oScroller.getScrollLeft()) + direction * IconTabHeader.SCROLL_STEP;
      // The position is computed as a distance from the start and gets its sign last. At -100 in a
      // right-to-left page with a range of 300, a step forward gives 340, is capped to 300 and
      // becomes -300.
      scrollSoon(this, forward() * Math.min(Math.max(position, 0), this._getScrollRange()), SCROLL_TIME);
    },

    _scrollIntoView<This>(this: This, item: IconTabFilter | undefined, duration = SCROLL_TIME): This {
      const header = this as IconTabHeader;
      const tab = item?.getDomRef()?.getBoundingClientRect();
      const view = header.getDomRef("scrollContainer")?.getBoundingClientRect();
      // Without a node or a width nothing can be measured, so the scroll is left to the next
      // drawing or resize.
      header._scrollAfterRendering = !tab || !view?.width;
      if (!tab || !view?.width) return this;
      const [left, right] = [view.left + FADE, view.right - FADE];
      // In a view from 0 to 600 the bounds are 12 and 588. A tab from 570 to 650 gives 62, one
      // that starts at -30 gives -42, and one within the bounds gives 0 and moves nothing. If a
      // tab sticks out on both sides, its left edge decides.
      const distance = tab.left < left ? tab.left - left : Math.max(tab.right - right, 0);
      if (distance) scrollSoon(header, header._oScroller.getScrollLeft() + distance, duration);
      return this;
    },

    // The list of all tabs

    _getOverflowButton(): Button {
      if (!this.getAggregation("_overflowButton")) {
        const button: Button = new Button(`${this.getId()}-overflow`, {
          icon: "vek-icon://slim-arrow-down",
          type: "Transparent",
          press: () => {
            const popover = this._getPopover();
            if (popover.isOpen()) popover.close();
            else popover.setInitialFocus(this._getSelectList().getSelectedItem()?.getId()).openBy(button);
          },
        });
        button._bExcludeFromTabChain = true;
        this.setAggregation("_overflowButton", button.setTooltip(getText("ICONTABBAR_ALL_TABS")), true);
      }
      return this.getAggregation<Button>("_overflowButton");
    },

    _getPopover(): Popover {
      if (!this.getAggregation("_popover")) {
        const list = new IconTabBarSelectList(`${this.getId()}-selectList`).attachSelectionChange((event) => {
          const filter = (event.getParameter("selectedItem") as IconTabFilter)._tabFilter;
          popover.close();
          // Passing on the tab that is already open would make setSelectedItem fold the bar. The
          // same tab therefore goes through only if the bar is collapsed or there is none.
          if (filter !== this.oSelectedItem || !this._getBar()?.getExpanded()) this.setSelectedItem(filter);
          this.focus();
        });
        const popover = new Popover(`${this.getId()}-popover`, {
          showHeader: false,
          placement: "VerticalPreferredBottom",
          horizontalScrolling: false,
          content: list,
        });
        this.setAggregation("_popover", popover, true);
      }
      return this.getAggregation<Popover>("_popover");
    },

    // Creates the popover if need be, so the list can be filled before it has ever been opened.
    _getSelectList(): IconTabBarSelectList {
      return this._getPopover().getContent()[0] as IconTabBarSelectList;
    },

    _setSelectListItems(): void {
      if (!this.getShowOverflowSelectList()) return;
      // The old entries are destroyed and built anew before each drawing, so no reference to an
      // entry should be kept beyond that.
      const list = this._getSelectList().destroyItems();
      for (const filter of this.getTabFilters()) {
        const entry = new IconTabFilter().setTooltip(filter.getTooltip_AsString());
        for (const name of COPIED) entry.setProperty(name, filter.getProperty(name));
        list.addItem(Object.assign(entry, { _tabFilter: filter, bVisible: filter.getVisible() }));
      }
      this._selectListEntry();
    },

    _selectListEntry(): void {
      if (!this.getShowOverflowSelectList()) return;
      const list = this._getSelectList();
      list.setSelection((list.getItems() as IconTabFilter[]).find((entry) => entry._tabFilter === this.oSelectedItem));
    },

    exit() {
      this.removeDelegate(this._oItemNavigation);
      // The arrows are undefined if the header was never drawn.
      for (const part of [this._oArrowLeft, this._oArrowRight, this._oItemNavigation, this._oScroller]) part?.destroy();
    },
  },
);

/** A strip of tabs of which one is selected: the head of an icon tab bar, or on its own. */
const IconTabHeader = Object.assign(headerClass, {
  /** The pixels that one click on an arrow scrolls. */
  SCROLL_STEP: 240,
});

function scrollSoon(header: IconTabHeader, target: number, duration: number): void {
  header.lifetime.start("scroll", 0, () => header._oScroller.scrollTo(target, 0, duration));
}

/**
 * The two classes exclude each other: after a call exactly one of them is set.
 */
function switchClass(header: IconTabHeader, on: string, off: string, isOn: boolean): void {
  header.$().toggleClass(on, isOn).toggleClass(off, !isOn);
}

declare global {
  interface VekTypes {
    "vek.m.IconTab": IconTabFilter | IconTabSeparator;
    "vek.m.IconTabHeader": IconTabHeader;
  }
}

export default IconTabHeader;
