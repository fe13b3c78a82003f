import getText from "../helpers/getText";
import P13nDimMeasureItem from "../P13nDimMeasureItem";
import type P13nDimMeasurePanel from "../P13nDimMeasurePanel";
import type P13nItem from "../P13nItem";

export interface Choice {
  key: string;
  text: string;
}

/** One dimension or measure, as the panel's model holds it. */
export interface Entry {
  columnKey: string;
  text: string;
  tooltip?: string;
  aggregationRole: string;
  availableRoleTypes: Choice[];
  /** Whether its row is shown. */
  visible: boolean;
  /** Whether the chart uses it. */
  persistentSelected?: boolean;
  persistentIndex: number;
  role?: string;
  tableIndex?: number;
}

const ROLES = new Map([
  ["Dimension", ["category", "series"]],
  ["Measure", ["axis1", "axis2"]],
]);

/** What an entry takes from its panel item. */
function describe(item: P13nItem) {
  const roles = ROLES.get(item.getAggregationRole()) ?? [];
  return {
    columnKey: item.getColumnKey(),
    text: item.getText(),
    tooltip: item.getTooltip_Text(),
    aggregationRole: item.getAggregationRole(),
    availableRoleTypes: roles.map((key) => ({ key, text: getText(`COLUMNSPANEL_CHARTROLE_${key.toUpperCase()}`) })),
  };
}

/** The members that keep the entries of the dimension and measure panel in step with its `dimMeasureItems`. */
const chartEntries = {
  _refreshModelItems(this: P13nDimMeasurePanel): void {
    for (const [item, entry] of this._mEntries) Object.assign(entry, describe(item));
  },

  _includeModelItem(this: P13nDimMeasurePanel, item: P13nItem, position: number): void {
    const { items } = this._oData;
    const entry: Entry = { ...describe(item), visible: true, persistentIndex: -1 };
    items.splice(position < 0 ? items.length : position, 0, entry);
    this._mEntries.set(item, entry);
  },

  _getModelItemIndexByColumnKey(this: P13nDimMeasurePanel, key: string): number {
    return this._oData.items.findIndex(({ columnKey }) => columnKey === key);
  },

  _getModelItemByColumnKey(this: P13nDimMeasurePanel, key: string): Entry | undefined {
    return this._oData.items[this._getModelItemIndexByColumnKey(key)];
  },

  _getDimMeasureItemByColumnKey(this: P13nDimMeasurePanel, key: string): P13nDimMeasureItem | undefined {
    return this.getDimMeasureItems().find((item) => item.getColumnKey() === key);
  },

  _getVisibleModelItems(this: P13nDimMeasurePanel): Entry[] {
    return this._oData.items.filter(({ visible }) => visible);
  },

  /** What the chart uses comes first, in its order; the others follow by name. */
  _sortModelItemsByPersistentIndex(this: P13nDimMeasurePanel, entries?: Entry[]): void {
    (entries ?? this._oData.items).sort((first, second) => {
      if (first.persistentSelected && second.persistentSelected) return first.persistentIndex - second.persistentIndex;
      if (first.persistentSelected || second.persistentSelected) return first.persistentSelected ? -1 : 1;
      return Number(first.text > second.text) - Number(first.text < second.text);
    });
    this._reindexModelItemsByTableIndex();
  },

  _reindexModelItemsByTableIndex(this: P13nDimMeasurePanel): void {
    for (const [index, entry] of this._oData.items.entries()) entry.tableIndex = index;
  },

  /** @returns Whether the entry has moved. */
  _moveModelItems(this: P13nDimMeasurePanel, moved: Entry, target: Entry): boolean {
    const { items } = this._oData;
    const [from, to] = [items.indexOf(moved), items.indexOf(target)];
    if (from < 0 || to < 0 || from === to) return false;
    items.splice(to, 0, ...items.splice(from, 1));
    this._reindexModelItemsByTableIndex();
    return true;
  },

  _isDimMeasureItemEqualToModelItem(item: P13nDimMeasureItem, entry: Entry): boolean {
    return (
      item.getVisible() === Boolean(entry.persistentSelected) &&
      item.getIndex() === entry.persistentIndex &&
      item.getRole() === (entry.role ?? "")
    );
  },

  _syncPanel2Model(this: P13nDimMeasurePanel): void {
    let hasChanged = false;
    const items = new Map(this.getDimMeasureItems().map((item) => [item.getColumnKey(), item]));
    for (const entry of this._oData.items) {
      const item = items.get(entry.columnKey);
      // An entry that has lost its item is no longer used.
      if (item ? this._isDimMeasureItemEqualToModelItem(item, entry) : !this._oHeld.has(entry)) continue;
      entry.persistentIndex = item?.getIndex() ?? -1;
      entry.persistentSelected = item?.getVisible();
      entry.role = item?.getRole() || undefined;
      hasChanged = true;
    }
    this._oHeld = new Set(this._oData.items.filter(({ columnKey }) => items.has(columnKey)));
    if (hasChanged) this._sortModelItemsByPersistentIndex();
    this._updateControlLogic();
  },

  _syncModel2Panel(this: P13nDimMeasurePanel): void {
    if (!this._bOnBeforeRenderingFirstTimeExecuted) return;
    this.setProperty("chartTypeKey", this._oData.selectedChartTypeKey, true);
    this._bWriting = true;
    try {
      for (const entry of [...this._oData.items]) {
        const held = this._getDimMeasureItemByColumnKey(entry.columnKey);
        if (!held && !entry.persistentSelected) continue;
        const item = held ?? new P13nDimMeasureItem().setColumnKey(entry.columnKey);
        item.setProperty("visible", Boolean(entry.persistentSelected), true);
        item.setProperty("index", entry.persistentIndex, true).setProperty("role", entry.role, true);
        if (!held) this.addAggregation("dimMeasureItems", item, true)._aMadeItems.push(item);
        this._oHeld.add(entry);
      }
    } finally {
      this._bWriting = false;
    }
  },
};

export default chartEntries;
