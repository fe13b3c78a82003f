import Configuration from "vek/ui/core/Configuration";
import log from "vek.util.log";
import ColumnListItem from "../ColumnListItem";
import copyBinding from "../helpers/copyBinding";
import type P13nColumnsItem from "../P13nColumnsItem";
import type P13nColumnsPanel from "../P13nColumnsPanel";
import type P13nItem from "../P13nItem";
import Text from "../Text";

export interface ColumnState {
  columnKey: string;
  index?: number;
  visible?: boolean;
  width?: string;
}

type Keyed = { getColumnKey(): string } | { columnKey: string } | ColumnListItem;

const KEY = "P13nColumnKey";
const WIDTH = "P13nColumnWidth";

function keyOf(entry: Keyed): string {
  if ("getColumnKey" in entry) return entry.getColumnKey();
  return "columnKey" in entry ? entry.columnKey : (entry.data(KEY) as string);
}

const textOf = (row: ColumnListItem): string => (row.getCells()[0] as Text).getText();

const isSet = <Value>(value: Value | null | undefined): value is Value => value !== null && value !== undefined;

/** The members with which the columns panel keeps its rows in step with its items and columns items. */
const columnRows = {
  _keyOf: keyOf,
  _textOf: textOf,

  _getRows(this: P13nColumnsPanel): ColumnListItem[] {
    return this._oTable.getItems() as ColumnListItem[];
  },

  _getArrayIndexByItemKey(key: string | null | undefined, entries: Keyed[]): number {
    return key ? entries.findIndex((entry) => keyOf(entry) === key) : -1;
  },

  _getColumnsItemByKey(this: P13nColumnsPanel, key: string): P13nColumnsItem | undefined {
    const items = this.getColumnsItems();
    return items[this._getArrayIndexByItemKey(key, items)];
  },

  _createNewTableItemBasedOnP13nItem(this: P13nColumnsPanel, item?: P13nItem | null): ColumnListItem | null {
    if (!item) return null;
    const row = new ColumnListItem({ type: "Active", cells: [new Text()] });
    this._describeColumn(row, item);
    return row;
  },

  /** As it is before the user has decided anything. */
  _describeColumn(row: ColumnListItem, item: P13nItem): void {
    const cell = row.getCells()[0] as Text;
    if (cell.isBound("text")) cell.unbindProperty("text");
    if (item.getText() || !copyBinding(item, "text", cell)) cell.setText(item.getText());
    row.setSelected(item.getVisible()).setTooltip(item.getTooltip_Text());
    row.data(KEY, item.getColumnKey()).data(WIDTH, item.getWidth());
  },

  _addTableItem(this: P13nColumnsPanel, item: P13nItem): void {
    this._insertTableItem(this._getRows().length, item);
  },

  _insertTableItem(this: P13nColumnsPanel, position: number, item: P13nItem): void {
    const row = this._createNewTableItemBasedOnP13nItem(item);
    if (!row) return;
    const columnsItem = this._getColumnsItemByKey(item.getColumnKey());
    if (columnsItem) showState(columnsItem, row);
    this._mRows.set(item, row);
    this._oTable.insertItem(row, Math.min(columnsItem?.getIndex() ?? position, this._getRows().length));
  },

  _applyColumnsItem2TableItem(this: P13nColumnsPanel, item?: P13nColumnsItem, row?: ColumnListItem): void {
    const count = this._getRows().length;
    if (!item || !row || count === 0) return;
    const index = item.getIndex();
    const before = this._aExistingColumnsItems ?? [];
    const isNewIndex = before[this._getArrayIndexByItemKey(item.getColumnKey(), before)]?.index !== index;
    if (isSet(index) && isNewIndex && index >= 0 && index <= count) this._placeRow(row, index);
    showState(item, row);
  },

  _placeRow(this: P13nColumnsPanel, row: ColumnListItem, index: number): void {
    if (this._oTable.indexOfItem(row) !== index) this._oTable.insertItem(row, index);
  },

  /** Applies the columns item to its row, or else all of them. */
  _updateTableItems(this: P13nColumnsPanel, only?: P13nColumnsItem): void {
    const rows = this._getRows();
    const rowOf = (item: P13nColumnsItem) => rows[this._getArrayIndexByItemKey(item.getColumnKey(), rows)];
    if (only) {
      this._applyColumnsItem2TableItem(only, rowOf(only));
      return;
    }
    // Rows with an index wait at the end and take their places from the top, so that none pushes another aside.
    const items = this.getColumnsItems().sort((first, second) => (first.getIndex() ?? 0) - (second.getIndex() ?? 0));
    this._aExistingColumnsItems = undefined;
    for (const item of items) if ((item.getIndex() ?? -1) >= 0) this._oTable.addItem(rowOf(item));
    for (const item of items) this._applyColumnsItem2TableItem(item, rowOf(item));
  },

  /** The visible columns come first; the others follow by name. */
  _reOrderExistingTableItems(this: P13nColumnsPanel): void {
    const unselected = this._getRows().filter((row) => !row.getSelected());
    try {
      const { compare } = new Intl.Collator(Configuration.current.getLanguageTag(), { numeric: true });
      unselected.sort((first, second) => compare(textOf(first), textOf(second)));
    } catch (error) {
      if (!(error instanceof RangeError)) throw error;
      log.error("vek.m.P13nColumnsPanel : no available Language/Locale to sort table items");
    }
    for (const row of unselected) this._oTable.addItem(row);
  },

  _extractExistingColumnsItems(this: P13nColumnsPanel): ColumnState[] {
    return this.getColumnsItems().map((item) => ({
      columnKey: item.getColumnKey(),
      index: item.getIndex(),
      visible: item.getVisible(),
      width: item.getWidth(),
    }));
  },

  _extractExistingTableItems(this: P13nColumnsPanel): ColumnState[] {
    return this._getRows().map((row, index) => ({
      columnKey: keyOf(row),
      index,
      visible: row.getSelected(),
      width: row.data(WIDTH) as string,
    }));
  },

  /** Whether the rows differ from those of the first drawing. */
  _getTableItemsChangeStatus(this: P13nColumnsPanel): boolean {
    const now = this._extractExistingTableItems();
    const fields = ["columnKey", "index", "visible", "width"] as const;
    return this._aExistingTableItems?.some((row, at) => fields.some((name) => row[name] !== now[at]?.[name])) ?? true;
  },
};

function showState(item: P13nColumnsItem, row: ColumnListItem): void {
  if (isSet(item.getVisible())) row.setSelected(item.getVisible());
  if (isSet(item.getWidth())) row.data(WIDTH, item.getWidth());
}

export default columnRows;
