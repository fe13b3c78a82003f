import Configuration from "vek/ui/core/Configuration";
import Device from "vek/ui/Device";
import ImageHelper, { type Picture } from "../helpers/ImageHelper";
import type IconTabFilter from "../IconTabFilter";
import type IconTabHeader from "../IconTabHeader";

/** The pixels at each end of the strip over which it fades. */
const FADE = 12;
const SCROLL_TIME = 500;

/** Back and forward follow the reading direction, in which a right-to-left page counts downwards. */
const forward = () => (Configuration.current.getRTL() ? -1 : 1);

/** How a header moves tabs that do not fit. */
const tabScrolling = {
  _getScrollingArrow(this: IconTabHeader, side: "left" | "right"): Picture {
    const name = side === "left" ? "Left" : "Right";
    const style = `vekMITBArrowScroll${name}`;
    this[`_oArrow${name}`] ??= ImageHelper.getImageControl(
      `${this.getId()}-arrowScroll${name}`,
      null,
      this,
      { src: `vek-icon://slim-arrow-${side}`, useIconTooltip: false },
      ["vekMITBArrowScroll", this._isTextOnly() ? `${style}TextOnly` : style, this._isInLine() ? `${style}InLine` : ""],
    );
    return this[`_oArrow${name}`] as Picture;
  },

  /** The pixels of the strip that are out of sight. */
  _getScrollRange(this: IconTabHeader): number {
    const container = this.getDomRef("scrollContainer");
    return container ? container.scrollWidth - container.clientWidth : 0;
  },

  _checkScrolling(this: IconTabHeader): boolean {
    this._scrollable = this._getScrollRange() > 0;
    switchClass(this, "vekMITBScrollable", "vekMITBNotScrollable", this._scrollable);
    return this._scrollable;
  },

  _checkOverflow(this: IconTabHeader): void {
    const isScrollable = this._checkScrolling();
    const position = Math.abs(this._oScroller.getScrollLeft());
    this._bPreviousScrollBack = isScrollable && position > 0;
    this._bPreviousScrollForward = isScrollable && Math.ceil(position) < this._getScrollRange();
    if (!isScrollable) return;
    switchClass(this, "vekMITBScrollBack", "vekMITBNoScrollBack", this._bPreviousScrollBack);
    switchClass(this, "vekMITBScrollForward", "vekMITBNoScrollForward", this._bPreviousScrollForward);
  },

  /** On touch devices the arrows only hint that there is more. */
  _scrollByArrow(this: IconTabHeader, direction: 1 | -1): void {
    if (!Device.system.desktop) return;
    const { SCROLL_STEP } = vek.ui.requireSync<typeof IconTabHeader>("vek/m/IconTabHeader");
    const position = Math.abs(this._oScroller.getScrollLeft()) + direction * SCROLL_STEP;
    scrollSoon(this, forward() * Math.min(Math.max(position, 0), this._getScrollRange()), SCROLL_TIME);
  },

  _scrollIntoView<This>(this: This, item: IconTabFilter | undefined, duration = SCROLL_TIME): This {
    const header = this as IconTabHeader;
    const tab = item?.getDomRef()?.getBoundingClientRect();
    const view = header.getDomRef("scrollContainer")?.getBoundingClientRect();
    header._scrollAfterRendering = !tab || !view?.width;
    if (!tab || !view?.width) return this;
    const [left, right] = [view.left + FADE, view.right - FADE];
    const distance = tab.left < left ? tab.left - left : Math.max(tab.right - right, 0);
    if (distance) scrollSoon(header, header._oScroller.getScrollLeft() + distance, duration);
    return this;
  },
};

function scrollSoon(header: IconTabHeader, target: number, duration: number): void {
  header.lifetime.start("scroll", 0, () => header._oScroller.scrollTo(target, 0, duration));
}

function switchClass(header: IconTabHeader, on: string, off: string, isOn: boolean): void {
  header.$().toggleClass(on, isOn).toggleClass(off, !isOn);
}

export default tabScrolling;
