import type RenderManager from "vek/ui/core/RenderManager";
import FormLayoutRenderer from "./FormLayoutRenderer";
import type ResponsiveGridLayoutPanel from "./ResponsiveGridLayoutPanel";

export default {
  render(output: RenderManager, panel: ResponsiveGridLayoutPanel): void {
    const group = panel._getGroup();
    if (!group) return;
    output.open("div", {
      root: panel,
      class: [
        "vekUiRGLContainer",
        FormLayoutRenderer.getHeaderClass(group),
        group._isCollapsed() && "vekUiRGLContainerColl",
      ],
      title: group.getTooltip_AsString(),
      aria: FormLayoutRenderer.getContainerState(group),
    });
    FormLayoutRenderer.renderHeader(output, group);
    output.open("div", { class: "vekUiRGLContainerCont" }).renderControl(panel.getContent()).close("div").close("div");
  },
};
