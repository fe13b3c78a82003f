import type RenderManager from "vek/ui/core/RenderManager";
import type AssociateContainer from "./AssociateContainer";

const AssociateContainerRenderer = {
  render(output: RenderManager, container: AssociateContainer): void {
    const hasRoot = container.getEnableRootDiv();
    const style = { width: "100%", height: "100%", overflow: "hidden" };
    if (hasRoot) output.open("div", { root: container, class: "vekGanttChartLayoutBG", style });
    output.renderControl(container._getShown());
    if (hasRoot) output.close("div");
  },
};

export default AssociateContainerRenderer;
