import log from "vek.util.log";
import type ObjectPageLayout from "../ObjectPageLayout";
import type ObjectPageSectionBase from "../ObjectPageSectionBase";
import ThrottledTask from "../ThrottledTaskHelper";
import type PageOutline from "./PageOutline";
import type { SectionInfo } from "./PageOutline";
import ReadingPlace from "./ReadingPlace";
import type StickyHeader from "./StickyHeader";

type Heights = Record<
  "iScreenHeight" | "iHeaderContentHeight" | "iAnchorBarHeight" | "iHeaderTitleHeightStickied" | "iScrollTop",
  number
>;

const DOM_CALC_DELAY = 200;

/** Measures where a page's sections lie. Positions are the same whether the header is stuck or not. */
export default class SectionPositions {
  private readonly readingPlace = new ReadingPlace();
  private readonly task: ThrottledTask;
  private pageHeight = 0;
  /** The last scroll top at the last measuring. */
  private end = 0;

  constructor(
    private readonly page: ObjectPageLayout,
    private readonly outline: PageOutline,
    private readonly header: StickyHeader,
  ) {
    this.task = page.lifetime.own(new ThrottledTask(() => this.adjust(), DOM_CALC_DELAY));
  }

  /** Of the whole page, at the last measuring. */
  get screenHeight(): number {
    return this.pageHeight;
  }

  getHeights(): Heights {
    const { content, anchorBar, stuckTitle } = this.header.heights;
    return {
      iScreenHeight: this.pageHeight,
      iHeaderContentHeight: content,
      iAnchorBarHeight: anchorBar,
      iHeaderTitleHeightStickied: stuckTitle,
      iScrollTop: this.page._oScroller?.getScrollTop() ?? 0,
    };
  }

  /** @returns Fulfilled once the pass has run, and rejected if the page could not be measured. */
  request(_event?: unknown, immediate?: boolean, ...rest: unknown[]): Promise<void> {
    if (!immediate) {
      const details = `delayed by ${DOM_CALC_DELAY} ms because of dom modifications`;
      log.debug("ObjectPageLayout :: _requestAdjustLayout", details);
    }
    return this.task.reSchedule(immediate, rest);
  }

  /** Measures anew if the content has shrunk: the browser may have cut the scroll position short. */
  adjustIfShrunk(): void {
    if ((this.page._oScroller?.getMaxScrollTop() ?? 0) < this.end) this.adjust();
  }

  /** Measures anew, and keeps what the user reads where it is. */
  adjust(): boolean {
    const wrapper = this.page._oNodes?.opwrapper;
    const scrolling = this.page._oScrolling;
    if (!wrapper) return false;
    // When the content has shrunk, the browser has already cut the position short.
    const isAtEnd = wrapper.scrollTop >= wrapper.scrollHeight - wrapper.clientHeight - 1;
    const former = isAtEnd ? Math.max(wrapper.scrollTop, scrolling.lastTop) : wrapper.scrollTop;
    if (!this.measure()) return false;
    scrolling.correct(wrapper, this.follow(former, wrapper.clientHeight));
    return true;
  }

  /** After a measuring. @returns The scroll top that shows what the given one showed before. */
  follow(scrollTop: number, viewHeight?: number): number {
    return this.readingPlace.follow(this.outline.info, scrollTop, viewHeight);
  }

  /** Of all entries; sizes the spacer and the scroll bar too. @returns False while the page can't be measured. */
  measure(): boolean {
    const { page, outline } = this;
    if (!page._bDomReady || !page._oNodes || !page._canMeasure()) return false;
    log.debug("ObjectPageLayout :: _updateScreenHeightSectionBasesAndSpacer", "re-evaluating dom positions");
    this.pageHeight = page.getDomRef()?.clientHeight ?? 0;
    const entries = outline.entries.filter((entry) => this.measureEntry(entry));
    const lastEntry = entries.findLast((entry) => page._bMobileScenario || !entry.isSection);
    let [requiresSnap, spacer] = [false, 0];
    if (lastEntry) {
      const last = lastEntry.sectionReference;
      const lastHeight = this.heightFrom(last);
      const subSections = entries.filter((entry) => !entry.isSection);
      close(entries, lastEntry.positionTop + lastHeight, page._bMobileScenario);
      requiresSnap = this.header.isStuck || subSections.length > 1 || this.overflows();
      spacer = this.spacerHeight(last, lastHeight, requiresSnap);
      log.debug(`ObjectPageLayout :: bottom spacer is now ${spacer}px`);
    }
    page._oNodes.spacer.style.height = `${spacer}px`;
    // Where nothing limits its height, the page has grown with the spacer, and would again at each measuring.
    if (spacer && !scrolls(page._oNodes.opwrapper)) page._oNodes.spacer.style.height = "";
    page._updateCustomScrollerHeight(requiresSnap);
    this.end = page._oScroller?.getMaxScrollTop() ?? 0;
    return true;
  }

  /** @returns False for what is not to be seen. */
  private measureEntry(entry: SectionInfo): boolean {
    const base = entry.sectionReference;
    const node = base.getDomRef();
    if (!node || !base._isShown()) return false;
    entry.$dom = base.$();
    if (!node.offsetParent) {
      // In another tab, or in a section that is folded away.
      entry.positionTop = entry.positionTopMobile = entry.positionBottom = 0;
      return false;
    }
    const title = base.getDomRef(entry.isSection ? "header" : "headerTitle");
    const blocks = entry.isSection || title ? null : node.querySelector<HTMLElement>(":scope > .vekUxAPBlockContainer");
    entry.positionTop = this.positionOf(blocks?.offsetParent ? blocks : node);
    entry.positionTopMobile = title ? this.positionOf(title) + title.offsetHeight : entry.positionTop;
    const promoted = "vekUxAPObjectPageSubSectionPromoted";
    if (base.hasStyleClass(promoted) !== !title) base.toggleStyleClass(promoted, !title);
    return true;
  }

  /** The scroll top that brings the node's upper edge under the stuck header. */
  positionOf(node: HTMLElement): number {
    const content = this.page._oNodes?.scroll;
    let top = this.header.moveOnSticking;
    for (let step: Element | null = node; step instanceof HTMLElement && step !== content; step = step.offsetParent) {
      top += step.offsetTop;
    }
    return top;
  }

  /** From the top of the entry to the end of the content. */
  heightFrom(base: ObjectPageSectionBase): number {
    return this.positionOf(this.page._oNodes?.spacer as HTMLElement) - this.outline.info[base.getId()].positionTop;
  }

  /** Whether the content reaches below the page while the header is in its place. */
  overflows(): boolean {
    return (this.page._oNodes?.spacer.offsetTop ?? 0) > this.pageHeight - this.header.heights.title;
  }

  /** Enough to bring the last entry to the upper edge. */
  spacerHeight(_last: ObjectPageSectionBase, lastHeight: number, requiresSnap: boolean): number {
    return requiresSnap ? Math.max(this.pageHeight - this.header.getStickyAreaHeight(true) - lastHeight, 0) : 0;
  }

  /** Of all that scrolls, with the spacer. */
  contentHeight(requiresSnap?: boolean): number {
    const spacer = this.page._oNodes?.spacer as HTMLElement;
    return (requiresSnap ? this.positionOf(spacer) : spacer.offsetTop) + spacer.offsetHeight;
  }
}

const scrolls = ({ scrollHeight, clientHeight }: HTMLElement): boolean => scrollHeight > clientHeight + 1;

/** Each entry ends where the next one begins; on larger screens a section takes in its subsections. */
function close(entries: SectionInfo[], end: number, isMobile: boolean): void {
  let [nextTop, nextSectionTop] = [end, end];
  for (const entry of entries.toReversed()) {
    entry.positionBottom = entry.isSection && !isMobile ? nextSectionTop : nextTop;
    nextTop = entry.positionTop;
    if (entry.isSection) nextSectionTop = nextTop;
  }
}
