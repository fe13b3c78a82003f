/*
 * Writes the chart's outer element at the chart's own size, with the frame's control inside and
 * the indicator after it, both before the element is closed.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type Chart from "./Chart";

const ChartRenderer = {
  render(output: RenderManager, chart: Chart): void {
    output.open("div", {
      root: chart,
      class: "vekChart",
      style: { position: "relative", "box-sizing": "border-box", width: chart.getWidth(), height: chart.getHeight() },
      title: chart.getTooltip_AsString(),
    });
    output.renderControl(chart._oFrame);
    chart._oIndicator.render(output);
    output.close("div");
  },
};

export default ChartRenderer;
