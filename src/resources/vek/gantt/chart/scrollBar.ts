import scrollPosition from "./scrollPosition";

export type Direction = "vertical" | "horizontal";

/** Moves the scroll bars of a table on behalf of what lies over it. */
const scrollBar = {
  positionOf: (bar: Element, direction: Direction): number =>
    direction === "vertical" ? bar.scrollTop : scrollPosition.get(bar),

  /**
   * At the upper and the lower end the event is left to the page, which can scroll instead. Sideways it would have the
   * browser go back to the page before.
   */
  moveTo(bar: Element, direction: Direction, target: number, event: Event): void {
    const range = direction === "vertical" ? bar.scrollHeight - bar.clientHeight : scrollPosition.rangeOf(bar);
    if (direction === "horizontal" || (target > 0 && target < range - 1)) {
      if (event.cancelable) event.preventDefault();
      event.stopPropagation();
    }
    if (direction === "vertical") bar.scrollTop = target;
    else scrollPosition.set(bar, target);
  },

  /** Shift turns the wheel sideways; a touch pad can move that way by itself. @returns The direction and the pixels. */
  readWheel({ deltaX, deltaY, deltaMode, shiftKey }: WheelEvent): [Direction, number] {
    const unit = deltaMode === WheelEvent.DOM_DELTA_PIXEL ? 1 : 32;
    const isSideways = shiftKey || Math.abs(deltaX) > Math.abs(deltaY);
    return isSideways ? ["horizontal", (deltaX || deltaY) * unit] : ["vertical", deltaY * unit];
  },
};

export default scrollBar;
