import type { Datum, RowInfo } from "../drawingRecords";
import type GanttChart from "../GanttChart";
import Utility from "../misc/Utility";
import selectedFlag from "./selectedFlag";

export type Id = string | number;

export interface SelectedShape {
  shapeUid: string;
  shapeData: Datum;
  objectInfoRef: RowInfo;
}

/**
 * The selected shapes of a chart, in all its rows. They are known by their uids, so they stay selected when the data are
 * read again or their rows are folded away. Each shape datum's `selected` says so too, and can select it.
 */
export default class ShapeSelection {
  /** By uid, in the order of selection. */
  private readonly selected = new Map<string, SelectedShape>();
  /** The uid that each datum was selected under. */
  private readonly uids = new WeakMap<Datum, string>();
  /** The ids that were asked for before their rows were drawn. */
  private readonly awaited = new Set<string>();

  constructor(private readonly chart: GanttChart) {}

  has(datum: Datum): boolean {
    return this.selected.has(this.chart._oUids.of(datum) ?? "");
  }

  /** Those in the rows that the table has now. */
  list(): SelectedShape[] {
    const records = this.chart._oRecords;
    records.all();
    return [...this.selected.values()].filter((entry) => records.isCurrent(entry.objectInfoRef));
  }

  /** After a refresh a service has read only the rows in view, and the user means the others, too. */
  requestRows(): void {
    if (this.isIncomplete) this.chart._oRecords.loadAll();
  }

  /** Whether rows with selected shapes may still be on their way. */
  get isAwaited(): boolean {
    return this.chart._oRecords.isLoadingMissing && this.isIncomplete;
  }

  /** A shape that has left its row isn't missing, as long as the row is there. */
  private get isIncomplete(): boolean {
    return [...this.selected.values()].some(({ objectInfoRef }) => !this.chart._oRecords.current(objectInfoRef));
  }

  /** Takes note of the data of records that have just been read. */
  adopt(records: RowInfo[]): void {
    for (const record of records) {
      if (this.has(record.data)) this.add(record.data, record);
      for (const datum of this.chart._oRecords.dataOf(record)) {
        const isWanted = selectedFlag.isGiven(datum) || this.awaited.has(String(datum.id));
        if (this.has(datum) || this.forgetFormerUid(datum) || isWanted) this.add(datum, record);
      }
    }
  }

  /** @returns Whether it was not selected before. */
  add(datum: Datum, row: RowInfo): boolean {
    const shapeUid = this.chart._oUids.of(datum) ?? "";
    const isNew = !this.selected.has(shapeUid);
    this.selected.set(shapeUid, { shapeUid, shapeData: datum, objectInfoRef: row });
    this.uids.set(datum, shapeUid);
    this.flag(shapeUid, datum, true);
    return isNew;
  }

  remove(datum: Datum): boolean {
    return this.drop(this.chart._oUids.of(datum) ?? "", datum);
  }

  /** @returns Whether any was selected. */
  clear(): boolean {
    this.awaited.clear();
    const hadAny = this.list().length > 0;
    for (const { shapeUid, shapeData } of this.selected.values()) this.drop(shapeUid, shapeData);
    return hadAny;
  }

  /** Selects them again once they have come to other rows. */
  await(data: Datum[]): void {
    for (const { id } of data) if (id !== undefined) this.awaited.add(String(id));
  }

  /** Shapes that cannot be selected are passed over. */
  addByIds(ids: Id[]): void {
    const { _oRecords: records, _oShapes: shapes } = this.chart;
    const wanted = new Set(ids.map(String));
    const rows = records.all();
    if (this.chart._oRows.drawn.length === 0) for (const id of wanted) this.awaited.add(id);
    for (const row of rows) {
      for (const datum of records.dataOf(row).filter(({ id }) => wanted.has(String(id)))) {
        if (shapes.drawing(datum).some((shape) => shape.getEnableSelection(datum, row))) this.add(datum, row);
      }
    }
  }

  removeByIds(ids: Id[]): void {
    const unwanted = new Set(ids.map(String));
    for (const id of unwanted) this.awaited.delete(id);
    this.chart._oRecords.all();
    for (const { shapeUid, shapeData } of this.selected.values())
      if (unwanted.has(String(shapeData.id))) this.drop(shapeUid, shapeData);
  }

  addAllOfRows(ids: Id[]): void {
    const records = this.chart._oRecords;
    const wanted = new Set(ids.map(String));
    for (const row of records.all().filter(({ id }) => wanted.has(String(id)))) {
      for (const datum of records.dataOf(row)) this.add(datum, row);
    }
  }

  private drop(uid: string, datum: Datum): boolean {
    this.flag(uid, datum, false);
    this.awaited.delete(String(datum.id));
    return this.selected.delete(uid);
  }

  /** A datum gets another uid when an expanded chart takes it up or lets it go. @returns Whether it was selected. */
  private forgetFormerUid(datum: Datum): boolean {
    const uid = this.uids.get(datum) ?? "";
    return this.selected.get(uid)?.shapeData === datum && this.selected.delete(uid);
  }

  /** A shape without a data name draws the row's own object, whose `selected` is not the chart's to write. */
  private flag(uid: string, datum: Datum, selected: boolean): void {
    if (Utility.getShapeDataNameByUid(uid)) selectedFlag.write(datum, selected, this.chart);
  }
}
