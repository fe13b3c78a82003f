import type RenderManager from "vek/ui/core/RenderManager";
import measure from "vek.util.measure";
import type ListLegend from "./ListLegend";
import renderDefinitions from "./renderDefinitions";

const ListLegendRenderer = {
  render(output: RenderManager, legend: ListLegend): void {
    measure.start("ListLegendRenderer render", "GanttPerf:ListLegendRenderer render function");
    output.open("div", { root: legend, class: "vekGanttLL" });
    measure.start("ListLegendRenderer renderPaintServer", "GanttPerf:ListLegendRenderer renderPaintServer part");
    renderDefinitions(output, legend);
    measure.end("ListLegendRenderer renderPaintServer");
    for (const index of legend._aShapeInstance.keys()) renderItem(output, legend, index);
    output.close("div");
    measure.end("ListLegendRenderer render");
  },
};

function renderItem(output: RenderManager, legend: ListLegend, index: number): void {
  const text = String(legend._aShapeInstance[index].getLegend() ?? "");
  const box = legend._aCheckBoxes[index];
  const height = `${legend.getScaledLegendHeight()}px`;
  output.open("div", { class: "vekGanttLLItem", title: text, style: { height, "line-height": height } });
  output.renderControl(box);
  output.element("svg", {
    id: `${legend.getId()}-svg-${index}`,
    class: ["vekGanttLLSvg", !box && "NoCheckBox"],
    style: { width: `${legend.getScaledLegendWidth()}px`, height },
    tabindex: -1,
    focusable: "false",
  });
  const style = { "font-size": `${legend.getFontSize()}px` };
  output.element("div", { id: `${legend.getId()}-txt-${index}`, class: "vekGanttLLItemTxt", style }, text).close("div");
}

export default ListLegendRenderer;
