/*
 * Translates between the frame's selection entries and the points or groups that callers name by
 * record index, measures and dimension values. Changes share one path that checks behaviour, mode
 * and binding, and only then builds the entries and hands them to the frame. Reads take the
 * frame's entries back, merge those that mean the same point or group, and come out empty under
 * another behaviour. The dataset links a record index to its context.
 */
import type Context from "vek/ui/model/Context";
import type { SelectionEntry } from "vek/viz/model/Selection";
import type VizFrame from "vek/viz/pelto/controls/VizFrame";
import type FlattenedDataset from "vek/viz/pelto/data/FlattenedDataset";
import type Chart from "../Chart";
import type { SelectedPoint } from "./DrillStack";
import selectionContexts, { type DataPoint, type Group } from "./selectionContexts";

type Action = "set" | "add" | "remove";
type GroupKind = "CATEGORY" | "SERIES";

const FEEDS = { CATEGORY: ["categoryAxis", "timeAxis"], SERIES: ["color", "categoryAxis2"] };

/** The selection as apps read and change it. The frame holds it; each operation works in its own behaviour only. */
export default class ChartSelection {
  constructor(
    private readonly chart: Chart,
    private readonly frame: VizFrame,
    private readonly dataset: FlattenedDataset,
  ) {}

  changePoints(action: Action, points: DataPoint[]): void {
    this.change(action, "DATAPOINT", () =>
      selectionContexts.buildSelectionVizCtx(
        this.chart._getVisibleMeasures(),
        this.dataset.getDimensions().map((dimension) => dimension.getIdentity()),
        (index) => this.contextAt(index)?.getObject(),
        points,
      ),
    );
  }

  changeGroups(action: Action, kind: GroupKind, groups: Group[]): void {
    this.change(action, kind, () => groups.map(selectionContexts.toVizCSCtx));
  }

  /**
   * The count is of the frame's entries, not of the merged points: two entries for record 4, one
   * with measure A and one with B, give a count of 2 but one data point with both measures.
   */
  readPoints(): { count: number; dataPoints: (DataPoint & { context?: Context })[] } {
    const entries = this.read("DATAPOINT");
    const pointOf = selectionContexts.fromVizCtx(this.chart._getVisibleMeasures());
    const byIndex = new Map<number, string[]>();
    for (const { index, measures } of entries.map(({ data }) => pointOf(data))) {
      byIndex.set(index, [...new Set([...(byIndex.get(index) ?? []), ...measures])]);
    }
    const dataPoints = [...byIndex]
      .sort(([a], [b]) => a - b)
      .map(([index, measures]) => ({ index, measures, context: this.contextAt(index) }));
    return { count: entries.length, dataPoints };
  }

  /**
   * Reduces each entry to the visible dimensions on the feeds of this kind, so entries that differ
   * only in other dimensions become one group.
   */
  readGroups(kind: GroupKind): Group[] {
    const fed = this.frame.getFeeds().flatMap((feed) => (FEEDS[kind].includes(feed.getUid()) ? feed._getNames() : []));
    const dimensions = this.chart._getVisibleDimensions().filter((name) => fed.includes(name));
    const pointOf = selectionContexts.fromVizCtx(this.chart._getVisibleMeasures());
    const patterns: SelectionEntry[] = [];
    for (const { data } of this.read(kind)) {
      const pattern = Object.fromEntries(dimensions.map((name) => [name, data[name]]));
      // Set before the comparison, so that series with equal dimension values but different
      // measures stay apart.
      if (kind === "SERIES") pattern.measureNames = pointOf(data).measures[0];
      if (!patterns.some((known) => selectionContexts.match(known.data, pattern, []))) patterns.push({ data: pattern });
    }
    return patterns.map(selectionContexts.fromVizCSCtx);
  }

  /** The selected points, in any behaviour. On a time axis they have dates, where the records may hold texts. */
  readAsStored(): SelectedPoint[] {
    const dated = this.dataset.getDimensions().flatMap((one) => (one.getDataType() ? one.getIdentity() : []));
    return this.frame.vizSelection().map(({ data }) => {
      const context = this.contextAt(Number(data._context_row_number));
      // The record's values come last and so replace the point's own; a point whose record has no
      // context keeps what it has.
      return { ...data, ...Object.fromEntries(context ? dated.map((name) => [name, context.getProperty(name)]) : []) };
    });
  }

  clear(): void {
    this.frame.vizSelection([], { clearSelection: true });
  }

  private contextAt(index: number): Context | undefined {
    return this.dataset.findContext({ _context_row_number: index });
  }

  private read(behavior: string): SelectionEntry[] {
    return this.behavesAs(behavior) ? this.frame.vizSelection() : [];
  }

  /**
   * Entries come as a function because they must be built after the updaters have run, from the
   * fields then in force.
   */
  private change(action: Action, behavior: string, createEntries: () => SelectionEntry[]): void {
    const { chart } = this;
    if (!this.behavesAs(behavior) || chart.getSelectionMode() === "NONE" || !chart.getBinding("data")) return;
    chart._runUpdaters();
    if (action === "set") this.clear();
    // An add goes out as MULTIPLE whatever the chart's own mode is; a remove passes no mode.
    const selectionMode = action === "set" ? chart.getSelectionMode() : "MULTIPLE";
    this.frame.vizSelection(createEntries(), action === "remove" ? { deselection: true } : { selectionMode });
  }

  private behavesAs(behavior: string): boolean {
    return this.chart.getSelectionBehavior().toUpperCase() === behavior;
  }
}
