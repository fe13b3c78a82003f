import type RenderManager from "vek/ui/core/RenderManager";
import measured from "./chart/measured";
import type GanttChart from "./GanttChart";
import getText from "./getText";

const step = (name: string, action: () => void) => measured(`GanttChartRenderer ${name}`, "part", action);

/** Writes the empty frame; the drawers fill its SVG elements. */
const GanttChartRenderer = {
  render(output: RenderManager, chart: GanttChart): void {
    measured("GanttChartRenderer render", "function", () => {
      output.open("div", {
        root: chart,
        class: "vekGanttChart",
        style: { width: chart.getWidth(), height: chart.getHeight() },
      });
      step("renderPaintServer", () => this.renderSvgDefs(output, chart));
      step("renderChartHeader", () => this.renderChartHeader(output, chart));
      step("renderChartBody", () => this.renderChartBody(output, chart));
      output.close("div");
    });
  },

  renderSvgDefs(output: RenderManager, owner: Pick<GanttChart, "getId" | "getSvgDefs">): void {
    const definitions = owner.getSvgDefs();
    if (!definitions) return;
    output.open("svg", {
      id: `${owner.getId()}-svg-psdef`,
      class: "vekGanttInvisiblePaintServer",
      "aria-hidden": true,
    });
    output.write(definitions.getDefString()).close("svg");
  },

  renderChartHeader(output: RenderManager, chart: GanttChart): void {
    output.open("div", { id: `${chart.getId()}-header`, class: "vekGanttChartHeader" });
    output.element("svg", { id: `${chart.getId()}-header-svg`, class: "vekGanttChartHeaderSvg", "aria-hidden": true });
    output.close("div");
  },

  renderChartBody(output: RenderManager, chart: GanttChart): void {
    output.open("div", { id: `${chart.getId()}-tt`, class: ["vekUiTableHScr", "vekGanttChartTT"] });
    step("renderSvgDiv", () => this.renderBodySvg(output, chart));
    output.renderControl(chart._oTT).close("div");
  },

  renderBodySvg(output: RenderManager, chart: GanttChart): void {
    const label = { role: "application", "aria-label": getText("ARIA_GANTT_CHART"), tabindex: 0 };
    output.open("div", { id: `${chart.getId()}-svg-ctn`, class: "vekGanttChartSvgCtn", ...label });
    output.element("svg", { id: `${chart.getId()}-svg`, class: "vekGanttChartSvg", role: "presentation" });
    output.close("div");
  },
};

export default GanttChartRenderer;
