/*
 * Couples a separate scroll bar with the page's scrolling wrapper, in both directions: using the
 * bar moves the content, and scrolling the content moves the bar. The layout pass sets its size
 * and visibility, which in turn decide how much room the header leaves at the side. Until the bar
 * has been created, updates to it do nothing.
 */
import Configuration from "vek/ui/core/Configuration";
import ScrollBar from "vek/ui/core/ScrollBar";
import type ObjectPageLayout from "../ObjectPageLayout";

export interface ShiftOffset {
  /** The side on which the scroll bar stands. */
  sStyleAttribute: "left" | "right";
  iMarginalsOffset: number;
}

const barOf = (page: ObjectPageLayout) => page.getAggregation<ScrollBar | null>("_customScrollBar");

/** On desktops the scroll bar runs along the whole page, so that it keeps its length when the header sticks. */
const scrollBar = {
  _getCustomScrollBar(this: ObjectPageLayout): ScrollBar {
    if (!barOf(this)) {
      const bar = new ScrollBar(`${this.getId()}-vertSB`, { visible: false });
      bar.attachScroll((event) => {
        // A scroll still under way to a section would pull against the user's hand.
        this._interruptScroll();
        this._scrollTo(event.getParameter("newScrollPos"), 0);
      });
      this.setAggregation("_customScrollBar", bar.addStyleClass("vekUxAPObjectPageCustomScroller"), true);
    }
    return barOf(this) as ScrollBar;
  },

  onWrapperScroll(this: ObjectPageLayout): void {
    barOf(this)?.setScrollPosition(Math.round(this._oNodes?.opwrapper.scrollTop ?? 0));
  },

  _updateCustomScrollerHeight(this: ObjectPageLayout, requiresSnap?: boolean): void {
    const bar = barOf(this);
    if (!bar) return;
    const size = this._computeScrollableContentSize(requiresSnap) + this._getStickyAreaHeight(requiresSnap);
    // One pixel of excess is tolerated: on a screen of 800, a size of 801 shows no bar.
    const isNeeded = size > this.iScreenHeight + 1;
    bar.setContentSize(`${size}px`);
    // The header's offset depends only on whether the bar is visible, so it is shifted again just
    // when that changes.
    if (isNeeded === bar.getVisible()) return;
    bar.setVisible(isNeeded);
    this.getHeaderTitle()?._shiftHeaderTitle();
  },

  _computeScrollableContentSize(this: ObjectPageLayout, requiresSnap?: boolean): number {
    const spacer = this._oNodes?.spacer as HTMLElement;
    // When snapping, the end is taken as it lies with the header stuck.
    return (requiresSnap ? this._getPositionOf(spacer) : spacer.offsetTop) + spacer.offsetHeight;
  },

  _calculateShiftOffset(this: ObjectPageLayout): ShiftOffset {
    return {
      sStyleAttribute: Configuration.current.getRTL() ? "left" : "right",
      iMarginalsOffset: barOf(this)?.getVisible() ? this._iScrollBarWidth : 0,
    };
  },

  /** Keeps the navigation bar from under the scroll bar. All else has the page's margin there. */
  _shiftHeader(this: ObjectPageLayout, side: string, width: string): void {
    const navigation = this._oNodes?.headerTitle.querySelector<HTMLElement>(".vekUxAPObjectPageHeaderNavigation");
    navigation?.style.setProperty(`padding-${side}`, width);
  },
};

export default scrollBar;
