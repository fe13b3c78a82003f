import type { RowInfo } from "../drawingRecords";
import type GanttChart from "../GanttChart";
import AxisOrdinal from "../misc/AxisOrdinal";

/** How far outside the view the rows that are not seen are taken to lie, for the lines that lead to them. */
const OUT_OF_VIEW = 100;

/** Where the rows that the table shows lie in the chart, and how tall the table has to make them. */
export default class RowLayout {
  /** The records in view, from the top. */
  drawn: RowInfo[] = [];
  /** Over the drawn records. */
  axis?: AxisOrdinal;
  /** The first and the last row index in view. */
  range: [number, number] = [0, -1];
  /** The height that the table gives a row by itself. */
  inferredHeight = 0;

  constructor(private readonly chart: GanttChart) {}

  /** In pixels: the bottom of the last record. */
  get height(): number {
    return this.drawn.length > 0 ? (this.axis?.getViewRange()[1] ?? 0) : 0;
  }

  /** @param natural What the table would give each of its rows. */
  collectHeights(natural: number[], firstRow: number): number[] {
    if (natural[0]) this.inferredHeight = Math.round(natural[0]);
    const base = this.chart.getBaseRowHeight();
    return natural.map((_, slot) => this.chart._oRecords.spanOf(firstRow + slot) * base);
  }

  /** Follows the table. */
  update(): void {
    const { _oTT: table, _oRecords: records } = this.chart;
    const base = this.chart.getBaseRowHeight();
    const first = table.getFirstVisibleRow();
    const last = Math.min(first + table.getRows().length, records.binding?.getLength() ?? 0) - 1;
    const spans: number[] = [];
    this.range = [first, last];
    this.drawn = [];
    for (let rowIndex = first; rowIndex <= last; rowIndex++) {
      // A row that is still being loaded keeps its place.
      const [main = { isBlank: true, rowIndex, index: 0, data: {} } as RowInfo, ...lines] = records.of(rowIndex);
      const lineSpans = lines.map((line) => line.rowSpan);
      const span = records.spanOf(rowIndex);
      main.visibleRowHeight = span * base;
      spans.push(span - lineSpans.reduce((sum, one) => sum + one, 0), ...lineSpans);
      this.drawn.push(main, ...lines);
    }
    const uids = this.drawn.map((record) => record.uid ?? "");
    const keys = new Set(uids).size === uids.length ? uids : uids.map((uid, index) => `${uid}#${index}`);
    const axis = new AxisOrdinal(keys, spans, base, 0);
    for (const [index, record] of this.drawn.entries()) {
      record.y = axis.elementToView(keys[index]);
      record.rowHeight = spans[index] * base;
    }
    this.axis = axis;
  }

  /** The records above and below the view, placed just outside it. */
  outOfView(): RowInfo[] {
    const [first, last] = this.range;
    const [rowHeight, below] = [this.chart.getBaseRowHeight(), this.height + OUT_OF_VIEW];
    const records = this.chart._oRecords.all().filter(({ rowIndex }) => rowIndex < first || rowIndex > last);
    for (const record of records) {
      record.y = record.rowIndex < first ? -Math.max(OUT_OF_VIEW, rowHeight) : below;
      record.rowHeight = rowHeight;
    }
    return records;
  }

  /** The record at a height of the chart's body, and the table's row there: -1 if none, an empty one below the data. */
  at(y: number): { record?: RowInfo; rowIndex: number } {
    const record = this.drawn[this.axis?.viewToElementIndex(y) ?? -1];
    if (record?.isBlank) return { rowIndex: record.rowIndex };
    if (record) {
      const current = this.chart._oRecords.current(record);
      return { record: current, rowIndex: current?.rowIndex ?? -1 };
    }
    const [first, last] = this.range;
    const rowIndex = last + 1 + Math.floor((y - this.height) / this.chart.getBaseRowHeight());
    return { rowIndex: y >= this.height && rowIndex < first + this.chart._oTT.getRows().length ? rowIndex : -1 };
  }
}
