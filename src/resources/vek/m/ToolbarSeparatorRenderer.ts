import type RenderManager from "vek/ui/core/RenderManager";
import type ToolbarSeparator from "./ToolbarSeparator";

export default {
  render(output: RenderManager, separator: ToolbarSeparator): void {
    const aria = { role: "separator", orientation: "vertical" };
    output.element("div", { root: separator, class: "vekMTBSeparator", aria });
  },
};
