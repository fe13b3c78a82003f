import type RenderManager from "vek/ui/core/RenderManager";
import type VizFrame from "./VizFrame";

/** Only the root: the frame puts its view in once that can be measured. */
const VizFrameRenderer = {
  render(output: RenderManager, frame: VizFrame): void {
    output.element("div", {
      root: frame,
      class: "vekViz",
      style: { width: frame.getWidth(), height: frame.getHeight() },
      title: frame.getTooltip_AsString(),
    });
  },
};

export default VizFrameRenderer;
