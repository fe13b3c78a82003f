import type { Datum } from "../drawingRecords";
import type GanttChart from "../GanttChart";
import type { Id } from "./ShapeSelection";
import selectedFlag from "./selectedFlag";

/** The selected relationships of a chart. Each record's `selected` says so too, and can select it. */
export default class RelationshipSelection {
  private readonly uids = new Set<unknown>();

  constructor(private readonly chart: GanttChart) {}

  has(record: Datum): boolean {
    return this.uids.has(this.chart._oUids.of(record));
  }

  list(): Datum[] {
    return this.chart._oRelationships.records.filter((record) => this.has(record));
  }

  /** Takes note of records that have just been read. */
  adopt(): void {
    for (const record of this.chart._oRelationships.records)
      if (selectedFlag.isGiven(record) || this.has(record)) this.set(record, true);
  }

  set(record: Datum, selected: boolean): void {
    const uid = this.chart._oUids.of(record);
    selectedFlag.write(record, selected, this.chart);
    if (selected) this.uids.add(uid);
    else this.uids.delete(uid);
  }

  /** @returns Whether any was selected. */
  clear(): boolean {
    const records = this.list();
    for (const record of records) this.set(record, false);
    this.uids.clear();
    return records.length > 0;
  }

  /** Relationships that cannot be selected are passed over. */
  setByIds(ids: Id[], selected: boolean): void {
    const { _oRelationships: relationships, _oShapes: shapes } = this.chart;
    const lines = shapes.list.filter((shape) => shapes.isRelationship(shape));
    for (const id of ids) {
      const record = relationships.records.find((one) => String(one.id) === String(id));
      if (record && (!selected || lines.some((line) => line.getEnableSelection(record)))) this.set(record, selected);
    }
  }
}
