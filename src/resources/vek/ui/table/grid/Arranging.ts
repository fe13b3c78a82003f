import ShownText from "vek/m/helpers/ShownText";
import searchFilter from "vek/m/helpers/searchFilter";
import Input from "vek/m/Input";
import MessageToast from "vek/m/MessageToast";
import Popover from "vek/m/Popover";
import type Filter from "vek/ui/model/Filter";
import FilterType from "vek/ui/model/FilterType";
import whenDescribed from "vek/ui/model/odata/whenDescribed";
import ParseException from "vek/ui/model/ParseException";
import Sorter from "vek/ui/model/Sorter";
import type Column from "../Column";
import getText from "../getText";
import type Table from "../Table";

/** Sorts and filters the rows by their columns. */
export default class Arranging {
  private sorter?: Sorter;
  private readonly filters = new Map<Column, Filter>();
  /** What the user has typed for each filter. */
  private readonly texts = new WeakMap<Filter, string>();
  /** What the app has filtered by while there were no rows, as with a view that it restores at its start. */
  private readonly early = new Map<Column, string>();

  /** Columns that have shown that they filter. An app may also filter by one that the user never sees. */
  private seen = new Set<Column>();

  constructor(private readonly table: Table) {}

  sort(column: Column, sortOrder: VekTypes["vek.ui.table.SortOrder"]): void {
    const { table } = this;
    if (!column.getSortProperty() || !table.fireSort({ column, sortOrder })) return;
    const sorter = new Sorter(column.getSortProperty(), sortOrder === "Descending");
    // First, since the binding may refuse.
    table._oSource.binding?.sort(sorter);
    this.showOrder(sorter, column);
  }

  private showOrder(sorter?: Sorter, sorted?: Column): void {
    for (const column of this.table.getColumns()) column.setSorted(column === sorted);
    sorted?.setSortOrder(sorter?.bDescending ? "Descending" : "Ascending");
    this.sorter = sorter;
  }

  /** An app may give the rows another order than the one that the header shows, or none. */
  followOrder(): void {
    const [first, ...others]: Sorter[] = this.table._oSource.binding?.aSorters ?? [];
    if (!this.sorter || [first, ...others].includes(this.sorter)) return;
    const sorted = first && this.table.getColumns().find((column) => column.getSortProperty() === first.sPath);
    this.showOrder(first, sorted);
  }

  /** A list goes back to its former order and filters if its service can't give the rows by new ones. */
  takeBack(): void {
    const { aFilters = [] } = this.table._oSource.binding ?? {};
    const columns = this.table.getColumns();
    this.followOrder();
    this.filters.clear();
    for (const column of columns) {
      const path = column.getFilterProperty();
      const filter = aFilters.find(
        (one) => path && path === (one.sPath ?? (this.texts.has(one) && one.aFilters?.[0].sPath)),
      );
      if (filter) this.filters.set(column, filter);
      column.setFilterValue(this.textInForce(column));
    }
  }

  /** @returns What to tell the user of a text that the column cannot be searched for. */
  filter(column: Column, text: string): string | undefined {
    const { table } = this;
    const { binding } = table._oSource;
    const waiting = table.lifetime.renew(`text for ${column.getId()}`);
    const isMeant = text.trim() && column.getFilterProperty();
    this.early.delete(column);
    if (isMeant && !binding) {
      this.early.set(column, text);
      column.setFilterValue(text.trim());
      return undefined;
    }
    const described = isMeant && binding && whenDescribed(binding);
    if (!described) return this.filterNow(column, text);
    // Only then can a number be told from a name, and no service looks for a part of a number.
    column.setFilterValue(text.trim());
    described.then(() => {
      if (!waiting.hasEnded) this.filterLate(column, () => this.filterNow(column, text));
    });
    return undefined;
  }

  private filterLate(column: Column, filter: () => string | undefined): void {
    if (column.getParent() !== this.table) return;
    column.setFilterValue(this.textInForce(column));
    const refusal = filter();
    if (refusal) MessageToast.show(refusal);
  }

  private textInForce(column: Column): string {
    const filter = this.filters.get(column);
    return filter ? (this.texts.get(filter) ?? String(filter.oValue1)) : "";
  }

  private filterNow(column: Column, text: string): string | undefined {
    const { binding } = this.table._oSource;
    const value = text.trim();
    const path = column.getFilterProperty();
    const model = this.table._oSource.getInfo()?.model;
    const shown = new ShownText(this.table, () => column.getTemplate(), model, path);
    let filter: Filter | undefined;
    try {
      filter = value && path && binding ? searchFilter(binding, path, value, shown) : undefined;
    } catch (refusal) {
      if (!(refusal instanceof ParseException)) throw refusal;
      return refusal.message;
    }
    if ((value && !filter) || !this.table.fireFilter({ column, value })) return undefined;
    this.table.lifetime.renew(`filter of ${column.getId()}`).own(shown);
    if (filter) {
      this.filters.set(column, filter);
      this.texts.set(filter, value);
    } else {
      this.filters.delete(column);
    }
    this.applyFilters();
    column.setFilterValue(value);
    return undefined;
  }

  /** A new binding gets the order and the filters that the header shows. */
  restore(): void {
    if (this.sorter && this.table.getColumns().some((column) => column.getSorted())) {
      this.table._oSource.binding?.sort(this.sorter);
    }
    if (this.filters.size) this.applyFilters();
    for (const [column, text] of [...this.early]) this.filterLate(column, () => this.filter(column, text));
  }

  /** The filter of a column that is gone, or was hidden since, could not be seen nor taken back by the user. */
  dropOrphans(): void {
    const columns = [...this.filters.keys()];
    const isGone = (column: Column) => column.getParent() !== this.table;
    const orphans = columns.filter((column) => isGone(column) || (!column.getVisible() && this.seen.has(column)));
    this.seen = new Set(columns.filter((column) => column.getVisible()));
    for (const column of orphans) {
      this.filters.delete(column);
      if (!column.bIsDestroyed) column.setFilterValue("");
    }
    if (orphans.length) this.applyFilters();
  }

  openFilter(place: number): void {
    const { table } = this;
    const column = table._oPlan.columnAt(place);
    if (!column?.getFilterProperty()) return;
    const input = new Input({ placeholder: getText("TABLE_FILTER") });
    const popover = new Popover({ title: getText("TABLE_FILTER"), placement: "Bottom", content: [input] });
    const apply = () => {
      const refusal = input.getValue() === column.getFilterValue() ? undefined : this.filter(column, input.getValue());
      input.setValueState(refusal ? "Error" : "None").setValueStateText(refusal);
    };
    input.setValue(column.getFilterValue()).addAriaLabelledBy(column.getId()).attachChange(apply);
    input.addEventDelegate({ onvekenter: () => input.getValueState() === "None" && popover.close() });
    popover.addStyleClass("vekUiTableFilter").attachAfterClose(() => popover.destroy());
    table.setAggregation("_filter", null, true);
    table.setAggregation("_filter", table.lifetime.renew("filter").own(popover), true);
    popover.openBy(column as never);
  }

  private applyFilters(): void {
    this.table._oSource.binding?.filter([...this.filters.values()], FilterType.Control);
  }
}
