import "./library";
import copyCells from "vek/m/helpers/copyCells";
import "vek/m/helpers/copyTickedRows";
import tellReadFailure from "vek/m/list/tellReadFailure";
import MessageToast from "vek/m/MessageToast";
import type { StoredBindingInfo } from "vek/ui/base/bindingInfo";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Control from "vek/ui/core/Control";
import ChangeReason from "vek/ui/model/ChangeReason";
import type Context from "vek/ui/model/Context";
import type { ControlEvent } from "vek.util.events";
import type Column from "./Column";
import Arranging from "./grid/Arranging";
import CellFocus from "./grid/CellFocus";
import ColumnDrag from "./grid/ColumnDrag";
import ColumnPlan from "./grid/ColumnPlan";
import Keyboard from "./grid/Keyboard";
import Picking from "./grid/Picking";
import RowDisplay from "./grid/RowDisplay";
import RowSource, { type RowReader } from "./grid/RowSource";
import Sideways from "./grid/Sideways";
import Viewport from "./grid/Viewport";

type CellHook = (cell: Control, context: Context | undefined, node: HTMLElement, index: number) => void;

interface Table extends Declared<typeof Table> {
  /** Lets `_collectRowHeights` decide how high each row is. */
  _bVariableRowHeightEnabled: boolean;
  /** The columns are equally wide and fill the table; their `width` is the least that they get. */
  _bEvenColumns?: boolean;
  _oSource: RowSource;
  _oReader: RowReader;
  _oPlan: ColumnPlan;
  _oDisplay: RowDisplay;
  _oViewport: Viewport;
  _oSideways: Sideways;
  _oFocus: CellFocus;
  _oKeyboard: Keyboard;
  _oPicking: Picking;
  _oArranging: Arranging;
  _oColumnDrag: ColumnDrag;
}

const column = { type: "vek.ui.table.Column" } as const;

/** A grid for any number of records. It draws only the rows in view, and reuses them while the user scrolls. */
const Table = defineClass("vek.ui.table.Table").extends(
  Control,
  {
    library: "vek.ui.table",
    properties: {
      width: { type: "vek.ui.core.CSSSize", defaultValue: "100%" },
      /** In pixels; with 0 the density decides. Higher content is cut off. */
      rowHeight: { type: "int", defaultValue: 0 },
      /** Of the header's lowest level, in pixels; with 0 the density decides. */
      columnHeaderHeight: { type: "int", defaultValue: 0 },
      columnHeaderVisible: { type: "boolean", defaultValue: true },
      visibleRowCountMode: { type: "vek.ui.table.VisibleRowCountMode", defaultValue: "Fixed" },
      /** In the mode `Auto` the table sets it. */
      visibleRowCount: { type: "int", defaultValue: 10 },
      minAutoRowCount: { type: "int", defaultValue: 5 },
      firstVisibleRow: { type: "int", defaultValue: 0 },
      /** How many rows are read from a service ahead of those in view. */
      threshold: { type: "int", defaultValue: 100 },
      /** So many columns stay in view while the others scroll, where there is room for that. */
      fixedColumnCount: { type: "int", defaultValue: 0 },
      selectionMode: { type: "vek.ui.table.SelectionMode", defaultValue: "MultiToggle" },
      selectionBehavior: { type: "vek.ui.table.SelectionBehavior", defaultValue: "Row" },
      enableSelectAll: { type: "boolean", defaultValue: true },
      enableColumnReordering: { type: "boolean", defaultValue: true },
    },
    defaultAggregation: "columns",
    aggregations: {
      toolbar: { type: "vek.ui.core.Control", multiple: false },
      /** Stand between the toolbar and the header. */
      extension: { type: "vek.ui.core.Control", singularName: "extension" },
      columns: { type: "vek.ui.table.Column", bindable: "bindable" },
      /** Bound without a template: the table makes its rows from those of the columns. */
      rows: { type: "vek.ui.table.Row", bindable: "bindable", _doesNotRequireFactory: true },
      noData: { type: "vek.ui.core.Control", altTypes: ["string"], multiple: false },
      _filter: { type: "vek.ui.core.Control", multiple: false, visibility: "hidden" },
    },
    associations: { ariaLabelledBy: { type: "vek.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" } },
    events: {
      /** `rowIndices` are the rows that have changed; `rowIndex` is the one selected last, or -1. */
      rowSelectionChange: {
        parameters: {
          rowIndex: { type: "int" },
          rowContext: { type: "object" },
          rowIndices: { type: "int[]" },
          userInteraction: { type: "boolean" },
        },
      },
      sort: { allowPreventDefault: true, parameters: { column, sortOrder: { type: "vek.ui.table.SortOrder" } } },
      filter: { allowPreventDefault: true, parameters: { column, value: { type: "string" } } },
      columnResize: { parameters: { column, width: { type: "vek.ui.core.CSSSize" } } },
      columnMove: { allowPreventDefault: true, parameters: { column, newPos: { type: "int" } } },
    },
  },
  {
    init() {
      this._bVariableRowHeightEnabled = false;
      this._oPlan = new ColumnPlan(this);
      this._oDisplay = new RowDisplay(this);
      this._oViewport = new Viewport(this);
      this._oSideways = new Sideways(this);
      this._oFocus = new CellFocus(this);
      this._oKeyboard = new Keyboard(this);
      this._oPicking = new Picking(this);
      this._oArranging = new Arranging(this);
      this._oColumnDrag = new ColumnDrag(this);
      this.addDelegate(this._oKeyboard).addDelegate(this._oPicking);
      this.data("vek-ui-fastnavgroup", "true", true);

      this._oReader = {
        onRowsChange: (startsOver) => {
          if (startsOver) {
            this._oViewport.position = 0;
            this._oFocus.startOver();
          }
          this.fireEvent("_rowsChanged");
          this._oDisplay.schedule();
        },
        onReadFailure: () => {
          this._oArranging.takeBack();
          tellReadFailure(this);
        },
        onSelectionChange: (change) => {
          this._oDisplay.refresh();
          this.fireRowSelectionChange({ ...change, rowContext: this.getContextByIndex(change.rowIndex) });
        },
      };
      this._oSource = new RowSource(() => this.mBindingInfos.rows);
      this._oSource.readers.add(this._oReader);
    },

    /** Shows the rows of another table in place of its own: one binding, one state of the tree, one selection. */
    _followRows(leader: { _oSource: RowSource }): void {
      this._oSource.readers.delete(this._oReader);
      this._oSource = leader._oSource;
      this._oSource.readers.add(this._oReader);
      this._oDisplay.schedule();
    },

    getBindingInfo(name: string): StoredBindingInfo | undefined {
      return name === "rows" ? this._oSource.getInfo() : Control.prototype.getBindingInfo.call(this, name);
    },

    // biome-ignore lint/suspicious/noExplicitAny: the caller knows what kind of binding it has made.
    getBinding<Found = any>(name = "rows"): Found | undefined {
      return (name === "rows" ? this._oSource.binding : Control.prototype.getBinding.call(this, name)) as Found;
    },

    _bindAggregation(name: string, info: StoredBindingInfo): void {
      Control.prototype._bindAggregation.call(this, name, info);
      if (name !== "rows") return;
      this._oArranging.restore();
      this._oSource.changed();
    },

    /** The rows are the table's own, and stay for the next binding. */
    unbindAggregation<This extends ManagedObject>(this: This, name: string, keepChildren?: boolean): This {
      Control.prototype.unbindAggregation.call(this, name, keepChildren || name === "rows");
      return this;
    },

    _dropBinding(info: StoredBindingInfo): void {
      const hadRows = info === this.mBindingInfos.rows && info.binding;
      Control.prototype._dropBinding.call(this, info);
      if (hadRows) this._oSource.changed();
    },

    updateRows(reason?: string): void {
      this._oSource.changed(reason);
      if (reason === ChangeReason.Sort) this._oArranging.followOrder();
    },

    refreshRows(reason?: string): void {
      this.updateRows(reason);
    },

    onBeforeRendering() {
      this._oArranging.dropOrphans();
      this._oDisplay.prepare();
    },

    onAfterRendering() {
      this._oDisplay.attach();
    },

    getFocusDomRef(): HTMLElement | null {
      return this.getDomRef("port");
    },

    /** Nothing for a row that has not been read from its service yet. */
    getContextByIndex(index: number): Context | undefined {
      return this._oSource.contextAt(index) ?? this._oSource.selection.contextAt(index);
    },

    setFirstVisibleRow<This>(this: This, index?: number | null): This {
      const table = this as Table;
      table.setProperty("firstVisibleRow", Math.max(index ?? 0, 0), true);
      table._oViewport.scrollTo(table.getFirstVisibleRow());
      return this;
    },

    /** Runs once for each vertical movement, wherever that came from. */
    onvscroll(): void {
      this._oViewport.followBar();
    },

    oncopy(event: ControlEvent): void {
      copyCells(event, this.getDomRef(), ".vekUiTableCell:not(.vekUiTableRowHdr)");
    },

    _readTickedCells<Found>(read: (cells: Element[]) => Found): Found[] | undefined {
      return this._oDisplay.readRows([...this._oSource.selection.indices], (row) =>
        read([...row.querySelectorAll(".vekUiTableCell:not(.vekUiTableRowHdr)")]),
      );
    },

    _showRows(): void {
      this._oDisplay.show();
    },

    _updateTableContent(): void {
      this._oDisplay.refresh();
    },

    /** For cells that fill themselves: runs when a row has got another record, and when the data has changed. */
    _updateTableCell(...[cell, context, node, index]: Parameters<CellHook>): void {
      (cell as { _updateTableCell?: CellHook })._updateTableCell?.(cell, context, node, index);
    },

    /** The height of each of the rows, in pixels. */
    _collectRowHeights(): number[] {
      return this.getRows().map(() => this._oViewport.rowHeight);
    },

    /** For when `_collectRowHeights` would give another answer. */
    _updateRowHeights(): void {
      if (this._oDisplay.isDrawn && !this._oViewport.layOut()) this._showRows();
    },

    _applyColumnWidths(): void {
      if (this._oDisplay.isDrawn) this._oSideways.applyWidths();
    },

    /** @param slot The row's place in `getRows`, or -1. */
    _setHoveredRow(slot: number): void {
      for (const [at, row] of this.getRows().entries()) {
        row.getDomRef()?.classList.toggle("vekUiTableRowHvr", at === slot);
      }
    },

    /** The user opens or closes a node. @returns Whether there was one to turn. */
    _turnNode(_index: number, _expand?: boolean): boolean {
      return false;
    },

    _pressHeader(place: number): void {
      const pressed = this._oPlan.columnAt(place);
      if (!pressed) this._oPicking.toggleAll();
      else if (!pressed.getSortProperty()) this._oArranging.openFilter(place);
      else
        this.sort(pressed, pressed.getSorted() && pressed.getSortOrder() === "Ascending" ? "Descending" : "Ascending");
    },

    /** Sorts the rows by the column's `sortProperty`. */
    sort(by: Column, order: VekTypes["vek.ui.table.SortOrder"] = "Ascending"): void {
      this._oArranging.sort(by, order);
    },

    /**
     * Keeps the rows that hold the text at the column's `filterProperty`; an empty one keeps all. A text that is none of the
     * property's values changes nothing, which the user is told.
     */
    filter(by: Column, text = ""): void {
      const refusal = this._oArranging.filter(by, text);
      if (refusal) MessageToast.show(refusal);
    },

    setSelectionMode<This>(this: This, mode?: VekTypes["vek.ui.table.SelectionMode"] | null): This {
      const table = this as Table;
      table.setProperty("selectionMode", mode);
      if (table.getSelectionMode() === "None") table.clearSelection();
      else if (table.getSelectionMode() === "Single") table.setSelectedIndex(table.getSelectedIndex());
      return this;
    },

    /** In ascending order. */
    getSelectedIndices(): number[] {
      return this._oSource.selection.distinct;
    },

    /** One for each selected record, also where it lies in a closed branch, or on a page that is to be read again. */
    getSelectedContexts(): Context[] {
      return this._oSource.selection.contexts;
    },

    /** The row selected last, or -1. */
    getSelectedIndex(): number {
      return this._oSource.selection.lead;
    },

    isIndexSelected(index: number): boolean {
      return this._oSource.selection.indices.has(index);
    },

    /** Selects this row alone; -1 selects none. */
    setSelectedIndex<This>(this: This, index: number): This {
      const table = this as Table;
      table._oSource.selection.selectOnly(table.getSelectionMode() === "None" ? -1 : index);
      return this;
    },

    /** Both ends belong to it. Where only one row can be selected, that is `to`. */
    addSelectionInterval<This>(this: This, from: number, to: number): This {
      const table = this as Table;
      if (table._oPicking.isMultiple) table._oSource.selection.add(from, to);
      else table.setSelectedIndex(to);
      return this;
    },

    removeSelectionInterval<This>(this: This, from: number, to: number): This {
      (this as Table)._oSource.selection.remove(from, to);
      return this;
    },

    selectAll<This>(this: This): This {
      const table = this as Table;
      if (table._oPicking.isMultiple) table._oSource.selection.selectAll();
      return this;
    },

    clearSelection<This>(this: This): This {
      (this as Table)._oSource.selection.selectOnly(-1);
      return this;
    },

    exit() {
      this._oSource.readers.delete(this._oReader);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.table.Table": Table;
  }
}

export default Table;
