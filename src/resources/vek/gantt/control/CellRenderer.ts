import type RenderManager from "vek/ui/core/RenderManager";
import type Cell from "./Cell";

const CellRenderer = {
  render(output: RenderManager, cell: Cell): void {
    output.open("div", { root: cell, class: "vekGanttCell" }).renderControl(cell.getContentToRender()).close("div");
  },
};

export default CellRenderer;
