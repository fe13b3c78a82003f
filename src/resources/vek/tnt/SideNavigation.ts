/*
 * Combines a scrolling navigation list, a fixed one and a footer, and makes the two lists act as
 * one. Before each drawing it subscribes to the lists and passes its expanded state on to them;
 * afterwards it watches the drawn nodes for resizing and scrolling. Both kinds of change lead to
 * _updateArrows, which alone decides whether the scroll arrows show. A list's itemSelect is fired
 * again as the control's own event, and _onListSelection clears the selection of the other list.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import Control from "vek/ui/core/Control";
import ScrollEnablement from "vek/ui/core/delegate/ScrollEnablement";
import Icon from "vek/ui/core/Icon";
import getText from "./getText";
import type NavigationList from "./NavigationList";
import type NavigationListItem from "./NavigationListItem";

interface SideNavigation extends Declared<typeof SideNavigation> {
  _oScroller: ScrollEnablement;
  _oSizes: ResizeObserver;
  _aFollowed: NavigationList[];
}

const ARROWS = {
  top: { icon: "slim-arrow-up", text: "NAVIGATION_SCROLL_UP", direction: -1 },
  bottom: { icon: "slim-arrow-down", text: "NAVIGATION_SCROLL_DOWN", direction: 1 },
};
const SCROLL_DURATION = 220;

/** The areas of a tool: a list that scrolls, and one that stays below it. One entry of the two is selected. */
const SideNavigation = defineClass("vek.tnt.SideNavigation").extends(
  Control,
  {
    library: "vek.tnt",
    properties: {
      /** Otherwise it is a narrow column of icons. */
      expanded: { type: "boolean", defaultValue: true },
    },
    defaultAggregation: "item",
    aggregations: {
      item: { type: "vek.tnt.NavigationList", multiple: false },
      fixedItem: { type: "vek.tnt.NavigationList", multiple: false },
      footer: { multiple: false },
      _topArrow: { type: "vek.ui.core.Icon", multiple: false, visibility: "hidden" },
      _bottomArrow: { type: "vek.ui.core.Icon", multiple: false, visibility: "hidden" },
    },
    events: { itemSelect: { parameters: { item: { type: "vek.tnt.NavigationListItem" } } } },
  },
  {
    init() {
      this._oScroller = this.lifetime.own(
        new ScrollEnablement(this, `${this.getId()}-Flexible-Content`, { vertical: true }),
      );
      this._oSizes = this.lifetime.own(new ResizeObserver(() => this._updateArrows()));
      this._aFollowed = [];
      this.data("vek-ui-fastnavgroup", "true", true);
    },

    // Either aggregation may be empty, so the result holds from zero to two lists, the scrolling
    // one first.
    _getLists(): NavigationList[] {
      return [this.getItem(), this.getFixedItem()].filter((list) => !!list);
    },

    _getTopArrowControl(): Icon {
      return this._getArrow("top");
    },

    _getBottomArrowControl(): Icon {
      return this._getArrow("bottom");
    },

    // The side forms the aggregation name, "top" giving _topArrow, so the keys of ARROWS must
    // match the metadata. The icon is created on first request and reused by later drawings.
    _getArrow(side: keyof typeof ARROWS): Icon {
      const aggregation = `_${side}Arrow`;
      if (!this.getAggregation(aggregation)) {
        const { icon, text, direction } = ARROWS[side];
        const arrow = new Icon(`${this.getId()}-${side}Arrow`, {
          src: `vek-icon://${icon}`,
          noTabStop: true,
          press: () => this._scrollBy(direction),
        });
        arrow.setTooltip(getText(text)).addStyleClass("vekTntSideNavigationScrollIcon");
        this.setAggregation(aggregation, arrow, true);
      }
      return this.getAggregation<Icon>(aggregation);
    },

    onBeforeRendering() {
      this._follow(this._getLists());
      for (const list of this._getLists()) list.setExpanded(this.getExpanded());
    },

    // Lets go of the lists from the last drawing before attaching, so a redraw does not double the
    // event and a replaced list is no longer heard. Detaching needs the same function and listener
    // as attaching. An empty array, as passed by exit, only detaches.
    _follow(lists: NavigationList[]): void {
      for (const list of this._aFollowed) list.detachEvent("itemSelect", this._onItemSelect, this);
      for (const list of lists) list.attachEvent("itemSelect", this._onItemSelect, this);
      this._aFollowed = lists;
    },

    onAfterRendering() {
      // A redraw may have replaced the nodes, so the old ones are dropped before the present ones
      // are observed.
      this._oSizes.disconnect();
      for (const node of [this.getDomRef(), this.getDomRef("Flexible-Content")]) if (node) this._oSizes.observe(node);
      const scroller = this.getDomRef("Flexible");
      if (scroller) this.lifetime.renew("drawing").listen(scroller, "scroll", () => this._updateArrows());
      this._updateArrows();
    },

    /** The narrow column has no room for a scroll bar; its arrows lie over the list's ends. */
    _updateArrows(): void {
      const position = this._oScroller.getScrollTop();
      const hasArrows = !this.getExpanded();
      // One pixel of slack allows for fractional scroll positions: with a maximum of 300, a
      // position of 299 or 299.6 already counts as the end and hides the lower arrow.
      const hasMore = position < this._oScroller.getMaxScrollTop() - 1;
      this._getTopArrowControl().toggleStyleClass("vekUiHidden", !(hasArrows && position > 0));
      this._getBottomArrowControl().toggleStyleClass("vekUiHidden", !(hasArrows && hasMore));
    },

    _scrollBy(direction: number): void {
      // Half the visible height per press: a height of 400 and direction -1 give (-1 * 400) / 2 =
      // -200. Without a drawn node the way is 0.
      const way = (direction * (this.getDomRef("Flexible")?.clientHeight ?? 0)) / 2;
      this._oScroller.scrollTo(0, this._oScroller.getScrollTop() + way, SCROLL_DURATION);
    },

    _onItemSelect(event: VekEvent): void {
      this.fireItemSelect({ item: event.getParameter("item") as NavigationListItem });
    },

    /** A list tells this, whether the user or the app has selected. */
    _onListSelection(source: NavigationList): void {
      // The source is skipped by identity, so the list that has just selected keeps its entry.
      for (const list of this._getLists()) if (list !== source) list.setSelectedItem(null);
    },

    exit() {
      this._follow([]);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.tnt.SideNavigation": SideNavigation;
  }
}

export default SideNavigation;
