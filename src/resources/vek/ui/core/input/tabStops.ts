import dom from "vek.util.dom";

/** The empty tab stops at a popup's start and end, which hand the focus round. */
const GUARDS = "[id$='-firstfe'], [id$='-lastfe']";

/** What users reach by the Tab key. */
const tabStops = {
  has: (node: Element): boolean => dom.isTabbable(node) && !node.matches(GUARDS),

  within: (area?: Element | null): HTMLElement[] => dom.tabbables(area).filter((stop) => !stop.matches(GUARDS)),
};

export default tabStops;
