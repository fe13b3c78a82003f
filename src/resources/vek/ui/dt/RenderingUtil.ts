import type RenderManager from "vek/ui/core/RenderManager";
import type AggregationOverlay from "./AggregationOverlay";
import type Overlay from "./Overlay";

export default {
  /** An overlay that has its node already writes only its new descendants, which their parents then put in place. */
  renderOverlay(output: RenderManager, overlay: Overlay, className: string): void {
    if (!overlay._isToBeDrawn()) return;
    if (overlay.getDomRef()) {
      output.renderControls(overlay._getChildOverlays());
      return;
    }
    const aggregation = (overlay as Partial<AggregationOverlay>).getAggregationName?.();
    output.open("div", {
      root: overlay,
      class: ["vekUiDtOverlay", className],
      "data-vek-ui-dt-aggregation": aggregation || null,
      "data-vek-ui-dt-for": aggregation ? null : overlay.getElement(),
    });
    output.open("div", { class: "vekUiDtOverlayChildren" }).renderControls(overlay._getChildOverlays());
    output.close("div").close("div");
  },
};
