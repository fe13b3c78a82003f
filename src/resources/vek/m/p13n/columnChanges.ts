import type ColumnListItem from "../ColumnListItem";
import P13nColumnsItem from "../P13nColumnsItem";
import type P13nColumnsPanel from "../P13nColumnsPanel";

type Change = { columnKey: string; index?: number | null; visible?: boolean };

/** The members with which the columns panel writes the user's moves and ticks into its columns items. */
const columnChanges = {
  _ItemMoveToTop(this: P13nColumnsPanel): void {
    this._moveMarkedItem(() => 0);
  },

  _ItemMoveUp(this: P13nColumnsPanel): void {
    this._moveMarkedItem((from) => this._getPreviousItemIndex(from));
  },

  _ItemMoveDown(this: P13nColumnsPanel): void {
    this._moveMarkedItem((from) => this._getNextItemIndex(from));
  },

  _ItemMoveToBottom(this: P13nColumnsPanel): void {
    this._moveMarkedItem(() => this._getRows().length - 1);
  },

  /** A step passes over hidden rows. */
  _getPreviousItemIndex(this: P13nColumnsPanel, from: number): number {
    return this._getRows().findLastIndex((row, index) => index < from && row.getVisible());
  },

  _getNextItemIndex(this: P13nColumnsPanel, from: number): number {
    return this._getRows().findIndex((row, index) => index > from && row.getVisible());
  },

  _moveMarkedItem(this: P13nColumnsPanel, findTarget: (from: number) => number): void {
    const { row } = this._oMarked;
    const from = row ? this._getArrayIndexByItemKey(this._keyOf(row), this._getRows()) : -1;
    const to = findTarget(from);
    if (!row || from < 0 || to < 0 || to === from) return;
    this._handleItemIndexChanged(row, to);
    this._changeColumnsItemsIndexes(from, to);
    this._afterMoveItem();
  },

  _handleItemIndexChanged(this: P13nColumnsPanel, row: ColumnListItem | undefined, index: number): void {
    if (!row || index < 0) return;
    this._placeRow(row, index);
    this._record([{ columnKey: this._keyOf(row), index }]);
  },

  /** The columns that the marked one has passed make room for it. */
  _changeColumnsItemsIndexes(this: P13nColumnsPanel, from: number, to: number): void {
    if (!(from >= 0 && to >= 0) || from === to) return;
    const last = this._getRows().length - 1;
    const movedKey = this._oMarked.row && this._keyOf(this._oMarked.row);
    for (const item of this.getColumnsItems()) {
      const index = item.getIndex() ?? -1;
      if (item.getColumnKey() === movedKey || index < Math.min(from, to) || index > Math.max(from, to)) continue;
      if (from > to ? index < last : index > 0) item.setProperty("index", index + Math.sign(from - to), true);
    }
  },

  _afterMoveItem(this: P13nColumnsPanel): void {
    this._calculateMoveButtonAppearance();
    this._oMarked.reveal();
  },

  _onSelectionChange(this: P13nColumnsPanel, rows: ColumnListItem[], visible: boolean): void {
    this._updateSelectAllDescription();
    this._handleItemVisibilityChanged(
      rows.map((row) => ({ columnKey: this._keyOf(row.setSelected(visible)), visible })),
    );
    this.getValidationExecutor()?.();
    if (rows.length === 1 && visible) this._changeSelectedItem(rows[0]);
    else this._afterFiltering();
  },

  /** A hidden column has no place. */
  _handleItemVisibilityChanged(this: P13nColumnsPanel, changes: { columnKey: string; visible: boolean }[]): void {
    this._record(changes.map((change) => (change.visible ? change : { ...change, index: null })));
  },

  _createNewColumnsItem(key: string): P13nColumnsItem {
    return new P13nColumnsItem().setColumnKey(key);
  },

  _record(this: P13nColumnsPanel, all: Change[]): void {
    const changes = all.filter(({ columnKey }) => columnKey);
    if (changes.length === 0) return;
    const newItems: P13nColumnsItem[] = [];
    const existingItems: P13nColumnsItem[] = [];
    this._releaseOwnItems();
    this._aExistingColumnsItems = this._extractExistingColumnsItems();
    this._bRecording = true;
    try {
      for (const { columnKey, ...values } of changes) {
        const existing = this._getColumnsItemByKey(columnKey);
        const item = existing ?? this._createNewColumnsItem(columnKey);
        for (const [name, value] of Object.entries(values)) item.setProperty(name, value, true);
        (existing ? existingItems : newItems).push(item);
        this._oDecidedKeys.add(columnKey);
        if (!existing) this.fireAddColumnsItem({ newItem: item })._notifyChange();
      }
      this.aOwnHandledColumnsItems = newItems;
      this.fireChangeColumnsItems({ newItems, existingItems });
      for (const item of newItems) this._keepUnclaimed(item);
      this._notifyChange();
      this.fireSetData();
    } finally {
      this._bRecording = false;
    }
    for (const item of existingItems) if (!item.bIsDestroyed) this._updateTableItems(item);
  },

  /** Bound columns items are the model's business. Otherwise a change must not get lost for want of a listener. */
  _keepUnclaimed(this: P13nColumnsPanel, item: P13nColumnsItem): void {
    const isClaimed = item.bIsDestroyed || item.getParent() || this._getColumnsItemByKey(item.getColumnKey());
    if (!isClaimed && !this.isBound("columnsItems")) this.addAggregation("columnsItems", item, true);
  },

  _releaseOwnItems(this: P13nColumnsPanel): void {
    for (const item of this.aOwnHandledColumnsItems) if (!item.getParent()) item.destroy();
  },
};

export default columnChanges;
