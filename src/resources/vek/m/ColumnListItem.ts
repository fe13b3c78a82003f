/*
 * A table row that keeps itself in step with its table. What is drawn for one row can depend on
 * others, through merged cells and the column for the row type, so some changes are passed on to
 * the table as a whole. Columns that have moved out of the row stand in a second line, the popin,
 * which the row owns along with the header copies made for it. Selection and tabbing therefore
 * have to cover both lines.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import type Control from "vek/ui/core/Control";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import ListItemBase from "./ListItemBase";
import RowPopin from "./list/RowPopin";
import tableOf from "./list/tableOf";
import type Table from "./Table";

interface ColumnListItem extends Declared<typeof ColumnListItem> {
  _oPopin?: RowPopin;
  /**
   * The header copies of the latest drawing. The row has to destroy them before the next one and
   * at its own end.
   */
  _aClonedHeaders?: Control[];
  /** What `_needsTypeColumn` said at the last drawing. */
  _bDrewTypeColumn?: boolean;
}

/** A row of a table. */
const ColumnListItem = defineClass("vek.m.ColumnListItem").extends(
  ListItemBase,
  {
    library: "vek.m",
    properties: { vAlign: { type: "vek.ui.core.VerticalAlign", defaultValue: "Inherit" } },
    defaultAggregation: "cells",
    aggregations: { cells: { type: "vek.ui.core.Control", singularName: "cell", bindable: "bindable" } },
  },
  {
    getTable(): Table | undefined {
      return tableOf(this);
    },

    /** The user may have hidden the column since. */
    _reveal(cell: ManagedObject): void {
      // A cell and its column have the same index, counted in the order of the aggregations. A
      // control that is not a cell has the index -1, which finds no column, so nothing happens.
      this.getTable()?.getColumns()[this.indexOfCell(cell as Control)]?.setVisible(true);
    },

    // The pattern tests only the start of the type, so longer names that begin with "Detail" or
    // "Navigation" count too. A hidden row needs no such column.
    _needsTypeColumn(): boolean {
      return this.getVisible() && /^(Detail|Navigation)/.test(this.getType());
    },

    onBeforeRendering(): void {
      this._bDrewTypeColumn = this._needsTypeColumn();
    },

    // The table is drawn again if it merges cells, or if the row's need for the type column
    // differs from that at its last drawing: going from "Inactive" to "Navigation" turns false
    // into true. Changes made before the first drawing or during one are not passed on.
    invalidate(origin?: ManagedObject): void {
      ListItemBase.prototype.invalidate.call(this, origin);
      const table = this.bOutput && !this._sRenderPhase ? this.getTable() : undefined;
      if (table && (table._mergesCells() || this._bDrewTypeColumn !== this._needsTypeColumn())) table._redrawAll();
    },

    /** In a field, it leads to the one below. The row's own rules are for all else. */
    onvekenter(event: ControlEvent): void {
      if (!this.getTable()?._getColumnFields().takeEnter(event)) ListItemBase.prototype.onvekenter.call(this, event);
    },

    onvekentermodifiers(event: ControlEvent): void {
      this.getTable()?._getColumnFields().takeEnter(event);
    },

    /** Merged cells can only be compared from the top down. */
    rerender(): void {
      const table = this.getTable();
      if (table?._mergesCells()) table.rerender();
      else ListItemBase.prototype.rerender.call(this);
    },

    _showSelected(value?: boolean | null): void {
      ListItemBase.prototype._showSelected.call(this, value);
      // Covers the row, its popin line and the cells of both. Only nodes that already have the
      // attribute are changed, as the renderer leaves it out for rows that cannot be selected.
      for (const line of this.bOutput ? [this.getDomRef(), this._oPopin?.getDomRef()] : []) {
        for (const node of line ? [line, ...line.children] : []) {
          if (node.hasAttribute("aria-selected")) node.ariaSelected = String(this.getSelected());
        }
      }
    },

    // The popin is a table line of its own, outside the row's node, so its fields have to be
    // added.
    getTabbables(): JQuery {
      return ListItemBase.prototype.getTabbables.call(this).add(dom.tabbables(this._oPopin?.getDomRef()));
    },

    getPopin(): RowPopin {
      this._oPopin ??= new RowPopin(`${this.getId()}-sub`).setParent(this, null, true);
      return this._oPopin;
    },

    // Only the node goes; the popin object stays for later drawings, until `exit`.
    removePopin(): void {
      this._oPopin?.getDomRef()?.remove();
    },

    _addClonedHeader(header: Control): void {
      this._aClonedHeaders = [...(this._aClonedHeaders ?? []), header];
    },

    _destroyClonedHeaders(): void {
      // `splice(0)` empties the list as it hands over the headers, so a second call destroys
      // nothing twice.
      for (const header of this._aClonedHeaders?.splice(0) ?? []) header.destroy("KeepDom");
    },

    exit(): void {
      ListItemBase.prototype.exit.call(this);
      this._destroyClonedHeaders();
      this._oPopin?.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.ColumnListItem": ColumnListItem;
  }
}

export default ColumnListItem;
