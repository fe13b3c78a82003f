import Binding from "vek/ui/model/Binding";
import ClientModel from "vek/ui/model/ClientModel";
import type { FlatTreeBinding } from "vek/ui/model/ClientTreeBindingAdapter";
import type { Datum, RowInfo, RowObject } from "../drawingRecords";
import type GanttChart from "../GanttChart";
import Utility from "../misc/Utility";
import readRow from "./readRow";

const UNPLACED = { uid: "", y: 0, rowHeight: 0 };

/**
 * Turns the rows of a chart's table into records for drawing: for each row a main record, followed by those of the
 * charts that are expanded under it. Rows are read when they are asked for, and kept until the data change.
 */
export default class RowRecords {
  /** By row index. */
  private cache: RowInfo[][] = [];
  private complete?: RowInfo[];
  /** Since the data have changed last. */
  private hasLookedForMissing = false;
  /** What `loadAll` has asked for last: the number of missing rows. */
  private requested?: { binding: FlatTreeBinding; missing: number };
  private watcher?: Binding;
  /** The keys of the chart schemes that are open, by the uid of their row. */
  private readonly expanded = new Map<string, Set<string>>();

  constructor(private readonly chart: GanttChart) {}

  get binding(): FlatTreeBinding | undefined {
    return this.chart._oTT.getBinding("rows") as FlatTreeBinding | undefined;
  }

  forget(): void {
    this.cache = [];
    this.complete = undefined;
    this.hasLookedForMissing = false;
  }

  /** A service's binding tells of its rows, but not of changes to the entities that hang on them. */
  watchModel(): void {
    const model = this.binding?.getModel();
    if (model === this.watcher?.getModel()) return;
    this.stopWatching();
    if (!model || model instanceof ClientModel) return;
    this.watcher = Object.assign(new Binding(model, "/"), { checkUpdate: () => this.chart._readAnew() });
    model.addBinding(this.watcher);
  }

  stopWatching(): void {
    this.watcher?.destroy();
    this.watcher = undefined;
  }

  /**
   * Asks a service for the rows that are missing, after each refresh too. A read that fails, or brings none of them, is not
   * repeated without end.
   */
  loadAll(): void {
    const { binding, requested } = this;
    if (!binding || this.hasLookedForMissing) return;
    this.hasLookedForMissing = true;
    const length = binding.getLength();
    let missing = 0;
    for (let index = 0; index < length; index++) if (!binding.getContextByIndex(index)) missing++;
    const hasFailed = this.chart._oTT._oSource.hasFailed;
    if (!missing || hasFailed) this.requested = undefined;
    else if (requested?.binding !== binding || requested.missing !== missing) {
      this.requested = { binding, missing };
      binding.getContexts(0, length);
    }
  }

  get isLoadingMissing(): boolean {
    return !!this.requested && this.chart._oTT._oSource.isLoading;
  }

  /** None for a row that is not there, or not loaded yet. */
  of(index: number): RowInfo[] {
    if (this.cache[index]) return this.cache[index];
    const records = this.read(index);
    if (records.length > 0) this.cache[index] = records;
    this.chart._oSelection.adopt(records);
    return records;
  }

  /** The same list for as long as the data stay the same. */
  all(): RowInfo[] {
    this.complete ??= Array.from({ length: this.binding?.getLength() ?? 0 }, (_, index) => this.of(index)).flat();
    return this.complete;
  }

  isCurrent(record: RowInfo): boolean {
    return this.of(record.rowIndex).includes(record);
  }

  /** A drawn record as it is now: its row may have been read again or have moved since. Nothing if it is not there. */
  current(drawn: RowInfo): RowInfo | undefined {
    if (this.isCurrent(drawn)) return drawn;
    const mains = () => this.all().filter((record) => !record.index);
    const path = drawn.data.id !== undefined && Utility.getObjectIdByUid(drawn.uid, true);
    const main =
      [...this.of(drawn.rowIndex).slice(0, 1), ...mains()].find((record) => isSameRow(record, drawn)) ??
      (path && mains().find(({ uid }) => Utility.getObjectIdByUid(uid, true) === path));
    const isLine = ({ index, chartScheme }: RowInfo) => index === drawn.index && chartScheme === drawn.chartScheme;
    return main ? this.of(main.rowIndex).find(isLine) : undefined;
  }

  /** The same for a datum. */
  currentDatum(datum: Datum, row: RowInfo): { datum: Datum; row: RowInfo } | undefined {
    if (this.isCurrent(row)) return { datum, row };
    const found = this.current(row);
    // While a row is read again, it is shown as it was.
    if (!found) return row.contextObj?.getObject() ? { datum, row } : undefined;
    if (datum === row.data) return { datum: found.data, row: found };
    const name = Utility.getShapeDataNameByUid(this.chart._oUids.of(datum));
    const held = this.of(found.rowIndex).flatMap((record) =>
      this.dataOf(record).map((one) => ({ datum: one, row: record })),
    );
    const hasName = (one: Datum) => Utility.getShapeDataNameByUid(this.chart._oUids.of(one)) === name;
    return (
      held.find((one) => one.datum === datum) ??
      held.find((one) => String(one.datum.id) === String(datum.id) && hasName(one.datum))
    );
  }

  /** The shape data of a record. Those that an expanded chart shows belong to the record of their line in it. */
  dataOf(record: RowInfo): Datum[] {
    const lists = this.chart.getShapeDataNames().map((name: string) => record.data[name]);
    return lists.flat().filter((datum?: Datum) => this.chart._oUids.of(datum)?.startsWith(`${record.uid}|DATA:`));
  }

  /** Opens or closes charts under rows, as far as the rows' types allow them. */
  expand(isExpand: boolean, schemeKeys: string[], indices: number[]): void {
    for (const index of indices) {
      const [main] = this.of(index);
      if (!main?.uid) continue;
      const open = this.expanded.get(main.uid) ?? new Set();
      for (const key of schemeKeys) {
        if (!isExpand) open.delete(key);
        else if (this.chart._oSchemes.canExpand(main.data, key)) open.add(key);
      }
      if (open.size > 0) this.expanded.set(main.uid, open);
      else this.expanded.delete(main.uid);
    }
    this.forget();
  }

  /** The base rows that a row takes with its charts. Rows without an expanded chart are all as tall as the first. */
  spanOf(index: number): number {
    const [main] = this.of(index);
    if (!main) return 1;
    return (this.expanded.has(main.uid) ? main.visibleRowSpan : (this.of(0)[0] ?? main).rowSpan) ?? 1;
  }

  private read(rowIndex: number): RowInfo[] {
    const { chart, binding } = this;
    const names = chart.getShapeDataNames();
    const contextObj = binding?.getContextByIndex(rowIndex);
    const data = readRow(contextObj, names);
    if (!contextObj || !data) return [];
    const source = { bindingObj: binding, bindingInfo: chart._oTT.getBindingInfo("rows"), rowIndex, ...UNPLACED };
    const id = data.id ?? contextObj.getPath();
    const main: RowInfo = { ...source, contextObj, data, id, index: 0, ...chart._oSchemes.mainOf(data) };
    Utility.generateRowUid([main], undefined, names, undefined, chart._oUids.give);
    main.objectPath = Utility.getObjectIdByUid(main.uid, true)?.replaceAll("|", ".");

    const lines = [...(this.expanded.get(main.uid) ?? [])].flatMap((chartScheme): RowInfo[] => {
      const { scheme, dataNames } = chart._oSchemes.expansion(chartScheme) ?? {};
      if (!scheme || !dataNames) return [];
      const look = { rowSpan: scheme.getRowSpan(), icon: scheme.getIcon(), name: scheme.getName() };
      const common = { ...source, ...look, id, parentId: id, chartScheme, closeIcon: "./image/closeChart.png" };
      return splitIntoLines(data, dataNames).map((line, index) => ({ ...common, data: line, index: index + 1 }));
    });
    Utility.generateRowUid(lines, undefined, names, undefined, chart._oUids.give);
    main.visibleRowSpan = [main, ...lines].reduce((sum, record) => sum + record.rowSpan, 0);
    return [main, ...lines];
  }
}

/** Contexts go along with the records that they stand for. */
function isSameRow({ contextObj: one }: RowInfo, { contextObj: other }: RowInfo): boolean {
  const model = one?.getModel();
  return !!other && model === other.getModel() && model.keyOf(one) === model.keyOf(other);
}

/** A datum names its line, counted from 1, by `rowIndex`. One without is shown in every line. */
function splitIntoLines(row: RowObject, names: string[]): RowObject[] {
  const lists = names.flatMap((name) => (Array.isArray(row[name]) ? { name, data: row[name] as Datum[] } : []));
  const lineOf = (datum?: Datum) => Number(datum?.rowIndex) || 0;
  const length = lists.flatMap(({ data }) => data).reduce((most, datum) => Math.max(most, lineOf(datum)), 0);
  return Array.from({ length }, (_, index) => {
    const isShown = (datum: Datum) => datum && [0, index + 1].includes(lineOf(datum));
    return Object.fromEntries(lists.map(({ name, data }) => [name, data.filter(isShown)]));
  });
}
