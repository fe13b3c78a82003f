import type { RowInfo } from "../drawingRecords";
import type GanttChart from "../GanttChart";
import type { Id } from "./ShapeSelection";

/** The selected rows of a chart, which its table keeps. The chart tells only of what the user has changed. */
export default class RowSelection {
  private isSilent = false;

  constructor(private readonly chart: GanttChart) {
    chart._oTT.attachRowSelectionChange((originEvent) => {
      if (!this.isSilent) chart.fireRowSelectionChange({ originEvent });
    });
  }

  list(): RowInfo[] {
    return this.chart._oTT.getSelectedIndices().flatMap((index) => this.chart._oRecords.of(index).slice(0, 1));
  }

  clear(): void {
    this.silently(() => this.chart._oTT.clearSelection());
  }

  setByIds(ids: Id[], selected: boolean): void {
    const wanted = new Set(ids.map(String));
    const rows = this.chart._oRecords.all().filter(({ id, index }) => !index && wanted.has(String(id)));
    this.silently(() => {
      // Each call has the table go over its whole selection, so neighbours are given together.
      for (const [from, to] of runsOf(rows.map((row) => row.rowIndex))) this.set(from, to, selected);
    });
  }

  /** A click into the chart: it toggles the row, or with Shift adds all rows from the one selected last. */
  click(index: number, isRange: boolean): void {
    const table = this.chart._oTT;
    const lead = table.getSelectedIndex();
    if (!isRange || lead < 0 || table.getSelectionMode() === "Single")
      this.set(index, index, !table.isIndexSelected(index));
    else table.addSelectionInterval(Math.min(lead, index), Math.max(lead, index));
  }

  private silently(change: () => void): void {
    this.isSilent = true;
    try {
      change();
    } finally {
      this.isSilent = false;
    }
  }

  private set(from: number, to: number, selected: boolean): void {
    const table = this.chart._oTT;
    if (table.getSelectionMode() === "None") return;
    if (selected) table.addSelectionInterval(from, to);
    else table.removeSelectionInterval(from, to);
  }
}

/** The first and the last of each unbroken run of ascending numbers. */
function runsOf(numbers: number[]): [number, number][] {
  const runs: [number, number][] = [];
  for (const number of numbers) {
    const last = runs.at(-1);
    if (last?.[1] === number - 1) last[1] = number;
    else runs.push([number, number]);
  }
  return runs;
}
