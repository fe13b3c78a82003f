import isRTL from "../misc/isRTL";

const rangeOf = (node: Element) => node.scrollWidth - node.clientWidth;

/** Horizontal positions counted from the left end, also where the browser counts from the right. */
const scrollPosition = {
  rangeOf,

  get: (node: Element): number => node.scrollLeft + (isRTL() ? rangeOf(node) : 0),

  set(node: Element, position: number): void {
    if (Math.abs(scrollPosition.get(node) - position) >= 0.5)
      node.scrollLeft = position - (isRTL() ? rangeOf(node) : 0);
  },
};

export default scrollPosition;
