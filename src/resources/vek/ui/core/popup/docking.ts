import Configuration from "../Configuration";
import anchors, { type Anchor, type Rect } from "./anchors";

export interface Position {
  /** The popup's own dock point, such as "begin top". */
  my: string;
  /** The anchor's dock point, where each word may carry pixels ("begin bottom-4"); or else CSS values to take as they are. */
  at: string | { left?: string | number; top?: string | number };
  of: Anchor;
  /** Pixels to the right and down: "0 4". */
  offset: string;
  /** What happens at the window's edge: "flip", "fit", "flipfit" or "none"; two words for the two axes. */
  collision: string;
}

/** One axis of a docking. Shares run from 0 at the left or top to 1 at the other end. */
interface Axis {
  size: number;
  ownShare: number;
  anchorStart: number;
  anchorSize: number;
  anchorShare: number;
  offset: number;
  viewStart: number;
  viewSize: number;
  collision: string;
}

const SHARES: Record<string, number> = { left: 0, top: 0, center: 0.5, right: 1, bottom: 1 };

/** Brings a point of a popup to a point of its anchor. */
const docking = {
  /** Further names for collision rules, which controls register. */
  namedRules: new Map<string, string>(),

  dock(node: HTMLElement, { my, at, of, offset, collision }: Position): void {
    if (getComputedStyle(node).position !== "fixed") node.style.position = "absolute";
    if (typeof at === "object") {
      const length = (value: string | number = "") => (typeof value === "number" ? `${value}px` : value);
      Object.assign(node.style, { left: length(at.left), top: length(at.top) });
      return;
    }
    const view = anchors.viewRect();
    const anchor = anchors.rectOf(of) ?? view;
    // At the window's edge it takes the width that it wants.
    docking.moveTo(node, view);
    const [own, other] = [readPoint(my), readPoint(at)];
    const offsets = offset.trim().split(/\s+/);
    const collisions = collision.split(" ").map((rule) => docking.namedRules.get(rule) ?? rule);
    const along = (axis: 0 | 1, start: "left" | "top", extent: "width" | "height", size: number) =>
      place({
        size,
        ownShare: own[axis].share,
        anchorStart: anchor[start],
        anchorSize: anchor[extent],
        anchorShare: other[axis].share,
        offset: own[axis].pixels + other[axis].pixels + (Number.parseFloat(offsets[axis] ?? offsets[0]) || 0),
        viewStart: view[start],
        viewSize: view[extent],
        collision: (collisions[axis] ?? collisions[0]).toLowerCase(),
      });
    docking.moveTo(node, {
      left: along(0, "left", "width", node.offsetWidth),
      top: along(1, "top", "height", node.offsetHeight),
    });
  },

  /** Puts the node's upper left corner at a point of the page. */
  moveTo(node: HTMLElement, { left, top }: Pick<Rect, "left" | "top">): void {
    const origin = originOf(node);
    Object.assign(node.style, {
      left: `${Math.round(left - origin.left)}px`,
      top: `${Math.round(top - origin.top)}px`,
      right: "auto",
    });
  },
};

function readPoint(point: string): { share: number; pixels: number }[] {
  const words = point.trim().split(/\s+/);
  if (words.length === 1) words[/^(top|bottom)/.test(point) ? "unshift" : "push"]("center");
  const begin = Configuration.current.getRTL() ? 1 : 0;
  const shares: Record<string, number> = { ...SHARES, begin, end: 1 - begin };
  return words.map((word) => {
    const [, name = "", pixels] = /^([a-z]+)([+-][\d.]+)?/.exec(word) ?? [];
    return { share: shares[name] ?? 0.5, pixels: Number(pixels ?? 0) };
  });
}

function place(axis: Axis): number {
  const { size, ownShare, anchorStart, anchorSize, anchorShare, offset, viewStart, viewSize, collision } = axis;
  const lastStart = viewStart + viewSize - size;
  const overflowAt = (start: number) => Math.max(viewStart - start, 0) + Math.max(start - lastStart, 0);
  let start = anchorStart + anchorSize * anchorShare - size * ownShare + offset;
  if (collision.includes("flip")) {
    const mirrored = anchorStart + anchorSize * (1 - anchorShare) - size * (1 - ownShare) - offset;
    if (overflowAt(mirrored) < overflowAt(start)) start = mirrored;
  }
  return collision.includes("fit") ? Math.max(Math.min(start, lastStart), viewStart) : start;
}

/** The point of the page that the node's `left` and `top` count from. */
function originOf(node: HTMLElement): Pick<Rect, "left" | "top"> {
  if (getComputedStyle(node).position === "fixed") return anchors.viewRect();
  const parent = node.offsetParent;
  const box = parent && getComputedStyle(parent).position !== "static" && anchors.rectOf(parent);
  if (!box) return { left: 0, top: 0 };
  return { left: box.left + parent.clientLeft - parent.scrollLeft, top: box.top + parent.clientTop - parent.scrollTop };
}

export default docking;
