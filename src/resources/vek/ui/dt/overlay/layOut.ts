import DOMUtil, { type Position } from "../DOMUtil";
import type Overlay from "../Overlay";
import type Cover from "./Cover";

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

  const read = (overlay: Overlay, origin: Position | undefined, outer?: HTMLElement) => {
    const cover = overlay._oCover;
    if (!cover) {
      isIncomplete ||= overlay._isToBeDrawn();
      return;
    }
    const geometry = overlay.isVisible() && overlay.getGeometry()?.visible ? overlay.getGeometry() : undefined;
    const inner = cover.read(geometry, outer);
    placements.push({ overlay, cover, origin });
    if (!inner) return;
    // A root is measured from the window's corner, all others from the page's.
    const inPage = overlay.isRoot() ? { left: inner.left + scrollX, top: inner.top + scrollY } : inner;
    for (const child of overlay._getChildOverlays()) read(child, inPage, geometry?.domRef);
  };

  const parent = top._getParentOverlay();
  read(top, originWithin(parent?.getDomRef()), parent?.getAssociatedDomRef());
  for (const { overlay, cover, origin } of placements) {
    cover.write(origin, overlay.getDesignTimeMetadata()?.getCloneDomRef());
  }
  for (const { cover } of placements) cover.copyScrollPosition();
  return isIncomplete;
}

function originWithin(node?: HTMLElement | null): Position | undefined {
  const position = DOMUtil.getGeometry(node)?.position;
  return node && position ? { left: position.left - node.scrollLeft, top: position.top - node.scrollTop } : undefined;
}
