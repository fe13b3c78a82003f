import type ManagedObject from "vek/ui/base/ManagedObject";
import type Element from "./Element";

/** All living elements, by id. */
const ElementRegistry = {
  mElements: Object.create(null) as Record<string, Element>,

  register(element: Element): void {
    const id = element.getId();
    const known = ElementRegistry.mElements[id];
    if (known && known !== element) {
      // A binding's template that nobody claimed may give way, with all that is in it.
      let template: ManagedObject | null = known;
      while (template && !template._vekui_candidateForDestroy) template = template.oParent;
      if (!template) throw new Error(`adding element with duplicate id '${id}'`);
      template.destroy();
    }
    ElementRegistry.mElements[id] = element;
  },

  deregister(element: Element): void {
    const id = element.getId();
    if (ElementRegistry.mElements[id] === element) delete ElementRegistry.mElements[id];
  },

  byId: (id?: string | null): Element | undefined => (id ? ElementRegistry.mElements[id] : undefined),

  /** The innermost element whose markup holds the node. */
  closest(node?: EventTarget | null): Element | undefined {
    for (let root = closestRoot(node); root; root = closestRoot(root.parentNode)) {
      const element = ElementRegistry.byId(root.getAttribute("data-vek-ui"));
      if (element) return element;
    }
    return undefined;
  },
};

function closestRoot(node?: EventTarget | null) {
  const start = node instanceof Text ? node.parentElement : node;
  return start instanceof globalThis.Element ? start.closest("[data-vek-ui]") : null;
}

export default ElementRegistry;
