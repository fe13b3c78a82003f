import type RenderManager from "vek/ui/core/RenderManager";
import type ResponsiveFlowLayout from "./ResponsiveFlowLayout";
import type ResponsiveFlowLayoutData from "./ResponsiveFlowLayoutData";

interface FlowCell {
  minWidth: number;
  weight: number;
  linebreak: boolean;
  linebreakable: boolean;
  margin: boolean;
  class?: string;
  render(): void;
}

const sum = (cells: FlowCell[], key: "weight" | "minWidth") => cells.reduce((total, cell) => total + cell[key], 0);

/** Cuts the cells into runs, each beginning with one that passes the test. */
function split(cells: FlowCell[], begins: (cell: FlowCell) => boolean): FlowCell[][] {
  const runs: FlowCell[][] = [];
  for (const cell of cells) {
    if (runs.length === 0 || begins(cell)) runs.push([]);
    runs.at(-1)?.push(cell);
  }
  return runs;
}

/** Rounded down, so that the shares of a line never add up to more than the line. */
const flex = (weight: number, total: number) => `${weight} 1 ${Math.floor((weight / total) * 10000) / 100}%`;

export default {
  render(output: RenderManager, layout: ResponsiveFlowLayout): void {
    const cells = layout
      .getContent()
      .map((control) => this.toCell(layout._getLayoutDataForControl(control), () => output.renderControl(control)));
    output.open("div", { root: layout, class: "vekUiRFL", title: layout.getTooltip_AsString() });
    this.renderLines(output, cells);
    output.close("div");
  },

  /** @param fallback Counts when there is no data. */
  toCell(data: ResponsiveFlowLayoutData | undefined, render: () => void, fallback?: Partial<FlowCell>): FlowCell {
    return {
      minWidth: data?.getMinWidth() ?? 100,
      weight: Math.max(data?.getWeight() ?? 1, 1),
      linebreak: data?.getLinebreak() ?? false,
      linebreakable: data?.getLinebreakable() ?? true,
      margin: data?.getMargin() ?? true,
      render,
      ...(!data && fallback),
    };
  },

  renderLines(output: RenderManager, cells: FlowCell[]): void {
    for (const line of split(cells, (cell) => cell.linebreak)) {
      output.open("div", { class: "vekUiRFLRow" });
      for (const run of split(line, (cell) => cell.linebreakable)) {
        const weight = sum(run, "weight");
        const style = { flex: flex(weight, sum(line, "weight")), "--vekRunMinWidth": `${sum(run, "minWidth")}px` };
        output.open("div", { class: "vekUiRFLRun", style });
        for (const cell of run) {
          output.open("div", {
            class: ["vekUiRFLContainer", cell.margin && "vekUiRFLPadding", cell.class],
            style: { flex: flex(cell.weight, weight) },
          });
          cell.render();
          output.close("div");
        }
        output.close("div");
      }
      output.close("div");
    }
  },
};
