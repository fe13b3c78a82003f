import type { VekEvent } from "vek/ui/base/Event";
import type ElementOverlay from "vek/ui/dt/ElementOverlay";

/** Whether, by an overlay's `elementModified`, the element may have been shown or hidden, or got or lost its caption. */
export default function changesEditability(event: VekEvent): boolean {
  const { type, name } = event.getParameters();
  const element = (event.getSource() as ElementOverlay).getElementInstance();
  if (!element || element._bIsBeingDestroyed) return false;
  // A changed property comes without a type.
  return !type || ["label", "title", "toolbar"].includes(name);
}
