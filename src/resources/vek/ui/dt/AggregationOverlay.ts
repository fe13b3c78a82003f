import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ElementOverlay from "./ElementOverlay";
import Overlay from "./Overlay";

interface AggregationOverlay extends Declared<typeof AggregationOverlay> {}

/** Lies over the area of one aggregation, and holds the overlays of the elements in it. */
const AggregationOverlay = defineClass("vek.ui.dt.AggregationOverlay").extends(
  Overlay,
  {
    library: "vek.ui.dt",
    properties: {
      aggregationName: { type: "string" },
      /** Would take the element that is being dragged or has been cut. */
      targetZone: { type: "boolean", defaultValue: false },
    },
    aggregations: {
      children: { type: "vek.ui.dt.ElementOverlay" },
      designTimeMetadata: { type: "vek.ui.dt.AggregationDesignTimeMetadata", multiple: false },
    },
    events: { targetZoneChange: { parameters: { targetZone: { type: "boolean" } } } },
  },
  {
    getAssociatedDomRef(): HTMLElement | undefined {
      const [element, metadata] = [this.getElementInstance(), this.getDesignTimeMetadata()];
      return element && metadata?._findNode(metadata.getDomRef(), element, this.getAggregationName());
    },

    _getChildOverlays(): Overlay[] {
      return this.getChildren();
    },

    setTargetZone<This>(this: This, targetZone?: boolean | null): This {
      const overlay = this as AggregationOverlay;
      if (overlay._setState("targetZone", targetZone, "vekUiDtOverlayTargetZone")) {
        overlay.fireTargetZoneChange({ targetZone: overlay.isTargetZone() });
      }
      return this;
    },

    isTargetZone(): boolean {
      return this.getTargetZone();
    },

    /** Those that are left out live on: their elements may be on the way to another place. */
    _setChildren(overlays: ElementOverlay[]): void {
      const former = this.getChildren();
      const firstChanged = former.findIndex((child, index) => child !== overlays[index]);
      const kept = firstChanged < 0 ? former.length : firstChanged;
      for (let index = former.length - 1; index >= kept; index--) this.removeChild(index);
      for (const overlay of overlays.slice(kept)) this.addChild(overlay);
      for (const overlay of overlays) overlay.setInHiddenTree(this.isInHiddenTree());
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.dt.AggregationOverlay": AggregationOverlay;
  }
}

export default AggregationOverlay;
