/*
 * Writes the legend as nested boxes: the icon, then a menu with a coloured box and a label per
 * line. It keeps no state and reads everything from the legend.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type CalendarLegend from "./CalendarLegend";

const CalendarLegendRenderer = {
  render(output: RenderManager, legend: CalendarLegend): void {
    const labels = legend._getLabels();
    // Without lines not even the root element is written.
    if (labels.length === 0) return;
    const id = legend.getId();
    output
      .open("div", { root: legend, class: "vekUIMeLegendOuterContainer", style: { width: legend.getWidth() } })
      .open("div", { class: ["vekMeCalendarLegend", `vekMeCalendarLegend${legend.getDesign()}`] })
      .open("div", { id: `${id}-arrow`, class: "vekUIMeLegend" });
    if (legend.getExpandable()) output.renderControl(legend._getIcon());
    // A folded menu is still written, only hidden, so that toggleExpandCollapse has an element to
    // slide open.
    output.open("div", { id: `${id}-LegendMenuContainer`, class: "vekUIMeLegendMenuContainer" }).open("div", {
      id: `${id}-LegendMenu`,
      class: "vekUIMeLegendMenu",
      style: { display: !legend.getExpanded() && "none" },
    });
    for (const label of labels) {
      output
        .open("div", { class: "vekUIMeLegendLine" })
        .element("div", { class: ["vekUIMeLegendColor", legend._getColorBoxStyle(label.getId())] })
        .renderControl(label)
        .close("div");
    }
    output.close("div").close("div").close("div").close("div").close("div");
  },
};

export default CalendarLegendRenderer;
