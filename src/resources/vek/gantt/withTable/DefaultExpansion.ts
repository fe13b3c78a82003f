import type { FlatTreeBinding } from "vek/ui/model/ClientTreeBindingAdapter";
import type TreeTable from "vek/ui/table/TreeTable";
import type Hierarchy from "../config/Hierarchy";
import rowsToCollapse from "./rowsToCollapse";

/** Opens a table's tree to the levels that a hierarchy names, the first time that there are rows to show with it. */
export default class DefaultExpansion {
  private readonly begun = new Set<string>();
  /** Whole levels are opened, then trimmed by type as their rows arrive. Each row, known by its path, only once. */
  private trimming?: { key: string; binding: FlatTreeBinding; seen: Set<string> };
  private hasNewRows = false;

  constructor(private readonly table: TreeTable) {
    table.attachEvent("_rowsChanged", () => {
      this.hasNewRows = true;
    });
  }

  /** To be called whenever the rows or the hierarchy have changed. */
  follow(hierarchy?: Hierarchy): void {
    const levels = hierarchy?.getExpandedLevels() as unknown[][] | undefined;
    const binding = this.table.getBinding<FlatTreeBinding>("rows");
    const key = hierarchy?.getKey() ?? "";
    if (this.trimming?.key !== key) this.stop();
    if (!levels?.length || !binding?.getLength()) return;
    if (!this.begun.has(key)) {
      this.begun.add(key);
      this.trimming = { key, binding, seen: new Set() };
      this.hasNewRows = true;
      this.table.expandToLevel(levels.length - 1);
    }
    if (this.trimming?.binding !== binding) this.stop();
    else if (this.hasNewRows && binding.getLength() > 0 && !this.table._oSource.isLoading)
      this.trim(this.trimming, levels);
  }

  /** Rows that are still to come stay as they come. */
  stop(): void {
    this.trimming = undefined;
  }

  private trim({ binding, seen }: NonNullable<typeof this.trimming>, levels: unknown[][]): void {
    this.hasNewRows = false;
    const nodes = Array.from({ length: binding.getLength() }, (_, index) => binding.getNodeByIndex(index));
    const rows = nodes.map((node, index) => {
      const context = node?.context;
      const isNew = !!context && !seen.has(context.getPath());
      if (isNew) seen.add(context.getPath());
      return {
        level: node?.level ?? 0,
        isExpanded: isNew && binding.isExpanded(index),
        type: context?.getProperty("type"),
      };
    });
    if (nodes.every((node) => node?.context)) this.stop();
    for (const index of rowsToCollapse(rows, levels)) this.table.collapse(index);
  }
}
