import type RenderManager from "vek/ui/core/RenderManager";
import measured from "./chart/measured";
import type GanttChartContainer from "./GanttChartContainer";
import GanttChartRenderer from "./GanttChartRenderer";

const step = (name: string, action: () => void) => measured(`GanttChartContainerRenderer ${name}`, "part", action);

export default {
  render(output: RenderManager, container: GanttChartContainer): void {
    measured("GanttChartContainerRenderer render", "function", () => {
      const style = { width: container.getWidth(), height: container.getHeight() };
      output.open("div", { root: container, class: "vekGanttChartContainer", style });
      step("renderPaintServer", () => GanttChartRenderer.renderSvgDefs(output, container));
      step("renderToolbar", () => output.renderControl(container._oToolbar));
      step("renderGanttCharts", () => {
        output.open("div", { class: "vekGanttViewContainer" }).renderControl(container._oSplitter).close("div");
      });
      output.close("div");
    });
  },
};
