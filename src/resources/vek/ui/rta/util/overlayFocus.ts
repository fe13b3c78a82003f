import ElementRegistry from "vek/ui/core/ElementRegistry";
import ElementOverlay from "vek/ui/dt/ElementOverlay";
import OverlayUtil from "vek/ui/dt/OverlayUtil";

type Found = ElementOverlay | undefined;

const takesFocus = (overlay: ElementOverlay) => overlay.isFocusable() && Boolean(overlay.getGeometry()?.visible);

/** The focusable overlays next below, however many others lie between. */
function focusableBelow(overlay: Found): ElementOverlay[] {
  return OverlayUtil.getChildOverlays(overlay).flatMap((child) => (takesFocus(child) ? child : focusableBelow(child)));
}

function siblingOf(overlay: ElementOverlay, step: number): Found {
  const parent = overlay.getParentElementOverlay();
  const siblings = OverlayUtil.getChildOverlays(parent).filter((other) => other === overlay || takesFocus(other));
  return siblings[siblings.indexOf(overlay) + step];
}

export default {
  getFocusedOverlay(): Found {
    const focused = ElementRegistry.byId(document.activeElement?.id);
    return focused instanceof ElementOverlay ? focused : undefined;
  },

  getFirstFocusableChildOverlay: (overlay: ElementOverlay): Found => focusableBelow(overlay)[0],
  getPreviousFocusableSiblingOverlay: (overlay: ElementOverlay): Found => siblingOf(overlay, -1),
  getNextFocusableSiblingOverlay: (overlay: ElementOverlay): Found => siblingOf(overlay, 1),
};
