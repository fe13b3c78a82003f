import Configuration from "vek/ui/core/Configuration";
import ScrollBar from "vek/ui/core/ScrollBar";
import type ObjectPageLayout from "../ObjectPageLayout";

export interface ShiftOffset {
  /** The side on which the scroll bar stands. */
  sStyleAttribute: "left" | "right";
  iMarginalsOffset: number;
}

/** On desktops the scroll bar runs along the whole page, so that it keeps its length when the header sticks. */
export default class PageScrollBar {
  private readonly width = document.body ? ScrollBar.getThickness() : 0;

  constructor(private readonly page: ObjectPageLayout) {}

  private get bar(): ScrollBar | null {
    return this.page.getAggregation<ScrollBar | null>("_customScrollBar");
  }

  /** Makes it on first use. */
  getControl(): ScrollBar {
    const { page } = this;
    if (this.bar) return this.bar;
    const bar = new ScrollBar(`${page.getId()}-vertSB`, { visible: false });
    bar.attachScroll((event) => page._oScrolling.takeOver(event.getParameter("newScrollPos")));
    page.setAggregation("_customScrollBar", bar.addStyleClass("vekUxAPObjectPageCustomScroller"), true);
    return bar;
  }

  follow(): void {
    this.bar?.setScrollPosition(Math.round(this.page._oNodes?.opwrapper.scrollTop ?? 0));
  }

  resize(requiresSnap?: boolean): void {
    const { bar, page } = this;
    if (!bar) return;
    const size = page._computeScrollableContentSize(requiresSnap) + page._getStickyAreaHeight(requiresSnap);
    const isNeeded = size > page._oPositions.screenHeight + 1;
    bar.setContentSize(`${size}px`);
    if (isNeeded === bar.getVisible()) return;
    bar.setVisible(isNeeded);
    page.getHeaderTitle()?._shiftHeaderTitle();
  }

  getShiftOffset(): ShiftOffset {
    return {
      sStyleAttribute: Configuration.current.getRTL() ? "left" : "right",
      iMarginalsOffset: this.bar?.getVisible() ? this.width : 0,
    };
  }

  /** Keeps the navigation bar from under the scroll bar. All else has the page's margin there. */
  shiftHeader(side: string, width: string): void {
    const navigation = this.page._oNodes?.headerTitle.querySelector<HTMLElement>(".vekUxAPObjectPageHeaderNavigation");
    navigation?.style.setProperty(`padding-${side}`, width);
  }
}
