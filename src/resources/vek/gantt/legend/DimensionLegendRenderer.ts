import type RenderManager from "vek/ui/core/RenderManager";
import measure from "vek.util.measure";
import type DimensionLegend from "./DimensionLegend";
import renderDefinitions from "./renderDefinitions";

const DimensionLegendRenderer = {
  render(output: RenderManager, legend: DimensionLegend): void {
    measure.start("DimensionLegendRenderer render", "GanttPerf:DimensionLegendRenderer render function");
    const drawing = (part: string, className: string) =>
      output.element("svg", { id: `${legend.getId()}-${part}`, class: className, tabindex: -1, focusable: "false" });
    output.open("div", { root: legend, class: "vekGanttDimensionLegend" });
    renderDefinitions(output, legend);
    output.open("div", { class: "vekGanttDimensionLegendStart" });
    drawing("svg", "vekGanttDimensionLegendMatrix");
    drawing("dimension-path", "vekGanttDimensionLegendPath");
    output.close("div").open("div");
    drawing("dimension-text", "vekGanttDimensionLegendText");
    output.close("div").close("div");
    measure.end("DimensionLegendRenderer render");
  },
};

export default DimensionLegendRenderer;
