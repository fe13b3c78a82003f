/*
 * Adds columns to a list and keeps rows, header and selection box in step. Before drawing, the
 * table tells its columns how much room they have and checks whether a change in some rows calls
 * for a full redraw. After drawing, it updates the box and attaches the column fields. The box and
 * the fields are made on first use, so borrowed members work without any setup.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type EventProvider from "vek/ui/base/EventProvider";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import CheckBox from "./CheckBox";
import type Column from "./Column";
import type ColumnListItem from "./ColumnListItem";
import copyCells from "./helpers/copyCells";
import "./helpers/copyTickedRows";
import sharedText from "./helpers/sharedText";
import ListBase from "./ListBase";
import type ListItemBase from "./ListItemBase";
import ColumnFields from "./list/ColumnFields";

// A list with columns borrows these members, so none of them may rely on `init`.
interface Table extends Declared<typeof Table> {
  /** What the drawing of the header has found. */
  _hasPopin?: boolean;
  _hasFooter?: boolean;
  _headerHidden?: boolean;
  _colCount?: number;
  /**
   * The number of rows that needed the type column at the last drawing, kept to notice when the
   * need begins or ends.
   */
  _iItemNeedsColumn?: number;
  _selectAllCheckBox?: CheckBox;
  _oColumnFields?: ColumnFields;
}

/** A list whose rows are split into columns. */
const Table = defineClass("vek.m.Table").extends(
  ListBase,
  {
    library: "vek.m",
    properties: {
      backgroundDesign: { type: "vek.m.BackgroundDesign", group: "Appearance", defaultValue: "Solid" },
      /** False lets the content decide how wide the columns are. */
      fixedLayout: { type: "boolean", defaultValue: true },
    },
    aggregations: { columns: { type: "vek.m.Column", singularName: "column" } },
  },
  {
    /** @param asShown In the order in which they are shown. */
    getColumns(asShown?: boolean): Column[] {
      const columns = this.getAggregation<Column[] | null>("columns") ?? [];
      // A column without an order counts with its index. If only the third of A, B and C has an
      // order, and it is 0, the places are 0, 1 and 0. The sort is stable, so the result is A, C,
      // B.
      const placeOf = (column: Column) => column.getOrder() ?? columns.indexOf(column);
      return asShown && columns.some((column) => column.getOrder() !== undefined)
        ? columns.toSorted((a, b) => placeOf(a) - placeOf(b))
        : columns;
    },

    onBeforeRendering(event?: ControlEvent): void {
      ListBase.prototype.onBeforeRendering.call(this, event);
      // The answer is not needed here, as the drawing is about to happen anyway.
      this._takeRoom();
      const rows = this.getItems() as Partial<ColumnListItem>[];
      // Some rows lack this method, and those count as not needing the column.
      const needing = rows.filter((row) => row._needsTypeColumn?.()).length;
      // What matters is whether any row needs the column: going from 0 to 3 redraws the table,
      // going from 2 to 3 does not. Merged cells depend on neighbouring rows, so with them the
      // whole table is drawn each time.
      if (Boolean(needing) !== Boolean(this._iItemNeedsColumn) || this._mergesCells()) this.invalidate();
      this._iItemNeedsColumn = needing;
      for (const column of this.getColumns()) column.clearLastValue();
    },

    onAfterRendering(event?: ControlEvent): void {
      ListBase.prototype.onAfterRendering.call(this, event);
      this._updateSelectAll();
      this._getColumnFields().attach(this.lifetime.renew("fields"));
    },

    hasPopin(): boolean {
      return Boolean(this._hasPopin);
    },

    getColCount(): number {
      return this._colCount ?? 0;
    },

    /** All columns but that of the navigation. */
    getColSpan(): number {
      // With 5 columns this gives 4. With one column, or before the header is drawn, it gives 1,
      // so the span is never below 1.
      return Math.max(this.getColCount() - 1, 1);
    },

    onColumnResize(column: Column): void {
      if (column.getVisible()) this.invalidate();
    },

    /** Beside other columns of a page, what counts is not how wide the window is. */
    _onRoomChange(): void {
      if (this._takeRoom()) this.invalidate();
    },

    _takeRoom(): boolean {
      const room = findRoom(this);
      // Every column must be told of the room, hidden ones too, so `_setRoom` comes first and
      // `filter` is used instead of `some`, which would stop at the first hit. Only a change in a
      // visible column asks for a redraw.
      return this.getColumns().filter((column) => column._setRoom(room) && column.getVisible()).length > 0;
    },

    _mergesCells(): boolean {
      return this.getColumns().some((column) => column.getMergeDuplicates());
    },

    /** For a change that other rows or the header may depend on. */
    _redrawAll(): void {
      // During a drawing the request is dropped.
      if (!this._sRenderPhase) this.invalidate();
    },

    _getSelectAllCheckbox(): CheckBox {
      // The box is not in an aggregation, only given the table as parent, which is why `exit`
      // destroys it.
      this._selectAllCheckBox ??= new CheckBox(this.getId("sa"), {
        ariaLabelledBy: [sharedText("TABLE_SELECT_ALL").getId()],
        select: () => {
          this._oSelection.toggleAll();
          this._updateSelectAll();
        },
      }).setParent(this, null, true);
      return this._selectAllCheckBox;
    },

    _updateSelectAll(): void {
      // Until the box has been asked for there is nothing to update.
      this._selectAllCheckBox?._showShare(this._oSelection.share());
    },

    onItemSelectedChange(item: ListItemBase, selected: boolean): void {
      ListBase.prototype.onItemSelectedChange.call(this, item, selected);
      this._updateSelectAll();
    },

    _getColumnFields(): ColumnFields {
      // This cannot move to `init`, because a list that borrows the method would then have no
      // fields.
      this._oColumnFields ??= new ColumnFields(this);
      return this._oColumnFields;
    },

    _noticeField(): void {
      this._getColumnFields().notice();
    },

    _onRowLost(): void {
      this._getColumnFields().lose();
    },

    oncopy(event: ControlEvent): void {
      copyCells(event, this.getDomRef(), ".vekMListTblCell");
    },

    _readTickedCells<Found>(read: (cells: Element[]) => Found): Found[] {
      // The cells of each row come in the order in which the columns are shown, without the hidden
      // columns.
      const columns = this.getColumns(true).filter((column) => column.getVisible());
      const rows = this.getSelectedItems() as ColumnListItem[];
      // A row keeps its cells in the columns' initial order, so the lookup uses that and not the
      // shown place. A cell that is missing or not drawn is left out, and the cells after it move
      // up.
      const cellsOf = (row: ColumnListItem) =>
        columns.flatMap((column) => row.getCells()[column.getInitialOrder()]?.getDomRef()?.parentElement ?? []);
      // Rows without a single drawn cell are dropped, so `read` never gets an empty list.
      return rows
        .map(cellsOf)
        .filter((cells) => cells.length)
        .map(read);
    },

    onvekspace(event: ControlEvent): void {
      // Only a header that has the focus itself reacts. Space on a control inside it keeps its own
      // meaning.
      if (event.target !== this.getDomRef("tblHeader")) return;
      // Otherwise the space key would scroll the page, and this holds in every mode.
      event.preventDefault();
      if (this.getMode() === "MultiSelect") this._oSelection.toggleAll();
    },

    /** The header and the footer are left by Tab like any row. */
    onvektabnext(event: ControlEvent): void {
      const row = event.target.closest<HTMLElement>(".vekMListTblHeader, .vekMListTblFooter");
      if (!row || event.isMarked() || this._tabsThroughRows()) return;
      // The row is left only from its last tabbable element, or from the row itself if it has
      // none. Before that, Tab moves on inside the row as usual.
      if (event.target === (dom.tabbables(row).at(-1) ?? row)) this.forwardTab(true);
    },

    onvektabprevious(event: ControlEvent): void {
      // Going back, the row is left only when it has the focus itself. From a control inside,
      // Shift+Tab first takes its usual way.
      const isOnRow = event.target.matches(".vekMListTblHeader, .vekMListTblFooter");
      if (isOnRow && !event.isMarked() && !this._tabsThroughRows()) this.forwardTab(false);
    },

    exit(): void {
      ListBase.prototype.exit.call(this);
      this._selectAllCheckBox?.destroy();
    },
  },
);

/** The width of the innermost holder that parts the screen. */
function findRoom(table: Table): number | undefined {
  // The walk goes up the parents and keeps the one just below. For a table in a page in a parting
  // holder, the holder is asked about the page, since it knows its direct children and not the
  // table.
  let child: EventProvider = table;
  for (let holder = child.getEventingParent(); holder; holder = child.getEventingParent()) {
    const parting = holder as EventProvider & { _getRoomFor?(child: EventProvider): number | undefined };
    if (parting._getRoomFor) return parting._getRoomFor(child);
    child = holder;
  }
  // No holder parts the screen, so the columns are told of no particular room.
  return undefined;
}

declare global {
  interface VekTypes {
    "vek.m.Table": Table;
  }
}

export default Table;
