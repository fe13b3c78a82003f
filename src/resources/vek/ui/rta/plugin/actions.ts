import type Element from "vek/ui/core/Element";
import type DesignTimeMetadata from "vek/ui/dt/DesignTimeMetadata";
import type ElementOverlay from "vek/ui/dt/ElementOverlay";
import type { Action } from "vek/ui/dt/records";

/** In a hidden part of the tree, the control that hides it says what can be done, and takes the commands. */
const actions = {
  metadataOf: (overlay: ElementOverlay): DesignTimeMetadata | null | undefined =>
    (overlay.isInHiddenTree() ? overlay.getPublicParentAggregationOverlay() : overlay)?.getDesignTimeMetadata(),

  commandElementOf: (overlay: ElementOverlay): Element =>
    ((overlay.isInHiddenTree() && overlay.getPublicParentElementOverlay()) || overlay).getElementInstance(),

  find: (overlay: ElementOverlay, name: string): Action | undefined =>
    actions.metadataOf(overlay)?.getAction(name, overlay.getElementInstance()),

  isEnabled(overlay: ElementOverlay, name: string): boolean {
    const action = actions.find(overlay, name);
    const { isEnabled = true } = action ?? {};
    return Boolean(action && (typeof isEnabled === "function" ? isEnabled(overlay.getElementInstance()) : isEnabled));
  },
};

export default actions;
