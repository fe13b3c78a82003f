import DOMUtil, { type Geometry, type Position } from "../DOMUtil";
import type Overlay from "../Overlay";
import type Cover from "./Cover";

/** Headers and footers that stay in place while the rest of their control scrolls beneath them. */
const FLOATING = ["absolute", "fixed", "sticky"];

interface Placement {
  overlay: Overlay;
  cover: Cover;
  origin: Position | undefined;
}

/**
 * Lays the drawn overlays of a tree over what they cover.
 * @returns Whether there are overlays that should be seen and have not been drawn yet.
 */
export default function layOut(top: Overlay): boolean {
  const placements: Placement[] = [];
  let isIncomplete = false;

  const read = (overlay: Overlay, origin: Position | undefined, outer?: HTMLElement, above: Geometry[] = []) => {
    const cover = overlay._oCover;
    if (!cover) {
      isIncomplete ||= overlay._isToBeDrawn();
      return;
    }
    const geometry = overlay.isVisible() && overlay.getGeometry()?.visible ? overlay.getGeometry() : undefined;
    const inner = cover.read(geometry, outer, above);
    placements.push({ overlay, cover, origin });
    if (!inner) return;
    // A root is measured from the window's corner, all others from the page's.
    const inPage = overlay.isRoot() ? { left: inner.left + scrollX, top: inner.top + scrollY } : inner;
    const children = overlay._getChildOverlays();
    const floating = children.filter((child) => floatsIn(child, geometry?.domRef));
    const boxes = floating.flatMap((child) => child.getGeometry() ?? []);
    for (const child of children) read(child, inPage, geometry?.domRef, floating.includes(child) ? [] : boxes);
  };

  const parent = top._getParentOverlay();
  read(top, originWithin(parent?.getDomRef()), parent?.getAssociatedDomRef());
  for (const { overlay, cover, origin } of placements) {
    cover.write(origin, overlay.getDesignTimeMetadata()?.getCloneDomRef());
  }
  for (const { cover } of placements) cover.copyScrollPosition();
  return isIncomplete;
}

function floatsIn(overlay: Overlay, around?: HTMLElement): boolean {
  let node: HTMLElement | null | undefined = around && overlay._getCoveredNodes()[0];
  while (node && node !== around && !FLOATING.includes(getComputedStyle(node).position)) node = node.parentElement;
  return !!node && node !== around;
}

function originWithin(node?: HTMLElement | null): Position | undefined {
  const position = DOMUtil.getGeometry(node)?.position;
  return node && position ? { left: position.left - node.scrollLeft, top: position.top - node.scrollTop } : undefined;
}
