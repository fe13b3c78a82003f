import type Table from "vek/m/Table";
import type { VekEvent } from "vek/ui/base/Event";
import type ListBinding from "vek/ui/model/ListBinding";
import extendCard from "../generic/extendCard";

const ALWAYS_SHOWN = 3;

export default extendCard({
  onAfterRendering(): void {
    const columns = this.byId<Table>("ovpTable")?.getColumns() ?? [];
    for (const column of columns.slice(0, ALWAYS_SHOWN)) column.setStyleClass("vekTableColumnShow");
  },

  getCardItemsBinding(): ListBinding | undefined {
    return this.byId<Table>("ovpTable")?.getBinding<ListBinding>("items");
  },

  onColumnListItemPress(event: VekEvent): void {
    this._navigateFromItem(event);
  },
});
