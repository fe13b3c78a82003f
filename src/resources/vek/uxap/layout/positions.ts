/*
 * Turns the rendered page into scroll positions. A request goes through a throttled task to one
 * pass, which measures each shown entry from the top down, derives the lower ends from the bottom
 * up, and then sizes the spacer and the scroll bar. Only with these numbers renewed can the pass
 * put the reader back at the former place, send a running scroll on to its target and trigger lazy
 * loading. Positions are written into the page's section info, which scrolling and selection read.
 */
import log from "vek.util.log";
import type ObjectPageLayout from "../ObjectPageLayout";
import type ObjectPageSectionBase from "../ObjectPageSectionBase";
import ThrottledTask from "../ThrottledTaskHelper";
import type ReadingPlace from "./ReadingPlace";
import type { SectionInfo } from "./uxRules";

export interface PositionState {
  iScreenHeight: number;
  _oLayoutTask?: ThrottledTask;
  _oReadingPlace: ReadingPlace;
}

type Heights = Record<
  "iScreenHeight" | "iHeaderContentHeight" | "iAnchorBarHeight" | "iHeaderTitleHeightStickied" | "iScrollTop",
  number
>;

const DOM_CALC_DELAY = 200;

/** Measures where a page's sections lie. Positions are the same whether the header is stuck or not. */
const positions = {
  /** @returns Fulfilled once the pass has run, and rejected if the page could not be measured. */
  _requestAdjustLayout(
    this: ObjectPageLayout,
    _event?: unknown,
    immediate?: boolean,
    ...rest: unknown[]
  ): Promise<void> {
    this._oLayoutTask ??= new ThrottledTask(() => this._executeAdjustLayout(), DOM_CALC_DELAY, this);
    if (!immediate) {
      log.debug(
        "ObjectPageLayout :: _requestAdjustLayout",
        `delayed by ${DOM_CALC_DELAY} ms because of dom modifications`,
      );
    }
    return this._oLayoutTask.reSchedule(immediate, rest);
  },

  _executeAdjustLayout(this: ObjectPageLayout): boolean {
    const wrapper = this._oNodes?.opwrapper;
    if (!wrapper) return false;
    // When the content has shrunk, the browser has already cut the position short.
    const isAtEnd = wrapper.scrollTop >= wrapper.scrollHeight - wrapper.clientHeight - 1;
    // If 900 was remembered and the content now ends at 700, the wrapper stands at 700, but 900 is
    // handed on as the place to follow.
    const former = isAtEnd ? Math.max(wrapper.scrollTop, this._iLastScrollTop) : wrapper.scrollTop;
    if (!this._updateScreenHeightSectionBasesAndSpacer()) return false;
    const top = this._oReadingPlace.follow(this._oSectionInfo, former, wrapper.clientHeight);
    if (top !== wrapper.scrollTop) {
      wrapper.scrollTop = top;
      // Read back because the browser clamps what is set. The scroll listener folds an expanded
      // header when the two values differ, so this correction must not look like a user's scroll.
      this._iLastScrollTop = wrapper.scrollTop;
    }
    this._aimRunningScroll();
    if (!this.getDirectScrollingToSection()) this._lazyLoadAt(wrapper.scrollTop, 0);
    return true;
  },

  _updateScreenHeightSectionBasesAndSpacer(this: ObjectPageLayout): boolean {
    if (!this._bDomReady || !this._oNodes || !this._canMeasure()) return false;
    log.debug("ObjectPageLayout :: _updateScreenHeightSectionBasesAndSpacer", "re-evaluating dom positions");
    this.iScreenHeight = this.getDomRef()?.clientHeight ?? 0;
    // The filter does the measuring too: positions are written as a side effect, and only entries
    // that are displayed remain.
    const entries = Object.values(this._oSectionInfo).filter((entry) => measure(this, entry));
    // On larger screens only a subsection can be the last entry. Without one, nothing is closed
    // and the spacer gets no height.
    const last = entries.findLast((entry) => this._bMobileScenario || !entry.isSection)?.sectionReference;
    let [requiresSnap, spacer] = [false, 0];
    if (last) {
      const lastHeight = this._computeLastVisibleHeight(last);
      const subSections = entries.filter((entry) => !entry.isSection);
      close(entries, this._oSectionInfo[last.getId()].positionTop + lastHeight, this._bMobileScenario);
      requiresSnap = this._bStickyAnchorBar || subSections.length > 1 || this._checkContentBottomRequiresSnap(last);
      spacer = this._computeSpacerHeight(last, lastHeight, requiresSnap);
      log.debug(`ObjectPageLayout :: bottom spacer is now ${spacer}px`);
    }
    // Has to come before the scroll bar is updated, as its content size includes the spacer's
    // height.
    this._oNodes.spacer.style.height = `${spacer}px`;
    this._updateCustomScrollerHeight(requiresSnap);
    return true;
  },

  /** The scroll top that brings the node's upper edge under the stuck header. */
  _getPositionOf(this: ObjectPageLayout, node: HTMLElement): number {
    // With the header unstuck, the offsets are converted to those after sticking: with a shift of
    // 20 and an anchor bar of 48, a node at 500 counts as 472.
    let top = this._bStickyAnchorBar || !this._canSnap() ? 0 : this._iSnapShift - this.iAnchorBarHeight;
    for (
      let step: Element | null = node;
      step instanceof HTMLElement && step !== this._oNodes?.scroll;
      step = step.offsetParent
    ) {
      top += step.offsetTop;
    }
    return top;
  },

  /** From the top of the last entry to the end of the content. */
  _computeLastVisibleHeight(this: ObjectPageLayout, last: ObjectPageSectionBase): number {
    return this._getPositionOf(this._oNodes?.spacer as HTMLElement) - this._oSectionInfo[last.getId()].positionTop;
  },

  _checkContentBottomRequiresSnap(this: ObjectPageLayout, _last: ObjectPageSectionBase): boolean {
    // With a screen of 800 and a title bar of 100, content that ends at 701 needs the snap, and
    // content that ends at 700 does not.
    return (this._oNodes?.spacer.offsetTop ?? 0) > this.iScreenHeight - this.iHeaderTitleHeight;
  },

  /** Enough to bring the last entry to the upper edge. */
  _computeSpacerHeight(
    this: ObjectPageLayout,
    _last: ObjectPageSectionBase,
    lastHeight: number,
    requiresSnap: boolean,
  ): number {
    // With a screen of 800, a sticky area of 108 and a last entry of 300, the spacer is 392. From
    // 692 on, the entry fills the space itself.
    return requiresSnap ? Math.max(this.iScreenHeight - this._getStickyAreaHeight(true) - lastHeight, 0) : 0;
  },

  _getStickyAreaHeight(this: ObjectPageLayout, requiresSnap?: boolean): number {
    if (!requiresSnap || !this._canSnap()) return this.iHeaderTitleHeight;
    return this.iHeaderTitleHeightStickied + this.iAnchorBarHeight;
  },

  _getHeightRelatedParameters(this: ObjectPageLayout): Heights {
    const { iScreenHeight, iHeaderContentHeight, iAnchorBarHeight, iHeaderTitleHeightStickied } = this;
    const iScrollTop = this._oScroller?.getScrollTop() ?? 0;
    return { iScreenHeight, iHeaderContentHeight, iAnchorBarHeight, iHeaderTitleHeightStickied, iScrollTop };
  },
};

/** @returns False for what is not to be seen. */
function measure(page: ObjectPageLayout, entry: SectionInfo): boolean {
  const base = entry.sectionReference;
  const node = base.getDomRef();
  if (!node || !base._isShown()) return false;
  entry.$dom = base.$();
  // With top and bottom both 0 the entry has no extent, so the search for the current section
  // passes it over.
  if (!node.offsetParent) {
    // In another tab, or in a section that is folded away.
    entry.positionTop = entry.positionTopMobile = entry.positionBottom = 0;
    return false;
  }
  const title = base.getDomRef(entry.isSection ? "header" : "headerTitle");
  // A subsection without a title begins at its blocks, provided that they are displayed; otherwise
  // its own node counts.
  const blocks = entry.isSection || title ? null : node.querySelector<HTMLElement>(":scope > .vekUxAPBlockContainer");
  entry.positionTop = page._getPositionOf(blocks?.offsetParent ? blocks : node);
  entry.positionTopMobile = title ? page._getPositionOf(title) + title.offsetHeight : entry.positionTop;
  const promoted = "vekUxAPObjectPageSubSectionPromoted";
  if (base.hasStyleClass(promoted) !== !title) base.toggleStyleClass(promoted, !title);
  return true;
}

/** Each entry ends where the next one begins; on larger screens a section takes in its subsections. */
function close(entries: SectionInfo[], end: number, isMobile: boolean): void {
  let [nextTop, nextSectionTop] = [end, end];
  for (const entry of entries.toReversed()) {
    // Take section A at 0 with subsections at 40 and 300, and section B at 600. The subsections
    // end at 300 and 600. A ends at 600 on larger screens, but at 40 on phones, where its first
    // subsection takes over.
    entry.positionBottom = entry.isSection && !isMobile ? nextSectionTop : nextTop;
    nextTop = entry.positionTop;
    if (entry.isSection) nextSectionTop = nextTop;
  }
}

export default positions;
