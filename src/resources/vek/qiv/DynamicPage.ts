/*
 * Keeps three things in step: the `headerExpanded` property, the scroll position and the classes
 * and ARIA states in the DOM. Scrolling sets the property from the position, while a title press
 * or a call of the setter goes the other way and may scroll. A header far up the page can also be
 * pinned, or held at a position until the user scrolls on. `_showState` writes the state to the
 * DOM, and `_fitToSizes` measures the header, corrects the position and updates the pin button and
 * scroll bar. Both do nothing until the page has a DOM element.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import ScrollEnablement from "vek/ui/core/delegate/ScrollEnablement";
import ScrollBar from "vek/ui/core/ScrollBar";
import Device from "vek/ui/Device";
import type DynamicPageHeader from "./DynamicPageHeader";
import type DynamicPageTitle from "./DynamicPageTitle";

interface DynamicPage extends Declared<typeof DynamicPage> {
  _oScroller: ScrollEnablement;
  _oSizes: ResizeObserver;
  /**
   * The parts whose events are attached at present, kept so that `_follow` can detach from them
   * when they are replaced.
   */
  _oFollowed: { title?: DynamicPageTitle | null; header?: DynamicPageHeader | null };
  _oHeaderDelegate: { onAfterRendering(): void };
  _bPinned: boolean;
  /** The position at which the header was called into view. It stays there until the user scrolls on. */
  _iHeldAt?: number;
  /** The page has scrolled the header just out of sight, and keeps it there whatever its height becomes. */
  _bParked?: boolean;
  /**
   * The height at the last `_fitToSizes`, undefined before the first one that could measure. A
   * difference tells that the header has been resized since.
   */
  _iHeaderHeight?: number;
}

/** The share of the scrolling area that a header may cover for good. */
const MOST_COVERED = 0.6;
/** In pixels; positions are not whole on every screen. */
const TOLERANCE = 2;

/** A page whose title stays, while its header scrolls away with the content. */
const DynamicPage = defineClass("vek.qiv.DynamicPage").extends(
  Control,
  {
    library: "vek.qiv",
    properties: {
      /** Follows the user's scrolling and presses. */
      headerExpanded: { type: "boolean", group: "Behavior", defaultValue: true },
      /** Keeps the header with the title, where scrolling neither shows nor hides it. */
      preserveHeaderStateOnScroll: { type: "boolean", group: "Behavior", defaultValue: false },
      showFooter: { type: "boolean", group: "Behavior", defaultValue: false },
    },
    defaultAggregation: "content",
    aggregations: {
      title: { type: "vek.qiv.DynamicPageTitle", multiple: false },
      header: { type: "vek.qiv.DynamicPageHeader", multiple: false },
      content: { multiple: false },
      footer: { multiple: false },
      _scrollBar: { type: "vek.ui.core.ScrollBar", multiple: false, visibility: "hidden" },
    },
  },
  {
    init() {
      this._oScroller = this.lifetime.own(new ScrollEnablement(this, `${this.getId()}-content`, { vertical: true }));
      this._oSizes = this.lifetime.own(new ResizeObserver(() => this._fitToSizes()));
      this._oFollowed = {};
      this._bPinned = false;
      // The header may be drawn without the page.
      this._oHeaderDelegate = { onAfterRendering: () => this._takeOverMarkup() };
    },

    setHeaderExpanded<This>(this: This, expanded?: boolean | null): This {
      const page = this as DynamicPage;
      const wasExpanded = page.getHeaderExpanded();
      // Compares what the getter returns after the change, so null and undefined count as whatever
      // value the property takes for them.
      if (page.setProperty("headerExpanded", expanded, true).getHeaderExpanded() === wasExpanded) return this;
      // Cleared before `_bringHeaderIntoView`, which may set a new held position.
      page._bPinned = page._bParked = false;
      page._iHeldAt = undefined;
      if (!wasExpanded) page._bringHeaderIntoView();
      page._showState();
      // On collapsing, this scrolls the header away: at position 0 with a header of 200 pixels,
      // the page moves to 200.
      page._fitToSizes();
      return this;
    },

    setShowFooter<This>(this: This, show?: boolean | null): This {
      const page = (this as DynamicPage).setProperty("showFooter", show, true);
      if (!page.getFooter()) return this;
      const isShown = page.getShowFooter();
      // The renderer writes these same classes, so a later rendering arrives at the same state.
      page.$("footerWrapper").toggleClass("vekUiHidden", !isShown);
      page.$("spacer").toggleClass("vekFDynamicPageContentWrapperSpacer", isShown);
      page.$("contentFitContainer").toggleClass("vekFDynamicPageContentFitContainerFooterVisible", isShown);
      return this;
    },

    getScrollDelegate(): ScrollEnablement {
      return this._oScroller;
    },

    _preserveHeaderStateOnScroll(): boolean {
      return this.getPreserveHeaderStateOnScroll();
    },

    _getScrollBar(): ScrollBar {
      if (!this.getAggregation("_scrollBar")) {
        const bar = new ScrollBar(`${this.getId()}-scrollBar`);
        // A drag of the bar moves the content, and `_onScroll` then reports the resulting position
        // back to the bar.
        bar.attachScroll(() => this._oScroller.scrollTo(0, bar.getScrollPosition()));
        this.setAggregation("_scrollBar", bar, true);
      }
      return this.getAggregation<ScrollBar>("_scrollBar");
    },

    onBeforeRendering() {
      const [title, header] = [this.getTitle(), this.getHeader()];
      // A pin belongs to one header, and means nothing where the header stays with the title
      // anyway.
      if (header !== this._oFollowed.header || this._preserveHeaderStateOnScroll()) this._bPinned = false;
      this._follow({ title, header });
      if (title) title._bPressable = Boolean(header);
    },

    _follow(parts: DynamicPage["_oFollowed"]): void {
      const { title, header } = this._oFollowed;
      title?.detachEvent("_titlePress", this._onTitlePress, this);
      // The delegate goes along with the event, or a replaced header would still make this page
      // take over markup when drawn.
      header?.detachEvent("_pinUnpinPress", this._onPinPress, this).removeDelegate(this._oHeaderDelegate);
      parts.title?.attachEvent("_titlePress", this._onTitlePress, this);
      parts.header?.attachEvent("_pinUnpinPress", this._onPinPress, this).addDelegate(this._oHeaderDelegate);
      this._oFollowed = parts;
    },

    onAfterRendering() {
      const scroller = this.getDomRef("contentWrapper");
      if (scroller) this.lifetime.renew("drawing").listen(scroller, "scroll", () => this._onScroll());
      this._takeOverMarkup();
      this._fitToSizes();
    },

    _takeOverMarkup(): void {
      this._showState();
      // Rendering may have replaced the elements, so the old ones are dropped before the present
      // ones are observed. Observing also reports once at the start, which gets a header measured
      // that was drawn without the page.
      this._oSizes.disconnect();
      for (const node of [this.getDomRef("contentWrapper"), this.getDomRef("content"), this.getHeader()?.getDomRef()]) {
        if (node) this._oSizes.observe(node);
      }
    },

    _onScroll(): void {
      const height = this._getScrollingHeaderHeight();
      // The scroll event can come before the observer reports a new height, and the decisions
      // below depend on it.
      if (height !== this._iHeaderHeight) this._fitToSizes();
      const position = this._oScroller.getScrollTop();
      if (Device.system.desktop) this._getScrollBar().setScrollPosition(Math.round(position));
      // Parking ends once the user is more than 2 pixels away from the header's lower edge, in
      // either direction.
      if (Math.abs(position - height) > TOLERANCE) this._bParked = false;
      const heldAt = this._iHeldAt;
      const wasHeld = heldAt !== undefined;
      // A held header ignores movements of up to 2 pixels: held at 500, it stays at 502 and is let
      // go at 503.
      if (!height || this._bPinned || (wasHeld && Math.abs(position - heldAt) <= TOLERANCE)) return;
      // With a header of 200 pixels, position 197 counts as expanded and 198 as snapped.
      const isExpanded = position < height - TOLERANCE;
      // A held header is already expanded, so scrolling up to the top changes no property, yet the
      // hold must still be ended and its class removed.
      if (isExpanded === this.getHeaderExpanded() && !wasHeld) return;
      this._iHeldAt = undefined;
      // Not through `setHeaderExpanded`, which would scroll by itself and interfere with the
      // user's scrolling.
      this.setProperty("headerExpanded", isExpanded, true)._showState();
    },

    _onTitlePress(): void {
      if (this.getHeader()?.getVisible()) this.setHeaderExpanded(!this.getHeaderExpanded());
    },

    /** Far down the page, the header lies over the content, so that the user keeps their place. */
    _bringHeaderIntoView(): void {
      if (this._preserveHeaderStateOnScroll()) return;
      const position = this._oScroller.getScrollTop();
      const isFarDown = position > this._getScrollingHeaderHeight() + TOLERANCE;
      // Holding leaves the position alone. A header too tall to lie over the content, or one that
      // is near, is reached by scrolling to the start instead.
      if (isFarDown && this._mayCoverContent()) this._iHeldAt = position;
      else this._oScroller.scrollTo(0, 0);
    },

    _onPinPress(): void {
      this._bPinned = !this._bPinned;
      // Unpinning turns the pin into a hold at the present position, so the header does not vanish
      // under the pointer but goes with the next real scroll.
      this._iHeldAt = this._bPinned ? undefined : this._oScroller.getScrollTop();
      this.setProperty("headerExpanded", true, true)._showState();
    },

    /** 0 for a header that does not scroll with the content, or is not seen. */
    _getScrollingHeaderHeight(): number {
      return this._preserveHeaderStateOnScroll() ? 0 : (this.getHeader()?.getDomRef()?.offsetHeight ?? 0);
    },

    _mayCoverContent(): boolean {
      const height = this._getScrollingHeaderHeight();
      // In an area 500 pixels high, a header of 300 may cover the content and one of 301 may not.
      // Without an area the limit is 0, and the answer is false.
      return height > 0 && height <= (this.getDomRef("contentWrapper")?.clientHeight ?? 0) * MOST_COVERED;
    },

    _showState(): void {
      const root = this.getDomRef();
      // Before the first rendering there is nothing to mark; `onAfterRendering` comes back here
      // through `_takeOverMarkup`.
      if (!root) return;
      const [title, header, isExpanded] = [this.getTitle(), this.getHeader(), this.getHeaderExpanded()];
      root.classList.toggle("vekFDynamicPageSnapped", !isExpanded);
      root.classList.toggle("vekFDynamicPageHeaderHeld", this._bPinned || this._iHeldAt !== undefined);
      title?._setShowExpandContent(isExpanded);
      title?._setShowSnapContent(!isExpanded);
      header?._updateARIAState(isExpanded);
      header?._togglePinButton(this._bPinned);
      header?._updateARIAPinButtonState(this._bPinned);
    },

    _fitToSizes(): void {
      const root = this.getDomRef();
      // A page that is not displayed measures 0. Going on would store a header height of 0 and
      // take away the pin.
      if (!root?.offsetHeight) return;
      const height = this._getScrollingHeaderHeight();
      root.style.setProperty("--vekFDynamicPageHeaderHeight", `${height}px`);
      const isInSight = this._oScroller.getScrollTop() < height - TOLERANCE;
      // Must be worked out before the new height is stored in the next line.
      const hasChanged = height !== this._iHeaderHeight;
      this._iHeaderHeight = height;
      // Parked at 200, a header that grows to 260 comes into sight, and the page moves on to 260.
      // If it shrinks to 150 instead, it stays out of sight, but the page moves back to 150 so
      // that no content is skipped.
      if (!this.getHeaderExpanded() && (isInSight || (this._bParked && hasChanged))) {
        this._bParked = true;
        this._oScroller.scrollTo(0, height);
      }

      const mayCover = this._mayCoverContent();
      this.getHeader()?._setShowPinBtn(mayCover);
      // Happens when the area shrinks or the header grows while pinned. `headerExpanded` stays as
      // it is, and the next scroll decides about it.
      if (this._bPinned && !mayCover) {
        this._bPinned = false;
        this._showState();
      }

      if (!Device.system.desktop) return;
      const way = this._oScroller.getMaxScrollTop();
      // The content size is the page's own height plus the way left to scroll: 600 and 400 give
      // 1000px.
      this._getScrollBar()
        .toggleStyleClass("vekFDynamicPageScrollBarIdle", way <= 0)
        .setContentSize(`${root.clientHeight + way}px`)
        .setScrollPosition(Math.round(this._oScroller.getScrollTop()));
    },

    exit() {
      // Following nothing detaches the handlers and the delegate from the last title and header.
      this._follow({});
    },
  },
);

declare global {
  interface VekTypes {
    "vek.qiv.DynamicPage": DynamicPage;
  }
}

export default DynamicPage;
