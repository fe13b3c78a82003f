import type Element from "vek/ui/core/Element";
import type ElementOverlay from "./ElementOverlay";
import ElementUtil from "./ElementUtil";

const overlays = new Map<string, ElementOverlay>();

const idOf = (element: Element | string) => (typeof element === "string" ? element : element.getId());

/** The one overlay that an element can have. */
const OverlayRegistry = {
  getOverlay(given?: Element | string | null): ElementOverlay | undefined {
    const shown = ElementUtil.fixComponentContainerElement(ElementUtil.getElementInstance(given));
    const element = ElementUtil.fixComponentParent(shown);
    return element && overlays.get(element.getId());
  },

  register(element: Element | string, overlay: ElementOverlay): void {
    overlays.set(idOf(element), overlay);
  },

  /** @param overlay If given, another overlay that has taken its place stays. */
  deregister(element: Element | string, overlay?: ElementOverlay): void {
    if (!overlay || overlays.get(idOf(element)) === overlay) overlays.delete(idOf(element));
  },

  hasOverlays: (): boolean => overlays.size > 0,
};

export default OverlayRegistry;
