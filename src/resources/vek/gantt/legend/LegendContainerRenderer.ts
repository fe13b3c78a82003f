import type RenderManager from "vek/ui/core/RenderManager";
import type LegendContainer from "./LegendContainer";

const LegendContainerRenderer = {
  render(output: RenderManager, container: LegendContainer): void {
    output.open("div", {
      root: container,
      class: "vekGanttChartLegend",
      style: { width: container.getWidth(), height: "100%" },
    });
    output.renderControl(container._oNavContainer).close("div");
  },
};

export default LegendContainerRenderer;
