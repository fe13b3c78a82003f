import type RenderManager from "vek/ui/core/RenderManager";
import type ToolsMenu from "./ToolsMenu";

export default {
  render(output: RenderManager, menu: ToolsMenu): void {
    output.renderControls(menu.getToolbars());
  },
};
