/*
 * Writes the frame around a chart's splitter and works out how high the table's column header has
 * to be, from the toolbar, the density class and the theme.
 */
import Configuration from "vek/ui/core/Configuration";
import type RenderManager from "vek/ui/core/RenderManager";
import Parameters from "vek/ui/core/theming/Parameters";
import type GanttChartWithTable from "./GanttChartWithTable";
import Utility from "./misc/Utility";

const HEADER_HEIGHTS: Record<string, string> = {
  vekUiSizeCozy: "vekGanttChartHeaderHeight",
  vekUiSizeCompact: "vekGanttChartCompactHeaderHeight",
  vekUiSizeCondensed: "vekGanttChartCompactHeaderHeight",
};

export default {
  render(output: RenderManager, chart: GanttChartWithTable): void {
    output.open("div", {
      root: chart,
      class: ["vekUiTableHScr", "vekGanttChartWithTable"],
      style: { width: chart.getWidth(), height: chart.getHeight() },
    });
    output.renderControl(chart._oSplitter).close("div");
  },

  /** Without a toolbar above it, the table's header alone has to be as high as a time scale. 0 leaves it as it is. */
  _getColumnHeaderHeight(chart: GanttChartWithTable): number {
    if (chart._oToolbar.getAllToolbarItems().length > 0) return 0;
    // A chart with no density class, or with one not listed above, gets the default height.
    const name = HEADER_HEIGHTS[Utility.findVekUiSizeClass(chart) ?? ""] ?? "vekGanttChartHeaderDefaultHeight";
    const edges = Configuration.current.getTheme() === "vek_hcb" ? 2 : 0;
    // The subtraction comes before the fallback: in vek_hcb "50px" gives 48, and a missing
    // parameter gives NaN, which becomes 0.
    return Number.parseInt(Parameters.get(name) ?? "", 10) - edges || 0;
  },
};
