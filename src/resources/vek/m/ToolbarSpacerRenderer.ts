import type RenderManager from "vek/ui/core/RenderManager";
import ToolbarSpacer from "./ToolbarSpacer";

export default {
  render(output: RenderManager, spacer: ToolbarSpacer): void {
    const width = spacer.getWidth();
    output.element("div", {
      root: spacer,
      class: ["vekMTBSpacer", !width && ToolbarSpacer.flexClass],
      style: { width },
    });
  },
};
