import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import type Control from "vek/ui/core/Control";
import Element from "vek/ui/core/Element";

interface Column extends Declared<typeof Column> {
  /** Counts the changes of the template, after each of which the cells are made anew. */
  _iTemplateVersion: number;
  /** Style classes of all its cells, those of the header too. */
  _sCellClass: string;
}

/** A column of a grid table: its header, and the template from which each row gets its cell. */
const Column = defineClass("vek.ui.table.Column").extends(
  Element,
  {
    library: "vek.ui.table",
    properties: {
      /** Columns without a width share what the others leave. */
      width: { type: "vek.ui.core.CSSSize" },
      hAlign: { type: "vek.ui.core.HorizontalAlign", defaultValue: "Begin" },
      visible: { type: "boolean", defaultValue: true },
      resizable: { type: "boolean", defaultValue: true },
      /** Over how many columns the uppermost label reaches; or a list, with a number for each label. */
      headerSpan: { type: "any", defaultValue: 1 },
      /** The path by which a press on the header sorts the rows. */
      sortProperty: { type: "string" },
      /** Shows the sorting mark; sorts nothing by itself. */
      sorted: { type: "boolean", defaultValue: false },
      sortOrder: { type: "vek.ui.table.SortOrder", defaultValue: "Ascending" },
      /** The path by which the user can filter the rows. */
      filterProperty: { type: "string" },
      /** The text that the rows are filtered by; see `filter` of the table. */
      filterValue: { type: "string" },
    },
    defaultAggregation: "label",
    aggregations: {
      label: { type: "vek.ui.core.Control", altTypes: ["string"], multiple: false },
      /** One for each level of the header, from the top. They take the place of `label`. */
      multiLabels: { type: "vek.ui.core.Control", singularName: "multiLabel" },
      template: { type: "vek.ui.core.Control", multiple: false },
    },
  },
  {
    init() {
      this._iTemplateVersion = 0;
      this._sCellClass = "";
      // Only its copies show data.
      this.mSkipPropagation.template = true;
    },

    setWidth<This>(this: This, width?: string | null): This {
      const column = this as Column;
      column.setProperty("width", width, true);
      (column.getParent() as { _applyColumnWidths?(): void } | null)?._applyColumnWidths?.();
      return this;
    },

    invalidate(origin?: ManagedObject): void {
      if (origin?.sParentAggregationName === "template") this._iTemplateVersion++;
      Element.prototype.invalidate.call(this, origin);
    },

    invalidateAggregation(name: string, child?: ManagedObject): void {
      if (name === "template") this._iTemplateVersion++;
      Element.prototype.invalidateAggregation.call(this, name, child);
    },

    _getLabels(): (Control | string)[] {
      const levels = this.getMultiLabels();
      const label = this.getLabel();
      return levels.length || !label ? levels : [label];
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.table.Column": Column;
  }
}

export default Column;
