import type ManagedObject from "vek/ui/base/ManagedObject";
import type Element from "vek/ui/core/Element";
import type { Geometry } from "./DOMUtil";
import type ElementOverlay from "./ElementOverlay";
import ElementUtil from "./ElementUtil";
import type Overlay from "./Overlay";
import OverlayRegistry from "./OverlayRegistry";

type Given = ElementOverlay | null | undefined;
type Found = ElementOverlay | undefined;

/** Where an element stands. The public parent is the nearest one outside a hidden part of the tree. */
export interface ParentInformation {
  publicParent: Element | undefined;
  publicAggregation: string;
  parent: Element | undefined;
  aggregation: string;
  index: number;
}

/** Finds its way through the tree of overlays. */
const OverlayUtil = {
  isInTargetZoneAggregation: (overlay: Given): boolean =>
    overlay?.getParentAggregationOverlay()?.isTargetZone() ?? false,

  getParentInformation(overlay: ElementOverlay): ParentInformation {
    const parent = overlay.getParentElementOverlay()?.getElementInstance();
    const aggregation = overlay.getParentAggregationOverlay()?.getAggregationName() ?? "";
    const siblings = parent ? ElementUtil.getAggregation(parent, aggregation) : [];
    return {
      publicParent: overlay.getPublicParentElementOverlay()?.getElementInstance(),
      publicAggregation: overlay.getPublicParentAggregationOverlay()?.getAggregationName() ?? "",
      parent,
      aggregation,
      index: siblings.indexOf(overlay.getElementInstance()),
    };
  },

  getClosestOverlayFor(element?: ManagedObject | null): Found | null {
    if (!element) return null;
    for (let current: ManagedObject | undefined = element; current; current = ElementUtil.getParent(current)) {
      const overlay = OverlayRegistry.getOverlay(current as Element);
      if (overlay) return overlay;
    }
    return undefined;
  },

  getClosestOverlayForNode: (node?: EventTarget | null): Found | null =>
    OverlayUtil.getClosestOverlayFor(ElementUtil.getClosestElementForNode(node)),

  getClosestOverlayForType(typeName: string, overlay: Given): Found {
    if (!overlay || ElementUtil.isInstanceOf(overlay.getElementInstance(), typeName)) return overlay ?? undefined;
    return OverlayUtil.getClosestOverlayForType(typeName, overlay.getParentElementOverlay());
  },

  getClosestScrollable(overlay?: Overlay | null): Overlay | null {
    const parent = overlay?._getParentOverlay();
    if (!parent) return null;
    return parent.isScrollable() ? parent : OverlayUtil.getClosestScrollable(parent);
  },

  /** The box around all of them. */
  getGeometry(geometries: (Geometry | null | undefined)[]): Geometry | undefined {
    let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
    for (const geometry of geometries) {
      if (!geometry) continue;
      left = Math.min(left, geometry.position.left);
      top = Math.min(top, geometry.position.top);
      right = Math.max(right, geometry.position.left + geometry.size.width);
      bottom = Math.max(bottom, geometry.position.top + geometry.size.height);
    }
    if (left === Infinity) return undefined;
    return { size: { width: right - left, height: bottom - top }, position: { left, top }, visible: true };
  },

  /** The element overlays one level down, across all aggregations. */
  getChildOverlays: (overlay: Given): ElementOverlay[] =>
    overlay?.getAggregationOverlays().flatMap((aggregation) => aggregation.getChildren()) ?? [],

  getFirstChildOverlay: (overlay: Given): Found => OverlayUtil.getChildOverlays(overlay)[0],
  getLastChildOverlay: (overlay: Given): Found => OverlayUtil.getChildOverlays(overlay).at(-1),
  getNextSiblingOverlay: (overlay: Given): Found => siblingOf(overlay, 1),
  getPreviousSiblingOverlay: (overlay: Given): Found => siblingOf(overlay, -1),

  getNextOverlay(overlay: Given): Found {
    let next = OverlayUtil.getFirstChildOverlay(overlay);
    for (let current = overlay; current && !next; current = current.getParentElementOverlay()) {
      next = siblingOf(current, 1);
    }
    return next;
  },

  getPreviousOverlay(overlay: Given): Found {
    let previous = overlay?.getParentElementOverlay();
    for (let last = siblingOf(overlay, -1); last; last = OverlayUtil.getLastChildOverlay(last)) previous = last;
    return previous;
  },

  getRootOverlay(overlay: Given): Found {
    const parent = overlay?.getParentElementOverlay();
    return parent ? OverlayUtil.getRootOverlay(parent) : (overlay ?? undefined);
  },

  /** Parents come before their children. */
  iterateOverlayElementTree(overlay: ElementOverlay, visit: (overlay: ElementOverlay) => void): void {
    visit(overlay);
    for (const child of OverlayUtil.getChildOverlays(overlay)) OverlayUtil.iterateOverlayElementTree(child, visit);
  },

  iterateOverlayTree(overlay: Overlay, visit: (overlay: Overlay) => void): void {
    visit(overlay);
    for (const child of overlay._getChildOverlays()) OverlayUtil.iterateOverlayTree(child, visit);
  },

  isInOverlayContainer(node?: Node | null): boolean {
    const start = node instanceof globalThis.Element ? node : node?.parentElement;
    return Boolean(start?.closest(".vekUiDtOverlay, #overlay-container"));
  },
};

function siblingOf(overlay: Given, step: number): Found {
  const siblings = OverlayUtil.getChildOverlays(overlay?.getParentElementOverlay());
  return siblings[siblings.indexOf(overlay as ElementOverlay) + step];
}

export default OverlayUtil;
