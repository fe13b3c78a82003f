import type RenderManager from "vek/ui/core/RenderManager";
import type Toolbar from "./Toolbar";

const ToolbarRenderer = {
  render(output: RenderManager, toolbar: Toolbar): void {
    const isEmpty = toolbar.getAllToolbarItems().length === 0;
    output.open("div", { root: toolbar, class: ["vekGanttToolbar", isEmpty && "vekGanttSkipToolbar"] });
    output.renderControl(toolbar._oToolbar).close("div");
  },
};

export default ToolbarRenderer;
