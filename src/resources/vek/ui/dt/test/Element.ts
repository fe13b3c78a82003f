import type Element from "vek/ui/core/Element";
import DOMUtil from "../DOMUtil";
import OverlayRegistry from "../OverlayRegistry";

const IGNORED = {
  ignored: true,
  domRefDeclared: false,
  domRefFound: false,
  domRefVisible: false,
  overlayTooSmall: false,
  overlayGeometryCalculatedByChildren: false,
  overlayVisible: false,
};

export type AggregationFindings = typeof IGNORED;

/** An overlay with an edge of so many pixels, or fewer, cannot be hit. */
const TOO_SMALL = 5;

/** Tells how an element fares under a running design time. */
const findings = {
  getInfo(element: Element) {
    const metadata = element.getMetadata();
    const overlay = OverlayRegistry.getOverlay(element);
    return {
      metadata,
      designTimeMetadata: metadata.getDesignTime(),
      overlay,
      overlayDesignTimeMetadata: overlay?.getDesignTimeMetadata(),
    };
  },

  getAggregationInfo(element: Element, name: string): AggregationFindings {
    const overlay = OverlayRegistry.getOverlay(element)?.getAggregationOverlay(name);
    const metadata = overlay?.getDesignTimeMetadata();
    if (!overlay || !metadata || metadata.isIgnored()) return { ...IGNORED };
    const [node, geometry] = [overlay.getAssociatedDomRef(), overlay.getGeometry(true)];
    return {
      ignored: false,
      domRefDeclared: Boolean(metadata.getDomRef()),
      domRefFound: Boolean(node),
      domRefVisible: DOMUtil.isVisible(node),
      overlayTooSmall: Boolean(geometry && Math.min(geometry.size.width, geometry.size.height) <= TOO_SMALL),
      overlayGeometryCalculatedByChildren: Boolean(geometry && !geometry.domRef),
      overlayVisible: Boolean(geometry) && DOMUtil.isVisible(overlay.getDomRef()),
    };
  },

  /** For each public aggregation. */
  getAggregationsInfo(element: Element): Record<string, AggregationFindings> {
    const names = Object.keys(element.getMetadata().getAllAggregations());
    return Object.fromEntries(names.map((name) => [name, findings.getAggregationInfo(element, name)]));
  },
};

export default findings;
