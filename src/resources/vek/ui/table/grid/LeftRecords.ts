import ClientModel from "vek/ui/model/ClientModel";
import type RowSource from "./RowSource";

/** Tells selected records that have left the list, since somebody else has closed them, from those in rows yet to be read. */
export default class LeftRecords {
  /** By row, as they were read last. */
  private readonly seen = new Map<number, unknown>();
  private readonly left = new Set<unknown>();

  constructor(private readonly source: RowSource) {}

  has(record: unknown): boolean {
    return this.left.has(record);
  }

  clear(): void {
    this.seen.clear();
    this.left.clear();
  }

  /** Before the first one is selected. */
  begin(): void {
    if (!this.seen.size) this.look();
  }

  /** After a change of the list. @param missing The selected records without a row. */
  follow(missing: ReadonlySet<unknown>): void {
    for (const record of this.left) if (!missing.has(record)) this.left.delete(record);
    const former = missing.size > this.left.size ? [...this.seen].sort(([a], [b]) => a - b) : [];
    const places = this.look();
    let before = 0;
    for (const [at, [, record]] of former.entries()) {
      const place = places.get(record);
      if (place !== undefined) before = place;
      else if (missing.has(record) && !this.has(record)) {
        const next = former.slice(at).find(([, other]) => (places.get(other) ?? -1) > before);
        const after = next ? places.get(next[1]) : this.source.length - 1;
        // It was between these two, and no row there has yet to be read.
        if (this.source.areAtHand(before, after ?? -1)) this.left.add(record);
      }
    }
  }

  private look(): Map<unknown, number> {
    const { source } = this;
    const places = new Map<unknown, number>();
    // A client's model has all of them, and what lacks a row in a tree may be in a closed branch.
    const isPaged = !source.tree && !(source.binding?.getModel() instanceof ClientModel);
    for (const index of isPaged ? source.readIndices : []) {
      const context = source.contextAt(index);
      const record = context && source.recordOf(context);
      if (!record) continue;
      this.seen.set(index, record);
      places.set(record, index);
    }
    return places;
  }
}
