import dataContext, { type PointData } from "./dataContext";
import type { Model, Point } from "./types";

export interface SelectionEntry {
  data: PointData;
}

export interface SelectionChange {
  selected: SelectionEntry[];
  deselected: SelectionEntry[];
}

/** The selected points of a chart. They are known by their dimensions and measure, so they outlast a new model. */
export default class Selection {
  private model: Model | undefined;
  private rowKeys: string[] | undefined;
  private readonly chosen = new Map<string, PointData>();
  private lost: SelectionEntry[] = [];

  get isEmpty(): boolean {
    return this.chosen.size === 0;
  }

  get entries(): SelectionEntry[] {
    return [...this.chosen.values()].map((data) => ({ data: { ...data } }));
  }

  /** Points that are gone are forgotten, unless they only lie in another window of the same list. */
  follow(model: Model | undefined): void {
    const list = model?.table.pagedList;
    const isSameList = list !== undefined && list === this.model?.table.pagedList;
    this.model = model;
    this.rowKeys = undefined;
    if (this.isEmpty) return;
    const present = new Map(model?.points.map((point) => [this.keyOf(point), point]));
    for (const key of this.chosen.keys()) {
      const point = present.get(key);
      if (point && model) this.chosen.set(key, dataContext.of(point, model.table));
      else if (!isSameList) this.lost.push(...this.drop([key]));
    }
  }

  /** The points that have gone with their records since this was last asked. */
  takeLost(): SelectionEntry[] {
    return this.lost.splice(0);
  }

  has(point: Point): boolean {
    return !this.isEmpty && this.chosen.has(this.keyOf(point));
  }

  /** The points that one of the patterns names. */
  find(patterns: PointData[]): Point[] {
    const { model } = this;
    if (!model) return [];
    return [...new Set(patterns.flatMap((pattern) => model.points.filter(dataContext.matcher(pattern, model.table))))];
  }

  add(points: Point[]): SelectionChange {
    const selected: SelectionEntry[] = [];
    for (const point of points) {
      if (!this.model || this.has(point)) continue;
      const data = dataContext.of(point, this.model.table);
      this.chosen.set(this.keyOf(point), data);
      selected.push({ data: { ...data } });
    }
    return { selected, deselected: [] };
  }

  remove(points: Point[]): SelectionChange {
    return { selected: [], deselected: this.drop(points.map((point) => this.keyOf(point))) };
  }

  replace(points: Point[]): SelectionChange {
    const staying = new Set(points.map((point) => this.keyOf(point)));
    const deselected = this.drop([...this.chosen.keys()].filter((key) => !staying.has(key)));
    return { ...this.add(points), deselected };
  }

  /** What a click on the points does in the mode. "EXCLUSIVE" tells of every click, since apps act on each. */
  pick(points: Point[], mode: string): SelectionChange {
    if (mode === "EXCLUSIVE") return { ...this.replace(points), selected: this.entries };
    if (points.every((point) => this.has(point))) return this.remove(points);
    return mode === "SINGLE" ? this.replace(points) : this.add(points);
  }

  /** The same for the same point in every model. Records that are alike in all dimensions and units are counted. */
  keyOf({ row, measure }: Point): string {
    const table = this.model?.table;
    if (table && !this.rowKeys) {
      const counts = new Map<string, number>();
      this.rowKeys = Array.from({ length: table.length }, (_, index) => {
        const key = JSON.stringify([
          table.dimensions.map(({ id, values }) => [id, values[index]]),
          table.measures.map(({ unitOf }) => unitOf?.(index)),
        ]);
        counts.set(key, (counts.get(key) ?? 0) + 1);
        return `${key}${counts.get(key)} `;
      });
    }
    return this.rowKeys?.[row] + measure.id;
  }

  private drop(keys: string[]): SelectionEntry[] {
    return keys.flatMap((key) => {
      const data = this.chosen.get(key);
      this.chosen.delete(key);
      return data ? { data } : [];
    });
  }
}
