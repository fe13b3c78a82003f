import type { Scroll } from "../layout/types";
import type ScrollState from "../model/ScrollState";
import createNode from "./createNode";

const LEAST_THUMB = 44;

/** The scroll bar of a chart. */
export default class ScrollLane {
  readonly thumb = createNode("div", "vekVizScrollThumb");
  readonly node = Object.assign(createNode("div", "vekVizScroll", this.thumb), { hidden: true, role: "scrollbar" });
  /** The lengths of the thumb and of its way. */
  private lengths = { thumb: 0, way: 0 };

  draw(scroll: Scroll | undefined, state: ScrollState): void {
    const { node, thumb } = this;
    node.hidden = !scroll;
    if (!scroll) return;
    const { box, isVertical } = scroll;
    const length = isVertical ? box.height : box.width;
    const size = Math.min(length * 0.9, Math.max(LEAST_THUMB, length * state.visibleShare));
    this.lengths = { thumb: size, way: length - size };
    node.classList.toggle("vekVizScrollUpright", isVertical);
    node.ariaOrientation = isVertical ? "vertical" : "horizontal";
    node.ariaValueNow = String(Math.round(state.travel * 100));
    node.style.cssText = `inset-inline-start:${box.x}px;top:${box.y}px;width:${box.width}px;height:${box.height}px`;
    const start = state.travel * this.lengths.way;
    thumb.style.cssText = isVertical
      ? `top:${start}px;height:${size}px`
      : `inset-inline-start:${start}px;width:${size}px`;
  }

  /**
   * Starts a drag: the thumb is held where it was pressed, or by its middle if the press is beside it.
   * @returns The function that gives the thumb's travel for a place along the lane.
   */
  grab(at: number, travel: number): (at: number) => number {
    const { thumb, way } = this.lengths;
    const within = at - travel * way;
    const held = within >= 0 && within <= thumb ? within : thumb / 2;
    return (now) => (now - held) / way;
  }
}
