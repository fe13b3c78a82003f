import defineClass, { type Declared } from "vek/ui/base/defineClass";
import forwardsTo from "vek/ui/base/forwardsTo";
import JSONModel from "vek/ui/model/json/JSONModel";
import log from "vek.util.log";
import objects from "vek.util.objects";
import type ColumnListItem from "./ColumnListItem";
import childChange, { type ChildEvent } from "./helpers/childChange";
import getText from "./helpers/getText";
import searchPattern from "./helpers/searchPattern";
import type OverflowToolbar from "./OverflowToolbar";
import type P13nDimMeasureItem from "./P13nDimMeasureItem";
import type P13nItem from "./P13nItem";
import P13nPanel from "./P13nPanel";
import ChartEntries, { type Choice, type DimMeasure } from "./p13n/ChartEntries";
import chartControls from "./p13n/chartControls";
import type MarkedRow from "./p13n/MarkedRow";
import type { Move } from "./p13n/MarkedRow";
import panelParts from "./p13n/panelParts";
import type SearchField from "./SearchField";
import type Table from "./Table";
import type Text from "./Text";

interface PanelData {
  availableChartTypes: Choice[];
  selectedChartTypeKey: string | null;
  items: DimMeasure[];
  /** Among the rows that are shown. */
  indexOfMarkedTableItem: number;
  markedTableItem: ColumnListItem | null;
  isMoveDownButtonEnabled: boolean;
  isMoveUpButtonEnabled: boolean;
  showOnlySelectedItems: boolean;
  countOfSelectedItems: number;
  countOfItems: number;
}

interface ChartApi {
  getChartTypeLayout(type: string, dimensions: object[], measures: object[]): { errors: unknown[] };
}

interface P13nDimMeasurePanel extends Declared<typeof P13nDimMeasurePanel> {
  _oData: PanelData;
  _oModel: JSONModel;
  _oEntries: ChartEntries;
  _oTable: Table;
  _oSearchField: SearchField;
  _oMarked: MarkedRow;
  _bOnBeforeRenderingFirstTimeExecuted: boolean;
}

const toEntries = forwardsTo<ChartEntries>("_oEntries");

/** The panel in which the user picks a chart's type, and its dimensions and measures with their roles and order. */
const P13nDimMeasurePanel = defineClass("vek.m.P13nDimMeasurePanel").extends(
  P13nPanel,
  {
    library: "vek.m",
    properties: { chartTypeKey: { type: "string" } },
    aggregations: {
      dimMeasureItems: { type: "vek.m.P13nDimMeasureItem", singularName: "dimMeasureItem", bindable: "bindable" },
      availableChartTypes: { type: "vek.ui.core.Item", singularName: "availableChartType", bindable: "bindable" },
    },
  },
  {
    ...chartControls,
    renderer: "vek.m.P13nPanelRenderer",

    init(): void {
      P13nPanel.prototype.init.call(this);
      this._oData = {
        availableChartTypes: [],
        selectedChartTypeKey: null,
        items: [],
        indexOfMarkedTableItem: -1,
        markedTableItem: null,
        isMoveDownButtonEnabled: false,
        isMoveUpButtonEnabled: false,
        showOnlySelectedItems: false,
        countOfSelectedItems: 0,
        countOfItems: 0,
      };
      this._oModel = new JSONModel(this._oData);
      this._oModel.setSizeLimit(1000);
      this._oEntries = new ChartEntries(this, this._oData.items);
      this._bOnBeforeRenderingFirstTimeExecuted = false;
      this.setModel(this._oModel, "$vekmP13nDimMeasurePanel");
      this.setType("dimeasure").setTitle(getText("CHARTPANEL_TITLE"));
      this._oTable = this._createTable();
      panelParts.layOut(this, this._createToolbar(), this._oTable);
      this._attachModifyAggregation("items", null, this._onItemsChange, this);
      this._attachModifyAggregation("dimMeasureItems", null, this._onDimMeasureItemsChange, this);
    },

    _includeModelItem: toEntries("include"),
    _getModelItemByColumnKey: toEntries("find"),
    _getVisibleModelItems: toEntries("getVisible"),
    _sortModelItemsByPersistentIndex: toEntries("sort"),
    _moveModelItems: toEntries("move"),

    _getToolbar(): OverflowToolbar {
      return this.getContent()[0] as OverflowToolbar;
    },

    // What the app changes

    _onItemsChange(event: ChildEvent): void {
      const { child: item, isNew } = childChange<P13nItem>(event);
      if (this._bIsBeingDestroyed) return;
      if (isNew) {
        this._includeModelItem(item, this.indexOfItem(item));
      } else {
        this._bOnBeforeRenderingFirstTimeExecuted = false;
        this._oEntries.remove(item);
      }
      this._syncPanel2Model();
    },

    _onDimMeasureItemsChange(): void {
      if (!this._bIsBeingDestroyed && !this._oEntries.isWriting) this._syncPanel2Model();
    },

    _getDimMeasureItemByColumnKey(key: string): P13nDimMeasureItem | undefined {
      return this.getDimMeasureItems().find((item) => item.getColumnKey() === key);
    },

    _syncPanel2Model(): void {
      this._oEntries.read();
      this._updateControlLogic();
    },

    _syncModel2Panel(): void {
      if (!this._bOnBeforeRenderingFirstTimeExecuted) return;
      this.setProperty("chartTypeKey", this._oData.selectedChartTypeKey, true);
      this._oEntries.write();
    },

    onBeforeRendering(): void {
      this._refreshEntries();
      this._onExecuteSearch();
    },

    _refreshEntries(): void {
      const data = this._oData;
      this._oEntries.refresh();
      data.availableChartTypes = this.getAvailableChartTypes().map((type) => ({
        key: type.getKey(),
        text: type.getText(),
      }));
      data.selectedChartTypeKey = this.getChartTypeKey();
      if (!this._bOnBeforeRenderingFirstTimeExecuted) this._sortModelItemsByPersistentIndex();
      this._bOnBeforeRenderingFirstTimeExecuted = true;
      this._syncPanel2Model();
    },

    // Narrowing the rows

    _getSearchText(): string {
      return this._oSearchField.getValue();
    },

    _isFilteredBySearchText(): boolean {
      return this._getSearchText() !== "";
    },

    _isFilteredByShowSelected(): boolean {
      return this._oData.showOnlySelectedItems;
    },

    _onSwitchButtonShowSelected(): void {
      this._oData.showOnlySelectedItems = !this._isFilteredByShowSelected();
      this._onExecuteSearch();
    },

    _onExecuteSearch(): void {
      const showsAll = !this._isFilteredByShowSelected();
      for (const entry of this._oData.items) entry.visible = showsAll || Boolean(entry.persistentSelected);
      this._filterModelItemsBySearchText();
      this._updateControlLogic();
    },

    _filterModelItemsBySearchText(): void {
      const pattern = searchPattern(this._getSearchText());
      for (const entry of this._getVisibleModelItems()) {
        const texts = [entry.text, entry.aggregationRole, entry.role, entry.tooltip];
        entry.visible = texts.some((text) => pattern.test(text ?? ""));
      }
      this._oModel.refresh();
    },

    _getVisibleTableItems(): ColumnListItem[] {
      return this._oTable.getVisibleItems() as ColumnListItem[];
    },

    // Choosing and moving

    _onItemPressed(row: ColumnListItem): void {
      this._switchMarkedTableItemTo(row);
    },

    _onSelectionChange(rows: ColumnListItem[]): void {
      if (rows.length === 1 && rows[0].getSelected()) this._switchMarkedTableItemTo(rows[0]);
      this._commit();
      this._onExecuteSearch();
    },

    _switchMarkedTableItemTo(row: ColumnListItem): void {
      if (row === this._oMarked.row) return;
      this._oMarked.mark(row);
      this._oData.markedTableItem = row;
      this._updateControlLogic();
    },

    _updateControlLogic(): void {
      const data = this._oData;
      data.countOfItems = data.items.length;
      data.countOfSelectedItems = data.items.filter((entry) => entry.persistentSelected).length;
      // The rows must be in step with the entries before they are asked for the marked one.
      this._oModel.refresh();
      const rows = this._getVisibleTableItems();
      const position = rows.indexOf(this._oMarked.row as ColumnListItem);
      this._oModel.setProperty("/indexOfMarkedTableItem", position);
      const [canGoUp, canGoDown] = [position > 0, position >= 0 && position < rows.length - 1];
      this._oMarked.allow(canGoUp, canGoDown);
      this._oModel.setProperty("/isMoveUpButtonEnabled", canGoUp);
      this._oModel.setProperty("/isMoveDownButtonEnabled", canGoDown);
      const isFiltered = this._isFilteredBySearchText() || this._isFilteredByShowSelected();
      this._oTable._getSelectAllCheckbox().setEnabled(!isFiltered);
    },

    _moveMarkedTableItem(move: Move): void {
      const entries = this._getVisibleModelItems();
      const from = this._oData.indexOfMarkedTableItem;
      const to = { Top: 0, Up: from - 1, Down: from + 1, Bottom: entries.length - 1 }[move];
      if (!entries[from] || !entries[to] || !this._moveModelItems(entries[from], entries[to])) return;
      this._commit();
      this._switchMarkedTableItemTo(this._getVisibleTableItems()[to]);
      this._oMarked.reveal();
    },

    /** After each change by the user: the chart's fields are numbered as the rows stand. */
    _commit(): void {
      let index = 0;
      for (const entry of this._oData.items) {
        entry.persistentIndex = entry.persistentSelected ? index++ : -1;
        if (entry.persistentSelected) entry.role ||= entry.availableRoleTypes[0]?.key;
      }
      this._syncModel2Panel();
      this._updateControlLogic();
      this._notifyChange();
    },

    // The result

    onBeforeNavigationFrom(): boolean {
      const used = this.getDimMeasureItems().filter((item) => item.getVisible());
      const fieldsOf = (kind: string) =>
        used
          .filter((item) => this._getModelItemByColumnKey(item.getColumnKey())?.aggregationRole === kind)
          .map((item) => ({ name: item.getColumnKey() }));
      const api = loadChartApi();
      if (!api) return true;
      try {
        const { errors } = api.getChartTypeLayout(this.getChartTypeKey(), fieldsOf("Dimension"), fieldsOf("Measure"));
        return errors.length === 0;
      } catch {
        // The library throws for a missing chart type, and for a field without a name.
        return false;
      }
    },

    getOkPayload(): { chartTypeKey: string; dimMeasureItems: P13nDimMeasureItem[] } {
      return { chartTypeKey: this.getChartTypeKey(), dimMeasureItems: this.getDimMeasureItems() };
    },

    _keepState(): () => void {
      this._refreshEntries();
      const order = this._oData.items.map(({ columnKey }) => columnKey);
      const chartTypeKey = this.getChartTypeKey();
      const takeBack = P13nPanel.prototype._keepState.call(this, "dimMeasureItems");
      return () => {
        takeBack();
        this.setChartTypeKey(chartTypeKey)._refreshEntries();
        this._oEntries.arrange(order);
        this._updateControlLogic();
      };
    },

    exit(): void {
      this.destroyContent();
      this._oModel.destroy();
    },

    // For apps' subclasses: the framework calls none of these

    _getModelItemIndexByColumnKey: toEntries("indexOf"),
    _reindexModelItemsByTableIndex: toEntries("number"),
    _isDimMeasureItemEqualToModelItem: toEntries("equals"),

    /** Logs entries and rows side by side, for finding faults. */
    _showAll(): void {
      log.info("ModelItems: visible tableIndex isPersistent        TableItems: current");
      log.info("-".repeat(62));
      const rows = this._oTable.getItems() as ColumnListItem[];
      for (const [index, entry] of this._oData.items.slice(0, rows.length).entries()) {
        const row = rows[index];
        const [name, type] = row.getCells() as Text[];
        const state = `${entry.visible} ${entry.tableIndex} ${entry.persistentSelected}_${entry.persistentIndex}`;
        log.info(
          `${entry.columnKey}: ${state};  ${row.getId()} ${name.getText()} ${row.getSelected()} ${type.getText()}`,
        );
      }
    },
  },
);

/** An installation without charts has nothing to check the user's choice against. */
function loadChartApi(): ChartApi | undefined {
  try {
    vek.ui.getCore().loadLibrary("vek.chart");
  } catch (error) {
    log.warning("The chart type is not checked, since the library vek.chart could not be loaded", String(error));
  }
  return objects.getObject("vek.chart.api") as ChartApi | undefined;
}

declare global {
  interface VekTypes {
    "vek.m.P13nDimMeasurePanel": P13nDimMeasurePanel;
  }
}

export default P13nDimMeasurePanel;
