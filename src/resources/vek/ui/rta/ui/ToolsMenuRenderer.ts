import type RenderManager from "vek/ui/core/RenderManager";
import type ToolsMenu from "./ToolsMenu";

export default {
  render(output: RenderManager, menu: ToolsMenu): void {
    // The root takes no part in the layout.
    output.open("div", { root: menu, style: { display: "contents" } });
    output.renderControls(menu.getToolbars()).close("div");
  },
};
