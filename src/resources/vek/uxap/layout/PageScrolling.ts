import ElementRegistry from "vek/ui/core/ElementRegistry";
import type { ControlEvent } from "vek.util.events";
import log from "vek.util.log";
import type ObjectPageLayout from "../ObjectPageLayout";
import ObjectPageSection from "../ObjectPageSection";
import ObjectPageSectionBase from "../ObjectPageSectionBase";
import type CurrentSection from "./CurrentSection";
import type PageOutline from "./PageOutline";
import type SectionPositions from "./SectionPositions";
import type StickyHeader from "./StickyHeader";

const RULE = "----------------------------------------";
const SCROLL_KEYS = ["PageUp", "PageDown", "Home", "End", "ArrowUp", "ArrowDown", " "];

/** Moves a page to its sections, and follows the user's scrolling. */
export default class PageScrolling {
  private readonly rem = Number.parseInt(getComputedStyle(document.body ?? document.documentElement).fontSize, 10);
  private top = 0;
  /** The scroll top from before the drawing. */
  private storedTop = 0;
  /** Until its target stands there with all that it loads. Without a position it waits for the drawing. */
  private running?: { base: ObjectPageSectionBase; position?: number; offset: number; endsAt: number };
  /** Where the page stands while the target loads. */
  private restingTop?: number;
  /** Where a press on an anchor leads. The sections on the way are neither selected nor loaded. */
  private directTarget?: string;
  /** Was asked for while the page was out of view. */
  private waiting?: () => void;

  constructor(
    private readonly page: ObjectPageLayout,
    private readonly outline: PageOutline,
    private readonly header: StickyHeader,
    private readonly positions: SectionPositions,
    private readonly current: CurrentSection,
  ) {}

  /** The scroll top that the page has followed last. */
  get lastTop(): number {
    return this.top;
  }

  get isWaiting(): boolean {
    return this.waiting !== undefined;
  }

  listen(wrapper: HTMLElement, title: HTMLElement): void {
    const drawing = this.page.lifetime.renew("scrolling");
    const options = { passive: true };
    const onScroll = () => {
      if (!this.page._bDomReady) return;
      this.positions.adjustIfShrunk();
      // Moved by the user, in whatever way.
      if (this.restingTop !== undefined && Math.abs(wrapper.scrollTop - this.restingTop) > 1) this.end();
      if (wrapper.scrollTop !== this.top) this.header.setExpanded(false);
      this.sync();
    };
    drawing.listen(wrapper, "scroll", onScroll, options);
    for (const type of ["wheel", "touchstart"]) drawing.listen(wrapper, type, () => this.interrupt(), options);
    const onKey = ({ key, defaultPrevented }: KeyboardEvent) => {
      if (this.running && !defaultPrevented && SCROLL_KEYS.includes(key)) this.takeOver(wrapper.scrollTop);
    };
    drawing.listen(wrapper, "keydown", onKey);
    // The anchor bar may stick while the pointer is on it; the wheel goes on working there.
    const onWheel = (event: WheelEvent) => {
      if (event.ctrlKey || Math.abs(event.deltaY) <= Math.abs(event.deltaX)) return;
      this.takeOver(wrapper.scrollTop + event.deltaY * (event.deltaMode ? this.rem : 1));
    };
    drawing.listen(title, "wheel", onWheel, options);
  }

  storePosition(): void {
    this.storedTop = this.page._oScroller?.getScrollTop() ?? 0;
  }

  /** The nodes that were scrolling are about to go. */
  suspend(): void {
    if (this.running) this.running.position = undefined;
  }

  /** Once the new nodes have been measured. */
  restorePosition(): void {
    this.page._oScroller?.scrollTo(0, this.positions.follow(this.storedTop));
    this.aim();
    this.sync();
  }

  /** The sections have moved, and this scroll top makes up for it. */
  correct(wrapper: HTMLElement, top: number): void {
    if (top !== wrapper.scrollTop) {
      wrapper.scrollTop = top;
      this.top = wrapper.scrollTop;
    }
    this.aim();
    if (!this.directTarget) this.lazyLoadAt(wrapper.scrollTop, 0);
  }

  /** Brings scroll bar, header and current section in line with the scroll position. */
  sync(): void {
    const { page } = this;
    if (!page._oNodes || !page._canMeasure()) return;
    page.onWrapperScroll();
    if (!this.header.isExpanded) this.onScroll({ target: page._oNodes.opwrapper, timeStamp: Date.now() });
  }

  onScroll(event: { target: { scrollTop: number }; timeStamp?: number }): void {
    const { page, current } = this;
    const scrollTop = Math.max(event.target.scrollTop, 0);
    this.top = scrollTop;
    this.header.onScroll(scrollTop);
    log.debug(`ObjectPageLayout :: lazy loading : Scrolling at ${scrollTop}`, RULE);

    const closest = current.findAt(scrollTop);
    if (closest) {
      if (!current.is(closest)) log.debug(`ObjectPageLayout :: closest id ${closest}`, RULE);
      if (this.directTarget && this.directTarget !== closest) return;
      // What loads above the target may still push it away.
      if (!this.running) this.clearDirectTarget();
      current.set(closest);
    }
    this.lazyLoadAt(scrollTop, event.timeStamp);
    const showsTitleInContent = page.getShowHeaderContent() && page.getShowTitleInHeaderContent();
    if (showsTitleInContent && page.getHeaderTitle()?.getShowTitleSelector()) {
      page._oNodes?.scroll.style.setProperty("z-index", scrollTop === 0 ? "1000" : "0");
    }
  }

  private lazyLoadAt(scrollTop: number, timeStamp?: number): void {
    if (!this.page.getEnableLazyLoading()) return;
    const pageHeight = this.positions.screenHeight - this.header.getStickyAreaHeight(this.header.isStuck);
    this.page._oLazyLoading.lazyLoadDuringScroll(scrollTop, timeStamp, pageHeight);
  }

  /**
   * @param id Of a section or subsection.
   * @param duration In milliseconds.
   * @param offset In pixels, added to the position.
   * @param isTabClicked The user has picked the tab: `navigate` is fired.
   */
  toSection(id: string, duration?: number | null, offset?: number | null, isTabClicked?: boolean): void {
    const { page } = this;
    const base = this.findTarget(id);
    if (!base) return;
    if (page.getUseIconTabBar()) this.current.setTab(base);
    if (isTabClicked) page.fireNavigate({ section: ObjectPageSection._getClosestSection(base) });
    // A handler may have changed the page.
    if (page.bIsDestroyed || !this.outline.isListed(base)) return;
    this.waiting = page._canMeasure() ? undefined : () => page.scrollToSection(id, 0, offset);
    if (this.waiting) return;
    this.header.setExpanded(false);
    base._expandSection();
    this.positions.request(null, true);
    if (this.running?.base !== base) this.start(base, this.durationFor(duration, base), offset ?? 0);
  }

  private findTarget(id: string): ObjectPageSectionBase | undefined {
    const { page } = this;
    if (!page.getDomRef()) {
      log.warning("scrollToSection can only be used after the ObjectPage is rendered", undefined, String(page));
      return undefined;
    }
    if (page._bIsBeingDestroyed) {
      log.debug("ObjectPageLayout :: scrollToSection", "scrolling canceled as page is being destroyed");
      return undefined;
    }
    const base = ElementRegistry.byId(id);
    // The section may have been added or shown just now.
    this.outline.refreshIfOutdated();
    if (base instanceof ObjectPageSectionBase) {
      if (!base.getDomRef()?.offsetParent && page._sPending) page.rerender();
      if (this.outline.isListed(base)) return base;
    }
    log.warning(`ObjectPageLayout :: scrollToSection finds no visible section ${id}`);
    return undefined;
  }

  private start(base: ObjectPageSectionBase, time: number, offset: number): void {
    const position = this.positionFor(base);
    const target = this.directTarget;
    if (target !== base.getId() && target !== base.getParent()?.getId()) this.clearDirectTarget();
    this.running = { base, position, offset, endsAt: performance.now() + time };
    if (this.directTarget) this.page._oLazyLoading._pause();
    this.current.preload(base);
    this.page.getHeaderTitle()?._shiftHeaderTitle();
    this.to(position + offset, time);
    this.restingTop = time > 0 ? undefined : this.page._oScroller?.getScrollTop();
    this.awaitArrival();
  }

  /** Frames may be slow, and what the target loads may be drawn late. */
  private awaitArrival(): void {
    this.page.lifetime.frame("scroll", () => {
      const { running } = this;
      // Once the page can be measured again, the aiming goes on.
      if (!running || !this.page._bDomReady || !this.page._canMeasure()) return;
      const isOnTheWay = performance.now() < running.endsAt;
      if (!isOnTheWay) {
        this.positions.adjust();
        this.rest();
      }
      if (isOnTheWay || this.current.isLoading(running.base)) {
        this.awaitArrival();
        return;
      }
      this.end();
      this.sync();
    });
  }

  private rest(): void {
    const { running } = this;
    if (!running || !this.outline.isListed(running.base)) return;
    this.to(this.positionFor(running.base) + running.offset, 0);
    this.restingTop = this.page._oScroller?.getScrollTop();
  }

  /** Carries out the scroll that has waited for the page to come into view. */
  catchUp(): void {
    const scroll = this.waiting;
    this.waiting = undefined;
    scroll?.();
  }

  durationFor(duration: number | null | undefined, base: ObjectPageSectionBase): number {
    if (this.isTab(base)) return 0;
    return typeof duration === "number" && duration >= 0 ? duration : this.page._iScrollToSectionDuration;
  }

  positionFor(base: ObjectPageSectionBase): number {
    const { positionTop } = this.outline.info[base.getId()];
    // Changing the tab leaves the header as it is.
    return this.isTab(base) ? Math.min(this.top, positionTop) : positionTop;
  }

  private isTab(base: ObjectPageSectionBase): boolean {
    return this.page.getUseIconTabBar() && base instanceof ObjectPageSection;
  }

  to(position: number, duration: number): void {
    this.page._oScroller?.scrollTo(0, position, duration);
  }

  /** The target moves when something above it is loaded meanwhile, or the page is drawn anew. */
  private aim(): void {
    const { running } = this;
    if (!running) return;
    if (!this.page.lifetime.isPending("scroll")) this.awaitArrival();
    if (!this.outline.isListed(running.base)) return;
    const position = this.positionFor(running.base);
    if (this.restingTop !== undefined) this.rest();
    if (position === running.position) return;
    running.position = position;
    if (this.restingTop === undefined) this.to(position + running.offset, running.endsAt - performance.now());
  }

  /** The user moves the page there, whatever it was heading for. */
  takeOver(position: number): void {
    this.interrupt();
    this.to(position, 0);
  }

  private interrupt(): void {
    const wasHeading = this.directTarget;
    this.end();
    if (wasHeading) this.page.lifetime.start("scroll", 0, () => this.sync());
  }

  private end(): void {
    this.page.lifetime.cancel("scroll");
    this.running = this.restingTop = undefined;
    this.clearDirectTarget();
  }

  /** Larger screens follow only sections, so there a subsection stands for its section. */
  setDirectTarget(id: string): void {
    const base = this.outline.info[id]?.sectionReference;
    const followsSections = !this.page._bMobileScenario || this.page.getUseIconTabBar();
    this.directTarget = base && followsSections ? ObjectPageSection._getClosestSection(base).getId() : id;
  }

  getDirectTarget(): string | undefined {
    return this.directTarget;
  }

  clearDirectTarget(): void {
    this.directTarget = undefined;
  }

  /** Brings the control that Tab has reached near the top, or the top of the page into view, as far as it stays in sight. */
  onkeyup(event: ControlEvent): void {
    if (event.key !== "Tab" && event.which !== 9) return;
    const { page, header, positions, rem } = this;
    const control = ElementRegistry.byId(vek.ui.getCore().getCurrentFocusedControlId());
    const focused = document.activeElement as HTMLElement;
    if (!control || !page._oNodes?.sectionsContainer.contains(focused)) return;
    const top = positions.positionOf(focused);
    const covered = header.getStickyAreaHeight(true) + (page.getDomRef("footerWrapper")?.offsetHeight ?? 0);
    const lowest = top + focused.offsetHeight + 2 * rem - (positions.screenHeight - covered);
    const wanted = this.outline.isInFirstSection(control) ? 0 : top - header.heights.title - header.heights.anchorBar;
    this.takeOver(Math.min(Math.max(wanted, lowest), top - Math.trunc(rem / 4)));
  }
}
