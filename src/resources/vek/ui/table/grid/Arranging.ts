import Input from "vek/m/Input";
import Popover from "vek/m/Popover";
import NumberFormat from "vek/ui/core/format/NumberFormat";
import ClientModel from "vek/ui/model/ClientModel";
import Filter from "vek/ui/model/Filter";
import FilterType from "vek/ui/model/FilterType";
import type ODataListBinding from "vek/ui/model/odata/v2/ODataListBinding";
import type V4ListBinding from "vek/ui/model/odata/v4/ODataListBinding";
import Sorter from "vek/ui/model/Sorter";
import type Column from "../Column";
import getText from "../getText";
import type Table from "../Table";

const NUMBER_TYPE = /^Edm\.(S?Byte|Int\d+|Decimal|Double|Single)$/;

/** Sorts and filters the rows by their columns. */
export default class Arranging {
  private sorter?: Sorter;
  private readonly filters = new Map<Column, Filter>();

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

  /** A list of V4 goes back to its former order and filters if it can't get the rows by new ones. */
  takeBack(): void {
    const binding = this.table._oSource.binding as Partial<V4ListBinding> | undefined;
    if (!binding?.aContexts) return;
    const { aSorters = [], aFilters = [] } = binding;
    const columns = this.table.getColumns();
    if (this.sorter && !aSorters.includes(this.sorter)) {
      this.showOrder(
        aSorters[0],
        columns.find((column) => column.getSortProperty() === aSorters[0]?.sPath),
      );
    }
    this.filters.clear();
    for (const column of columns) {
      const filter = aFilters.find(({ sPath }) => sPath && sPath === column.getFilterProperty());
      if (filter) this.filters.set(column, filter);
      column.setFilterValue(filter ? String(filter.oValue1) : "");
    }
  }

  /** @returns False for a text that the column cannot be searched for. */
  filter(column: Column, text: string): boolean {
    const value = text.trim();
    const filter = value ? this.createFilter(column.getFilterProperty(), value) : undefined;
    if (value && !filter) return false;
    if (!this.table.fireFilter({ column, value })) return true;
    if (filter) this.filters.set(column, filter);
    else this.filters.delete(column);
    this.applyFilters();
    column.setFilterValue(value);
    return true;
  }

  /** A new binding gets the order and the filters that the header shows. */
  restore(): void {
    if (this.sorter && this.table.getColumns().some((column) => column.getSorted())) {
      this.table._oSource.binding?.sort(this.sorter);
    }
    if (this.filters.size) this.applyFilters();
  }

  /** The filter of a column that is gone could not be taken back by the user. */
  dropOrphans(): void {
    const orphans = [...this.filters.keys()].filter((column) => column.getParent() !== this.table);
    for (const column of orphans) this.filters.delete(column);
    if (orphans.length) this.applyFilters();
  }

  openFilter(place: number): void {
    const { table } = this;
    const column = table._oPlan.columnAt(place);
    if (!column?.getFilterProperty()) return;
    const input = new Input({ placeholder: getText("TABLE_FILTER"), valueStateText: getText("TABLE_FILTER_NUMBER") });
    const popover = new Popover({ title: getText("TABLE_FILTER"), placement: "Bottom", content: [input] });
    const apply = () => {
      const isTaken = input.getValue() === column.getFilterValue() || this.filter(column, input.getValue());
      input.setValueState(isTaken ? "None" : "Error");
      return isTaken;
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

  /** In the page any value is searched as a text; a service compares numbers. */
  private createFilter(path: string, text: string): Filter | undefined {
    if (!path) return undefined;
    const number = NumberFormat.getFloatInstance({ parseAsString: true }).parse(text);
    if (this.table._oSource.binding?.oModel instanceof ClientModel) {
      const wanted = text.toLowerCase();
      const test = (value: unknown) => {
        const isThatNumber = typeof value === "number" && String(value) === number;
        return (
          isThatNumber ||
          String(value ?? "")
            .toLowerCase()
            .includes(wanted)
        );
      };
      return new Filter({ path, test });
    }
    if (!this.holdsNumbers(path)) return new Filter(path, "Contains", text);
    return typeof number === "string" ? new Filter(path, "EQ", number) : undefined;
  }

  private holdsNumbers(path: string): boolean {
    const source = this.table._oSource;
    const binding = source.binding as ODataListBinding | undefined;
    const metadata = binding?._getModel?.().oMetadata;
    const entityType = metadata?._getEntityTypeByPath(binding?._getResolvedPath());
    const type = entityType && metadata?._getPropertyMetadata(entityType, path)?.type;
    return type ? NUMBER_TYPE.test(type) : typeof source.contextAt(0)?.getProperty(path) === "number";
  }
}
