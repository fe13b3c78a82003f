import type RenderManager from "vek/ui/core/RenderManager";
import layouts, { type Arrow } from "./columns/layouts";
import type FlexibleColumnLayout from "./FlexibleColumnLayout";

const CLASSES = { begin: "vekFFCLColumnBegin vekFFCLColumnActive", mid: "vekFFCLColumnMid", end: "vekFFCLColumnEnd" };

export default {
  render(output: RenderManager, layout: FlexibleColumnLayout): void {
    output.open("div", { root: layout, class: "vekFFCL" });
    for (const column of layouts.COLUMNS) {
      const id = `${layout.getId()}-${column}Column`;
      output.open("div", { id, class: ["vekFFCLColumn", CLASSES[column]] });
      output.open("div", { id: `${id}-container`, class: "vekFFCLContainer" });
      output.renderControl(layout._getColumn(column)).close("div");
      for (const [name, arrow] of Object.entries(layouts.ARROWS)) {
        if (arrow.column === column) output.renderControl(layout._getArrow(name as Arrow));
      }
      output.close("div");
    }
    output.close("div");
  },
};
