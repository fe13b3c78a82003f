import type Element from "vek/ui/core/Element";
import type ElementOverlay from "../ElementOverlay";
import OverlayRegistry from "../OverlayRegistry";
import OverlayUtil from "../OverlayUtil";

/**
 * A simple form makes its groups and rows anew when its content changes, and their overlays end. Call this before such
 * a change; the function that it gives finds the overlay again, or its successor by a control that was inside it.
 */
export default function trackOverlay(overlay: ElementOverlay): () => ElementOverlay | undefined {
  const inside: Element[] = [];
  for (let child = OverlayUtil.getLastChildOverlay(overlay); child; child = OverlayUtil.getLastChildOverlay(child)) {
    inside.push(child.getElementInstance());
  }
  return () => {
    if (!overlay.bIsDestroyed) return overlay;
    const depth = inside.findIndex((element) => !element.bIsDestroyed);
    let successor = OverlayRegistry.getOverlay(inside[depth]);
    for (let level = 0; level <= depth; level++) successor = successor?.getParentElementOverlay();
    return successor;
  };
}
