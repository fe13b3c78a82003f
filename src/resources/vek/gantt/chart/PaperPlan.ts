import printing from "vek/ui/core/printing";
import type GanttChart from "../GanttChart";

/** Some ten sheets. */
const MOST_ROWS = 250;

/** Takes a chart to the paper and back. There it shows as much time as on the screen, and all rows below each other. */
export default class PaperPlan {
  /** Of the window on the screen. */
  private screen?: { rate: number; place: number };

  constructor(private readonly chart: GanttChart) {
    chart.lifetime.own(printing.join(() => this.fit()));
  }

  private fit(): void {
    const { chart } = this;
    const { _oTimeZoom: zoom, _oViewport: viewport, _oDrawing: drawing } = chart;
    if (!chart._oStatusSet && !this.screen) return;
    if (printing.isOnPaper) {
      if (!this.screen) {
        this.screen = { rate: zoom.axis.getZoomRate(), place: viewport.place };
        zoom.jumpTo(...viewport.knownSpan);
      }
      this.makeRoom();
    } else if (this.screen) {
      zoom.rate = this.screen.rate;
      viewport.updateOffsetRate(this.screen.place, 1);
      this.screen = undefined;
      this.root?.classList.remove("vekGanttOnPaper", "vekUiPrintWhole");
    }
    viewport.dropBand();
    drawing.drawNow();
  }

  /** The node whose height the application has set. */
  private get root(): HTMLElement | null | undefined {
    return this.chart.getDomRef()?.closest<HTMLElement>(".vekGanttChartWithTable") ?? this.chart.getDomRef();
  }

  private makeRoom(): void {
    const { chart, root } = this;
    const area = chart._oTT.getDomRef("area");
    if (!root || !area) return;
    const count = Math.min(chart._oTT._oSource.length, MOST_ROWS);
    let height = 0;
    for (let row = 0; row < count; row++) height += chart._oRecords.spanOf(row) * chart.getBaseRowHeight();
    root.style.setProperty("--vekGanttPaper", `${root.offsetHeight - area.offsetHeight + height}px`);
    root.classList.add("vekGanttOnPaper", "vekUiPrintWhole");
  }
}
