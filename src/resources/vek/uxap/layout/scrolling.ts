import ElementRegistry from "vek/ui/core/ElementRegistry";
import type { ControlEvent } from "vek.util.events";
import log from "vek.util.log";
import type ObjectPageLayout from "../ObjectPageLayout";
import ObjectPageSection from "../ObjectPageSection";
import ObjectPageSectionBase from "../ObjectPageSectionBase";

export interface ScrollState {
  _iScrollToSectionDuration: number;
  _iLastScrollTop: number;
  /** Without a position it is not under way. */
  _oRunningScroll?: { base: ObjectPageSectionBase; position?: number; offset: number; endsAt: number };
  /** Where a press on an anchor leads. The sections on the way are neither selected nor loaded. */
  sDirectSectionId?: string;
  /** Was asked for while the page was out of view. */
  _fnWaitingScroll?: () => void;
}

const RULE = "----------------------------------------";

/** Moves a page to its sections, and follows the user's scrolling. */
const scrolling = {
  _listenToScrolling(this: ObjectPageLayout): void {
    const { opwrapper: wrapper, headerTitle } = this._oNodes as NonNullable<typeof this._oNodes>;
    const options = { passive: true, signal: this.lifetime.renew("scrolling").signal };
    const onScroll = () => {
      if (!this._bDomReady) return;
      if (wrapper.scrollTop !== this._iLastScrollTop) this._expandCollapseHeader(false);
      this._syncWithScrollPosition();
    };
    wrapper.addEventListener("scroll", onScroll, options);
    for (const type of ["wheel", "touchstart"]) wrapper.addEventListener(type, () => this._interruptScroll(), options);
    // The anchor bar may stick while the pointer is on it; the wheel goes on working there.
    const onWheel = (event: WheelEvent) => {
      if (event.ctrlKey || Math.abs(event.deltaY) <= Math.abs(event.deltaX)) return;
      this._interruptScroll();
      this._scrollTo(wrapper.scrollTop + event.deltaY * (event.deltaMode ? this._iREMSize : 1), 0);
    };
    headerTitle.addEventListener("wheel", onWheel, options);
  },

  _syncWithScrollPosition(this: ObjectPageLayout): void {
    if (!this._oNodes || !this._canMeasure()) return;
    this.onWrapperScroll();
    if (!this._bIsHeaderExpanded) this._onScroll({ target: this._oNodes.opwrapper, timeStamp: Date.now() });
  },

  _onScroll(this: ObjectPageLayout, event: { target: { scrollTop: number }; timeStamp?: number }): void {
    const scrollTop = Math.max(event.target.scrollTop, 0);
    this._iLastScrollTop = scrollTop;
    this._expandCollapseHeader(false);
    if (this._canSnap()) this._toggleHeader(scrollTop > 0 && Math.ceil(scrollTop) >= this._getSnapPosition());
    this._adjustHeaderTitleBackgroundPosition(scrollTop);
    log.debug(`ObjectPageLayout :: lazy loading : Scrolling at ${scrollTop}`, RULE);

    const closest = this._getClosestScrolledSectionId(scrollTop);
    if (closest) {
      const target = this.getDirectScrollingToSection();
      if (closest !== this._sScrolledSectionId) log.debug(`ObjectPageLayout :: closest id ${closest}`, RULE);
      if (target && target !== closest) return;
      this.clearDirectScrollingToSection();
      this._setAsCurrentSection(closest);
    }
    this._lazyLoadAt(scrollTop, event.timeStamp);
    if (
      this.getShowHeaderContent() &&
      this.getShowTitleInHeaderContent() &&
      this.getHeaderTitle()?.getShowTitleSelector()
    ) {
      this._oNodes?.scroll.style.setProperty("z-index", scrollTop === 0 ? "1000" : "0");
    }
  },

  _lazyLoadAt(this: ObjectPageLayout, scrollTop: number, timeStamp?: number): void {
    if (!this.getEnableLazyLoading()) return;
    const pageHeight = this.iScreenHeight - this._getStickyAreaHeight(this._bStickyAnchorBar);
    this._oLazyLoading.lazyLoadDuringScroll(scrollTop, timeStamp, pageHeight);
  },

  /**
   * @param id Of a section or subsection.
   * @param duration In milliseconds.
   * @param offset In pixels, added to the position.
   * @param isTabClicked The user has picked the tab: `navigate` is fired.
   */
  scrollToSection(
    this: ObjectPageLayout,
    id: string,
    duration?: number | null,
    offset?: number | null,
    isTabClicked?: boolean,
  ): void {
    if (!this.getDomRef()) {
      log.warning("scrollToSection can only be used after the ObjectPage is rendered", undefined, String(this));
      return;
    }
    if (this._bIsBeingDestroyed) {
      log.debug("ObjectPageLayout :: scrollToSection", "scrolling canceled as page is being destroyed");
      return;
    }
    const base = ElementRegistry.byId(id);
    // The section may have been added or shown just now.
    this._refreshOutdatedRules();
    if (base instanceof ObjectPageSectionBase && !base.getDomRef()?.offsetParent && this._sPending) this.rerender();
    if (!(base instanceof ObjectPageSectionBase) || !this._isListed(base)) {
      log.warning(`ObjectPageLayout :: scrollToSection finds no visible section ${id}`);
      return;
    }
    if (this.getUseIconTabBar()) this._setCurrentTabSection(base);
    if (isTabClicked) this.fireNavigate({ section: ObjectPageSection._getClosestSection(base) });
    // A handler may have changed the page.
    if (this.bIsDestroyed || !this._isListed(base)) return;
    this._fnWaitingScroll = this._canMeasure() ? undefined : () => this.scrollToSection(id, 0, offset);
    if (this._fnWaitingScroll) return;
    this._expandCollapseHeader(false);
    base._expandSection();
    this._requestAdjustLayout(null, true);
    if (this._oRunningScroll?.base === base) return;

    const time = this._computeScrollDuration(duration, base);
    const position = this._computeScrollPosition(base);
    const target = this.getDirectScrollingToSection();
    if (target !== id && target !== base.getParent()?.getId()) this.clearDirectScrollingToSection();
    this._oRunningScroll = { base, position, offset: offset ?? 0, endsAt: performance.now() + time };
    this.lifetime.start("scroll", time, () => {
      this._endRunningScroll();
      this._syncWithScrollPosition();
    });
    this._preloadSectionsOnScroll(base);
    this.getHeaderTitle()?._shiftHeaderTitle();
    this._scrollTo(position + (offset ?? 0), time);
  },

  _catchUpOnScroll(this: ObjectPageLayout): void {
    const scroll = this._fnWaitingScroll;
    this._fnWaitingScroll = undefined;
    scroll?.();
  },

  _computeScrollDuration(
    this: ObjectPageLayout,
    duration: number | null | undefined,
    base: ObjectPageSectionBase,
  ): number {
    if (this.getUseIconTabBar() && base instanceof ObjectPageSection) return 0;
    return typeof duration === "number" && duration >= 0 ? duration : this._iScrollToSectionDuration;
  },

  _computeScrollPosition(this: ObjectPageLayout, base: ObjectPageSectionBase): number {
    const { positionTop } = this._oSectionInfo[base.getId()];
    // Changing the tab leaves the header as it is.
    return this.getUseIconTabBar() && base instanceof ObjectPageSection
      ? Math.min(this._iLastScrollTop, positionTop)
      : positionTop;
  },

  _scrollTo(this: ObjectPageLayout, position: number, duration: number): void {
    this._oScroller?.scrollTo(0, position, duration);
  },

  /** The target moves when something above it is loaded meanwhile, or the page is drawn anew. */
  _aimRunningScroll(this: ObjectPageLayout): void {
    const running = this._oRunningScroll;
    if (!running || !this._isListed(running.base)) return;
    const position = this._computeScrollPosition(running.base);
    if (position === running.position) return;
    running.position = position;
    this._scrollTo(position + running.offset, running.endsAt - performance.now());
  },

  /** The user takes over. */
  _interruptScroll(this: ObjectPageLayout): void {
    const wasHeading = this.getDirectScrollingToSection();
    this._endRunningScroll();
    if (wasHeading) this.lifetime.start("scroll", 0, () => this._syncWithScrollPosition());
  },

  _endRunningScroll(this: ObjectPageLayout): void {
    this.lifetime.cancel("scroll");
    this._oRunningScroll = undefined;
    this.clearDirectScrollingToSection();
  },

  /** Larger screens follow only sections, so there a subsection stands for its section. */
  setDirectScrollingToSection(this: ObjectPageLayout, id: string): void {
    const base = this._oSectionInfo[id]?.sectionReference;
    const followsSections = !this._bMobileScenario || this.getUseIconTabBar();
    this.sDirectSectionId = base && followsSections ? ObjectPageSection._getClosestSection(base).getId() : id;
  },

  getDirectScrollingToSection(this: ObjectPageLayout): string | undefined {
    return this.sDirectSectionId;
  },

  clearDirectScrollingToSection(this: ObjectPageLayout): void {
    this.sDirectSectionId = undefined;
  },

  /** Brings the control that Tab has reached near the top, or the top of the page into view, as far as it stays in sight. */
  onkeyup(this: ObjectPageLayout, event: ControlEvent): void {
    if (event.key !== "Tab" && event.which !== 9) return;
    const control = ElementRegistry.byId(vek.ui.getCore().getCurrentFocusedControlId());
    const focused = document.activeElement as HTMLElement;
    if (!control || !this._oNodes?.sectionsContainer.contains(focused)) return;
    const top = this._getPositionOf(focused);
    const covered = this._getStickyAreaHeight(true) + (this.getDomRef("footerWrapper")?.offsetHeight ?? 0);
    const lowest = top + focused.offsetHeight + 2 * this._iREMSize - (this.iScreenHeight - covered);
    const wanted = this._isFirstSection(control) ? 0 : top - this.iHeaderTitleHeight - this.iAnchorBarHeight;
    this._interruptScroll();
    this._scrollTo(Math.min(Math.max(wanted, lowest), top - this._iOffset), 0);
  },

  /** Whether the control is the first visible section, or lies in it. */
  _isFirstSection(this: ObjectPageLayout, control: { getDomRef(): Element | null }): boolean {
    return this._oFirstVisibleSection?.getDomRef()?.contains(control.getDomRef()) ?? false;
  },
};

export default scrolling;
