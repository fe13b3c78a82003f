import type RenderManager from "vek/ui/core/RenderManager";
import type AggregationOverlay from "./AggregationOverlay";
import RenderingUtil from "./RenderingUtil";

export default {
  render(output: RenderManager, overlay: AggregationOverlay): void {
    RenderingUtil.renderOverlay(output, overlay, "vekUiDtAggregationOverlay");
  },
};
