/*
 * Keeps one SVG overlay for the table's side of a Gantt chart. The box and its surface are made
 * once and put into the table's markup by `attach`; `draw` fills them from the chart's drawn rows,
 * and `followRows` keeps them level with the chart while it moves.
 */
import type Lifetime from "vek/ui/util/Lifetime";
import scrollBar from "../chart/scrollBar";
import SelectionPanel from "../drawer/SelectionPanel";
import svg from "../drawer/svg";
import type GanttChartWithTable from "../GanttChartWithTable";

/** Covers the table beside a chart where expanded charts lie under a row, and names them there. */
export default class PanelMask {
  private readonly drawer = new SelectionPanel();
  private readonly box = document.createElement("div");
  private readonly surface: SVGSVGElement;

  constructor(private readonly owner: GanttChartWithTable) {
    this.box.id = `${owner.getId()}-spm-svg-table-ctn`;
    this.box.className = "vekGanttChartSPMSvgCtn";
    this.box.hidden = true;
    this.surface = svg.append(this.box, "svg", { id: `${owner.getId()}-spm-svg-table`, class: "vekGanttSPMaskSvg" });
  }

  /** For the markup of one drawing of the table. */
  attach(lifetime: Lifetime): void {
    // The box outlives the table's markup, so each new drawing needs it put in again.
    this.owner._oTT.getDomRef("area")?.prepend(this.box);
    // Not passive, or `preventDefault` in `onWheel` would have no effect.
    lifetime.listen(this.surface, "wheel", (event) => this.onWheel(event), { passive: false });
  }

  draw(): void {
    const { _oGanttChart: chart, _oTT: table } = this.owner;
    this.box.hidden = !chart.isRowExpanded();
    // With no expanded row, the old content stays in the hidden box until the next draw that shows
    // it.
    if (this.box.hidden) return;
    const headerWidth = table.getDomRef()?.querySelector<HTMLElement>(".vekUiTableRowHdrScr")?.offsetWidth ?? 0;
    this.drawer.drawSvg(this.surface, chart._oRows.drawn, headerWidth, this.owner);
    this.followRows();
  }

  followRows(): void {
    // Copies the transform of the chart's own SVG, so both are shifted by the same amount.
    this.surface.style.transform = this.owner._oGanttChart.getDomRef("svg")?.style.transform ?? "";
  }

  private onWheel(event: WheelEvent): void {
    event.preventDefault();
    event.stopPropagation();
    const [direction, pixels] = scrollBar.readWheel(event);
    // The overlay takes the wheel from the table beneath, so the table's own scroll bar is moved
    // here. Without a bar in that direction, the event is simply used up.
    const bar = this.owner._oTT.getDomRef(direction === "vertical" ? "vsb" : "hsb");
    if (bar) scrollBar.moveTo(bar, direction, scrollBar.positionOf(bar, direction) + pixels, event);
  }
}
