import type Context from "vek/ui/model/Context";
import type ListBinding from "vek/ui/model/ListBinding";
import ask from "../drawer/ask";
import type { Datum, RowInfo } from "../drawingRecords";
import type GanttChart from "../GanttChart";
import readLimit from "../misc/readLimit";
import Utility from "../misc/Utility";
import type Shape from "../shape/Shape";
import readRow from "./readRow";

/** The records that a chart's relationships are bound to. */
export default class Relationships {
  records: Datum[] = [];
  /** For each record the upper and the lower row that it joins, and what that was worked out from. */
  private spans?: { rows: RowInfo[]; line: Shape; list: [number, number][] };

  constructor(private readonly chart: GanttChart) {}

  /** What is at hand; a service is asked for the rest. */
  request(): Context[] {
    return (this.chart.getBinding("relationships") as ListBinding | undefined)?.getContexts(0, readLimit) ?? [];
  }

  read(): void {
    this.records = this.request().flatMap((context) => readRow(context) ?? []);
    this.spans = undefined;
    Utility.generateUidByShapeDataName(this.records, undefined, this.chart._oUids.give);
  }

  /** A drawn record as it is now. */
  current(drawn: Datum): Datum | undefined {
    const { _oUids: uids } = this.chart;
    const { records } = this;
    return records.includes(drawn) ? drawn : records.find((record) => uids.of(record) === uids.of(drawn));
  }

  /** Those that begin in, end in or cross the rows. Of thousands, only these few have to be drawn. */
  crossing([first, last]: [number, number], line: Shape): Datum[] {
    if (this.records.length === 0) return [];
    this.chart._oRecords.loadAll();
    const rows = this.chart._oRecords.all();
    if (this.spans?.rows !== rows || this.spans.line !== line)
      this.spans = { rows, line, list: this.measure(rows, line) };
    const { list } = this.spans;
    return this.records.filter((_, index) => list[index][0] <= last && list[index][1] >= first);
  }

  private measure(rows: RowInfo[], line: Shape): [number, number][] {
    const mains = rows.filter((row) => !row.index);
    const byId = mains.map((row) => [String(row.id), row.rowIndex] as const);
    const indices = new Map([...byId, ...mains.map((row) => [String(row.objectPath), row.rowIndex] as const)]);
    return this.records.map((record) => {
      const [from, to] = ["getFromObjectPath", "getToObjectPath"].map(
        (getter) => indices.get(String(ask(line, getter, record))) ?? Number.NaN,
      );
      return [Math.min(from, to), Math.max(from, to)];
    });
  }
}
