import getText from "../helpers/getText";
import P13nDimMeasureItem from "../P13nDimMeasureItem";
import type P13nDimMeasurePanel from "../P13nDimMeasurePanel";
import type P13nItem from "../P13nItem";

export interface Choice {
  key: string;
  text: string;
}

/** One dimension or measure, as the panel's model holds it. */
export interface DimMeasure {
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

/** The dimensions and measures that a chart's panel lists, kept in step with its `dimMeasureItems`. */
export default class ChartEntries {
  private readonly byItem = new Map<P13nItem, DimMeasure>();
  /** The entries that had a `P13nDimMeasureItem` when both were last compared. */
  private held = new Set<DimMeasure>();
  /** While the user's change goes into the `dimMeasureItems`. */
  isWriting = false;

  /** @param list That of the panel's model. */
  constructor(
    private readonly panel: P13nDimMeasurePanel,
    readonly list: DimMeasure[],
  ) {}

  /** Takes over what the app has changed in the items. */
  refresh(): void {
    for (const [item, entry] of this.byItem) Object.assign(entry, describe(item));
  }

  include(item: P13nItem, position: number): void {
    const entry: DimMeasure = { ...describe(item), visible: true, persistentIndex: -1 };
    this.list.splice(position < 0 ? this.list.length : position, 0, entry);
    this.byItem.set(item, entry);
  }

  remove(item: P13nItem): void {
    const index = this.list.indexOf(this.byItem.get(item) as DimMeasure);
    if (index >= 0) this.list.splice(index, 1);
    this.byItem.delete(item);
    this.sort();
  }

  indexOf(key: string): number {
    return this.list.findIndex(({ columnKey }) => columnKey === key);
  }

  find(key: string): DimMeasure | undefined {
    return this.list[this.indexOf(key)];
  }

  getVisible(): DimMeasure[] {
    return this.list.filter(({ visible }) => visible);
  }

  /** What the chart uses comes first, in its order; the others follow by name. */
  sort(entries = this.list): void {
    entries.sort((first, second) => {
      if (first.persistentSelected && second.persistentSelected) return first.persistentIndex - second.persistentIndex;
      if (first.persistentSelected || second.persistentSelected) return first.persistentSelected ? -1 : 1;
      return Number(first.text > second.text) - Number(first.text < second.text);
    });
    this.number();
  }

  /** Puts them into a former order. */
  arrange(keys: string[]): void {
    const places = new Map(keys.map((key, index) => [key, index]));
    const placeOf = ({ columnKey }: DimMeasure) => places.get(columnKey) ?? keys.length;
    this.list.sort((first, second) => placeOf(first) - placeOf(second));
    this.number();
  }

  number(): void {
    for (const [index, entry] of this.list.entries()) entry.tableIndex = index;
  }

  /** @returns Whether the entry has moved. */
  move(moved: DimMeasure, target: DimMeasure): boolean {
    const [from, to] = [this.list.indexOf(moved), this.list.indexOf(target)];
    if (from < 0 || to < 0 || from === to) return false;
    this.list.splice(to, 0, ...this.list.splice(from, 1));
    this.number();
    return true;
  }

  equals(item: P13nDimMeasureItem, entry: DimMeasure): boolean {
    return (
      item.getVisible() === Boolean(entry.persistentSelected) &&
      item.getIndex() === entry.persistentIndex &&
      item.getRole() === (entry.role ?? "")
    );
  }

  read(): void {
    let hasChanged = false;
    const items = new Map(this.panel.getDimMeasureItems().map((item) => [item.getColumnKey(), item]));
    for (const entry of this.list) {
      const item = items.get(entry.columnKey);
      // An entry that has lost its item is no longer used.
      if (item ? this.equals(item, entry) : !this.held.has(entry)) continue;
      entry.persistentIndex = item?.getIndex() ?? -1;
      entry.persistentSelected = item?.getVisible();
      entry.role = item?.getRole() || undefined;
      hasChanged = true;
    }
    this.held = new Set(this.list.filter(({ columnKey }) => items.has(columnKey)));
    if (hasChanged) this.sort();
  }

  write(): void {
    this.isWriting = true;
    try {
      for (const entry of [...this.list]) {
        const held = this.panel._getDimMeasureItemByColumnKey(entry.columnKey);
        if (!held && !entry.persistentSelected) continue;
        const item = held ?? new P13nDimMeasureItem().setColumnKey(entry.columnKey);
        item.setProperty("visible", Boolean(entry.persistentSelected), true);
        item.setProperty("index", entry.persistentIndex, true).setProperty("role", entry.role, true);
        if (!held) this.panel.addAggregation("dimMeasureItems", item, true);
        this.panel._oDecidedKeys.add(entry.columnKey);
        this.held.add(entry);
      }
    } finally {
      this.isWriting = false;
    }
  }
}
