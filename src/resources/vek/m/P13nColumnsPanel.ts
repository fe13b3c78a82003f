/*
 * Shows one table row per item and keeps the rows in step with the items and with the columns
 * items laid over them. Changes by the app mark the rows as stale or their order as due, and
 * _refreshRows catches up before drawing or before a result is read. Search and the show-selected
 * switch only hide rows, so the table keeps its full order. The methods for building rows and
 * recording the user's changes are mixed in from columnRows and columnChanges.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Button from "./Button";
import Column from "./Column";
import type ColumnListItem from "./ColumnListItem";
import childChange, { type ChildEvent } from "./helpers/childChange";
import getText from "./helpers/getText";
import searchPattern from "./helpers/searchPattern";
import OverflowToolbar from "./OverflowToolbar";
import OverflowToolbarLayoutData from "./OverflowToolbarLayoutData";
import type P13nColumnsItem from "./P13nColumnsItem";
import type P13nItem from "./P13nItem";
import P13nPanel from "./P13nPanel";
import columnChanges from "./p13n/columnChanges";
import columnRows, { type ColumnState } from "./p13n/columnRows";
import MarkedRow from "./p13n/MarkedRow";
import panelParts from "./p13n/panelParts";
import type SearchField from "./SearchField";
import Table from "./Table";
import Text from "./Text";
import ToolbarSpacer from "./ToolbarSpacer";

interface P13nColumnsPanel extends Declared<typeof P13nColumnsPanel> {
  /** The columns items that the latest change has made. */
  aOwnHandledColumnsItems: P13nColumnsItem[];
  _oTable: Table;
  _oSearchField: SearchField;
  _oShowSelectedButton: Button;
  _oMarked: MarkedRow;
  /**
   * The link from an item to its row. A row is looked up here when its item is described again or
   * removed.
   */
  _mRows: Map<P13nItem, ColumnListItem>;
  _bShowSelected: boolean;
  _bSearchFilterActive: boolean;
  /**
   * Stays true until a refresh finds at least one row, so columns that arrive late are still put
   * in order.
   */
  _bOrderingDue: boolean;
  /** The app has changed items or columns items since the rows were brought up to date. */
  _bStale?: boolean;
  /** While the listeners hear of the user's change, which the rows show already. */
  _bRecording?: boolean;
  /** As they were before the change that is being handled. */
  _aExistingColumnsItems?: ColumnState[];
  /** As they were at the first drawing. */
  _aExistingTableItems?: ColumnState[];
}

/** The panel in which the user chooses which columns a table shows, and in which order. */
const P13nColumnsPanel = defineClass("vek.m.P13nColumnsPanel").extends(
  P13nPanel,
  {
    library: "vek.m",
    properties: {
      /** With more visible columns than this, the dialog warns; -1 is no limit. */
      visibleItemsThreshold: { type: "int", defaultValue: -1 },
    },
    aggregations: {
      columnsItems: { type: "vek.m.P13nColumnsItem", singularName: "columnsItem", bindable: "bindable" },
    },
    events: {
      /** The user has changed a column that had no columns item. */
      addColumnsItem: { parameters: { newItem: { type: "vek.m.P13nColumnsItem" } } },
      changeColumnsItems: {
        parameters: {
          newItems: { type: "vek.m.P13nColumnsItem[]" },
          existingItems: { type: "vek.m.P13nColumnsItem[]" },
        },
      },
      setData: {},
    },
  },
  {
    ...columnRows,
    ...columnChanges,
    renderer: "vek.m.P13nPanelRenderer",

    init(): void {
      P13nPanel.prototype.init.call(this);
      this.aOwnHandledColumnsItems = [];
      this._mRows = new Map();
      this._bShowSelected = this._bSearchFilterActive = false;
      this._bOrderingDue = true;
      this.setType("columns").setTitle(getText("COLUMSPANEL_TITLE"));
      this._oTable = new Table({
        mode: "MultiSelect",
        rememberSelections: false,
        columns: [new Column({ header: new Text().setText(getText("COLUMNSPANEL_SELECT_ALL")) })],
        itemPress: (event) => this._itemPressed(event.getParameter("listItem") as ColumnListItem),
        selectionChange: (event) =>
          this._onSelectionChange(event.getParameter("listItems") as ColumnListItem[], event.getParameter("selected")),
      });
      panelParts.layOut(this, this._createToolbar(), this._oTable);
      this._attachModifyAggregation("items", null, this._onItemsChange, this);
      this._attachModifyAggregation("columnsItems", null, this._onColumnsItemsChange, this);
    },

    _createToolbar(): OverflowToolbar {
      this._oSearchField = panelParts.createSearchField(this, this.lifetime, false, () => this._executeSearch());
      this._oShowSelectedButton = new Button({
        text: getText("COLUMNSPANEL_SHOW_SELECTED"),
        layoutData: new OverflowToolbarLayoutData(),
        press: () => this._swopShowSelectedButton(),
      });
      const moves = {
        Top: () => this._ItemMoveToTop(),
        Up: () => this._ItemMoveUp(),
        Down: () => this._ItemMoveDown(),
        Bottom: () => this._ItemMoveToBottom(),
      };
      // The marked row's buttons report a direction, and the table of moves turns it into the
      // matching method.
      this._oMarked = new MarkedRow((to) => moves[to]());
      const buttons = [this._oShowSelectedButton, ...this._oMarked.buttons];
      return new OverflowToolbar({ design: "Solid", content: [new ToolbarSpacer(), this._oSearchField, ...buttons] });
    },

    // What the app changes

    _onItemsChange(event: ChildEvent): void {
      const { child: item, isNew } = childChange<P13nItem>(event);
      if (this._bIsBeingDestroyed) return;
      if (!isNew) {
        // The mark goes first, so that it does not keep pointing at a destroyed row.
        if (this._mRows.get(item) === this._oMarked.row) this._deactivateSelectedItem();
        this._mRows.get(item)?.destroy();
        this._mRows.delete(item);
      } else if (item === this.getItems().at(-1)) this._addTableItem(item);
      else this._insertTableItem(this.indexOfItem(item), item);
    },

    /** Once a decision is taken back, the rows start again from the items. */
    _onColumnsItemsChange(event: ChildEvent): void {
      const { child: item, isNew } = childChange<P13nColumnsItem>(event);
      // While the user's change is being recorded the rows show it already, and applying it again
      // would be double work.
      if (this._bIsBeingDestroyed || this._bRecording) return;
      if (isNew) this._updateTableItems(item);
      else this._bOrderingDue = true;
    },

    // Catches changes inside an item or columns item as well, which reach the panel as the origin.
    // It only sets the mark; the rows are updated at the next refresh, so many changes cost one
    // pass.
    invalidate(origin?: ManagedObject): void {
      const aggregation = origin?.sParentAggregationName;
      if (!this._bRecording && (aggregation === "items" || aggregation === "columnsItems")) this._bStale = true;
      P13nPanel.prototype.invalidate.call(this, origin);
    },

    // Rebuilds the rows in layers: first what the items say, then what the columns items decide,
    // then the order. The filter comes last because it depends on the texts and selection set
    // before. With nothing stale and no order due it returns at once, so callers can use it
    // freely.
    _refreshRows(): void {
      if (!this._bStale && !this._bOrderingDue) return;
      for (const item of this.getItems()) {
        const row = this._mRows.get(item) as ColumnListItem;
        this._describeColumn(row, item);
        // Adding the rows one after another gives the table the order of the items, from which the
        // reordering below starts.
        if (this._bOrderingDue) this._oTable.addItem(row);
      }
      this._updateTableItems();
      if (this._bOrderingDue) this._reOrderExistingTableItems();
      // Columns that have not come yet are still to be put in order.
      this._bOrderingDue = this._mRows.size === 0;
      this._bStale = false;
      // The snapshot is taken once and kept by later refreshes. An empty panel takes none, as its
      // order is still due.
      if (!this._bOrderingDue) this._aExistingTableItems ??= this._extractExistingTableItems();
      this._filterItems();
    },

    onBeforeRendering(): void {
      this._refreshRows();
      this._updateSelectAllDescription();
      this._calculateMoveButtonAppearance();
    },

    // Narrowing the rows

    _executeSearch(): void {
      this._bSearchFilterActive = this._oSearchField.getValue() !== "";
      // Filtering has to precede _afterFiltering, which looks at whether the marked row is still
      // visible.
      this._filterItems();
      this._afterFiltering();
      this._scrollToSelectedItem();
    },

    _swopShowSelectedButton(): void {
      this._bShowSelected = !this._bShowSelected;
      this._oShowSelectedButton.setText(getText(`COLUMNSPANEL_SHOW_${this._bShowSelected ? "ALL" : "SELECTED"}`));
      this._filterItems();
      this._afterFiltering();
      this._scrollToSelectedItem();
    },

    // A row is shown if its text or its tooltip matches and, while only selected rows are wanted,
    // if it is also selected. A row with a matching text that is not selected is therefore hidden
    // in that mode.
    _filterItems(): void {
      const pattern = searchPattern(this._bSearchFilterActive ? this._oSearchField.getValue() : "");
      for (const row of this._getRows()) {
        const matches = pattern.test(this._textOf(row)) || pattern.test(row.getTooltip_Text() ?? "");
        row.setVisible(matches && (row.getSelected() || !this._bShowSelected));
      }
    },

    _afterFiltering(): void {
      this._changeEnableProperty4SelectAll();
      // A mark on a hidden row would let the user move something out of sight, so it is dropped.
      if (!this._oMarked.row?.getVisible()) this._deactivateSelectedItem();
      this._calculateMoveButtonAppearance();
    },

    _changeEnableProperty4SelectAll(): void {
      // Selecting all is possible only while neither the search nor the selected-only view narrows
      // the table.
      this._oTable._getSelectAllCheckbox().setEnabled(!this._bSearchFilterActive && !this._bShowSelected);
    },

    _updateSelectAllDescription(): void {
      const counts = [this._oTable.getSelectedItems().length, this._getRows().length];
      const header = this._oTable.getColumns()[0]?.getHeader() as Text | undefined;
      header?.setText(getText("COLUMNSPANEL_SELECT_ALL_WITH_COUNTER", counts));
      // A row that has just been deselected must leave the view of selected rows.
      if (this._bShowSelected) this._filterItems();
    },

    // The marked row

    _itemPressed(row: ColumnListItem): void {
      this._changeSelectedItem(row);
    },

    _changeSelectedItem(row: ColumnListItem): void {
      this._oMarked.mark(row);
      this._calculateMoveButtonAppearance();
    },

    _deactivateSelectedItem(): void {
      this._oMarked.mark();
    },

    _scrollToSelectedItem(): void {
      this._oMarked.reveal();
    },

    // Positions count among the rows that the selected-only view admits. With four such rows,
    // position 0 passes false and true, position 2 true and true, position 3 true and false.
    // During a search, or without a marked row, the position is -1 and both are false.
    _calculateMoveButtonAppearance(): void {
      const rows = this._getRows().filter((row) => row.getSelected() || !this._bShowSelected);
      const position = this._bSearchFilterActive ? -1 : rows.indexOf(this._oMarked.row as ColumnListItem);
      this._oMarked.allow(position > 0, position === 0 || (position > 0 && position < rows.length - 1));
    },

    // The result

    onBeforeNavigationFrom(): boolean {
      // The selection is counted below, so pending changes by the app must reach the rows first.
      // With a threshold of 3, three selected rows pass and four do not.
      this._refreshRows();
      const limit = this.getVisibleItemsThreshold();
      return limit < 0 || this._oTable.getSelectedItems().length <= limit;
    },

    /** `tableItems` are all columns in their order. */
    getOkPayload(): { tableItems: ColumnState[]; tableItemsChanged: boolean } {
      this._refreshRows();
      return { tableItems: this._extractExistingTableItems(), tableItemsChanged: this._getTableItemsChangeStatus() };
    },

    // Records the current state and returns the function that restores it. The order is kept as
    // keys, not rows, because rows may be destroyed and made anew in the meantime.
    _keepState(): () => void {
      this._refreshRows();
      const order = this._getRows().map(this._keyOf);
      const takeBack = P13nPanel.prototype._keepState.call(this, "columnsItems");
      return () => {
        takeBack();
        // The rows must reflect the restored columns items before the recorded order is laid over
        // them.
        this._refreshRows();
        for (const key of order) {
          const row = this._getRows().find((one) => this._keyOf(one) === key);
          // Keys whose column has gone find no row and are skipped.
          if (row) this._oTable.addItem(row);
        }
        this.invalidate();
      };
    },

    exit(): void {
      this._releaseOwnItems();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.P13nColumnsPanel": P13nColumnsPanel;
  }
}

export default P13nColumnsPanel;
