import printing from "vek/ui/core/printing";
import TreeTable from "vek/ui/table/TreeTable";
import type Lifetime from "vek/ui/util/Lifetime";
import type GanttChart from "../GanttChart";

/** Keeps a table beside a chart level with it: the same rows, equally tall, scrolled and hovered together. */
export default class Alignment {
  private isPassingOn = false;

  constructor(
    private readonly panel: TreeTable,
    private readonly chart: GanttChart,
  ) {
    chart._oTT._followRows(panel);
    chart._shareRowHeights(panel);
    panel._updateTableContent = () => {
      TreeTable.prototype._updateTableContent.call(panel);
      this.markExpandedRows();
      panel.getDomRef()?.classList.toggle("vekGanttHasRows", panel._oSource.length > 0);
    };
    panel.onvscroll = () => {
      const position = panel.getDomRef("vsb")?.scrollTop ?? 0;
      TreeTable.prototype.onvscroll.call(panel);
      this.passOn(position, panel, chart._oTT);
    };
    chart.attachVerticalScroll((event) => this.passOn(event.getParameter("scrollPosition"), chart._oTT, panel));
    chart.attachEvent("_rowHovered", (event) => panel._setHoveredRow(event.getParameter("slot")));
    chart.attachEvent("_rowHeightsChanged", () => {
      panel._updateRowHeights();
      this.markExpandedRows();
    });
  }

  /** For the markup of one drawing of the table. */
  attach(lifetime: Lifetime): void {
    const [root, rows] = [this.panel.getDomRef(), this.panel.getDomRef("area")];
    if (!root || !rows) return;
    lifetime.listen(root, "mouseover", ({ target }) => {
      const slot = (target as Element).closest("[data-vek-ui-rowindex]")?.getAttribute("data-vek-ui-rowindex");
      this.chart._oTT._setHoveredRow(Number(slot ?? -1));
    });
    lifetime.listen(root, "mouseleave", () => this.chart._oTT._setHoveredRow(-1));
    lifetime.listen(root, "focusin", ({ target }) => {
      const slot = (target as Element).closest("[data-vek-ui-rowindex]")?.getAttribute("data-vek-ui-rowindex");
      if (slot) this.chart._oKeyFocus.set(this.panel.getFirstVisibleRow() + Number(slot));
    });
    lifetime.own(printing.join(() => this.fitHeader()));
    lifetime.own(new ResizeObserver(() => lifetime.frame("header", () => this.fitHeader()))).observe(rows);
  }

  /** What the table's first cell says. */
  nameOf(rowIndex: number): string {
    const row = this.panel.getRows()[rowIndex - this.panel.getFirstVisibleRow()];
    return row?.getCells()[0]?.getDomRef()?.textContent?.trim() ?? "";
  }

  /** The time scale takes the height of all that stands above the table's rows. */
  fitHeader(): void {
    const [frame, rows, header] = [
      this.panel.getDomRef("frame"),
      this.panel.getDomRef("area"),
      this.chart.getDomRef("header"),
    ];
    if (!frame?.offsetHeight || !rows || !header) return;
    const height = `${frame.offsetTop + rows.offsetTop}px`;
    Object.assign(header.style, { height, minHeight: height });
  }

  /** At once, so that both halves move in the same frame. */
  private passOn(position: number, leader: TreeTable, table: TreeTable): void {
    const bar = table.getDomRef("vsb");
    if (this.isPassingOn || !bar || bar.scrollTop === position) return;
    this.isPassingOn = true;
    try {
      // Where new rows have yet to be shown, the bar may end before them.
      if (table._oDisplay.isDue) table._oViewport.scrollTo(leader._oViewport.position);
      else {
        bar.scrollTop = position;
        table.onvscroll();
      }
    } finally {
      this.isPassingOn = false;
    }
  }

  /** Such a row shows its cells beside its own line, above its expanded charts. */
  private markExpandedRows(): void {
    const { _oRecords: records } = this.chart;
    for (const [slot, row] of this.panel.getRows().entries()) {
      const index = this.panel.getFirstVisibleRow() + slot;
      const lines = records.of(index).slice(1);
      const below = lines.reduce((sum, line) => sum + line.rowSpan, 0) * this.chart.getBaseRowHeight();
      row.getDomRef()?.classList.toggle("vekGanttExpandedRow", records.spanOf(index) > 1);
      row.getDomRef()?.style.setProperty("--below", below ? `${below}px` : null);
    }
  }
}
