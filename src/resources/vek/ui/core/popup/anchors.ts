import dom from "vek.util.dom";

/** In pixels of the page. */
export interface Rect {
  left: number;
  top: number;
  width: number;
  height: number;
}

interface Drawn {
  getDomRef(): Element | null;
  /** Lets a control have popups dock at one of its parts. */
  getPopupAnchorDomRef?(): Element | null;
}

/** What a popup docks at: an element, a node or its id, the visible page, or the place of a pointer event. */
export type Anchor = Drawn | Element | JQuery | string | Document | Window | { pageX: number; pageY: number };

/** Less than this is rounding, and no move. */
const TOLERANCE = 0.5;

/** Finds and measures what popups dock at. */
const anchors = {
  nodeOf(anchor?: Anchor | null): Element | null {
    if (!anchor) return null;
    if (typeof anchor === "string") return dom.domById(anchor);
    // A node that was drawn anew has a successor with its id.
    if (anchor instanceof Element) return anchor.isConnected ? anchor : dom.domById(anchor.id);
    if ("getDomRef" in anchor) return anchor.getPopupAnchorDomRef?.() ?? anchor.getDomRef();
    return "jquery" in anchor ? anchors.nodeOf(anchor[0]) : null;
  },

  /** Null for an anchor that is gone or hidden. */
  rectOf(anchor?: Anchor | null): Rect | null {
    if (anchor === document || anchor === window) return anchors.viewRect();
    if (anchor && typeof anchor === "object" && "pageX" in anchor) {
      return { left: anchor.pageX, top: anchor.pageY, width: 0, height: 0 };
    }
    const node = anchors.nodeOf(anchor);
    if (!node?.getClientRects().length) return null;
    const { left, top, width, height } = node.getBoundingClientRect();
    return { left: left + scrollX, top: top + scrollY, width, height };
  },

  /** What is seen of the page, without scroll bars. */
  viewRect(): Rect {
    const { clientWidth, clientHeight } =
      document.compatMode === "BackCompat" ? document.body : document.documentElement;
    return { left: scrollX, top: scrollY, width: clientWidth, height: clientHeight };
  },

  isSameRect: (first: Rect, second: Rect): boolean =>
    (["left", "top", "width", "height"] as const).every((side) => Math.abs(first[side] - second[side]) <= TOLERANCE),
};

export default anchors;
