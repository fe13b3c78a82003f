import type { FlatTreeBinding } from "vek/ui/model/ClientTreeBindingAdapter";
import type TreeTable from "vek/ui/table/TreeTable";
import type Hierarchy from "../config/Hierarchy";
import rowsToCollapse from "./rowsToCollapse";

/** Opens a table's tree to the levels that a hierarchy names, the first time that there are rows to show with it. */
export default class DefaultExpansion {
  private readonly done = new Set<string>();
  /** The key of the hierarchy whose levels have been opened, and are still to be trimmed. */
  private opened?: string;

  constructor(private readonly table: TreeTable) {}

  /** To be called whenever the rows or the hierarchy have changed; a service's levels arrive later. */
  follow(hierarchy?: Hierarchy): void {
    const levels = hierarchy?.getExpandedLevels() as unknown[][] | undefined;
    const binding = this.table.getBinding<FlatTreeBinding>("rows");
    if (!hierarchy || !levels?.length || this.done.has(hierarchy.getKey()) || !binding?.getLength()) return;
    if (this.opened !== hierarchy.getKey()) {
      this.opened = hierarchy.getKey();
      this.table.expandToLevel(levels.length - 1);
    }
    const length = binding.getLength();
    if (length === 0 || this.table._oSource.isLoading) return;
    this.done.add(hierarchy.getKey());
    const rows = Array.from({ length }, (_, index) => {
      const node = binding.getNodeByIndex(index);
      return {
        level: node?.level ?? 0,
        isExpanded: !!node?.context && binding.isExpanded(index),
        type: node?.context?.getProperty("type"),
      };
    });
    for (const index of rowsToCollapse(rows, levels)) this.table.collapse(index);
  }
}
