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
    const id = chart.getId();
    const label = { "aria-label": getText("ARIA_GANTT_CHART") };
    output.open("div", {
      id: `${id}-svg-ctn`,
      class: "vekGanttChartSvgCtn",
      role: "application",
      ...label,
      tabindex: 0,
    });
    output.element("svg", { id: `${id}-svg`, class: "vekGanttChartSvg", role: "presentation" });
    output.element("div", { id: `${id}-told`, class: "vekUiInvisibleText", role: "listbox", ...label });
    output.close("div");
  },
};

export default GanttChartRenderer;
