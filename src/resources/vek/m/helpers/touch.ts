/*
 * Both functions take a touch list as events carry it, array or not, and treat a missing one as
 * empty.
 */
import dom from "vek.util.dom";
import type { TouchPoint } from "vek.util.events";

/** Questions about the fingers of a touch event. */
export default {
  find(touches: ArrayLike<TouchPoint> | undefined, wanted: number | TouchPoint): TouchPoint | undefined {
    const identifier = typeof wanted === "number" ? wanted : wanted?.identifier;
    return Array.from(touches ?? []).find((touch) => touch.identifier === identifier);
  },

  // A touch keeps the target it began on, so a finger that has since slid out of the container
  // still counts.
  countContained(touches: ArrayLike<TouchPoint> | undefined, container: Element | string | null): number {
    const node = typeof container === "string" ? dom.domById(container) : container;
    return Array.from(touches ?? []).filter((touch) => dom.containsOrEquals(node, touch.target)).length;
  },
};
