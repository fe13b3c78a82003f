import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import propagation, { type PropagatedProperties } from "vek/ui/base/managed/propagation";
import type Control from "vek/ui/core/Control";
import Element from "vek/ui/core/Element";
import type { RowContent } from "./grid/RowSource";

interface Row extends Declared<typeof Row> {
  /** By visible column; a column without a template leaves a gap. */
  _aCells: (Control | undefined)[];
  _iIndex: number;
  _oContent: RowContent | undefined;
  _sModelName: string | undefined;
}

/** A row of a grid table. The table makes as many as fit, and gives them other records as it scrolls. */
const Row = defineClass("vek.ui.table.Row").extends(
  Element,
  { library: "vek.ui.table", defaultAggregation: "cells", aggregations: { cells: { type: "vek.ui.core.Control" } } },
  {
    init() {
      this._aCells = [];
      this._iIndex = -1;
    },

    /** The place in the binding that the row stands for at present. */
    getIndex(): number {
      return this._iIndex;
    },

    _show(index: number, entry: RowContent | undefined, modelName: string | undefined): void {
      if (modelName !== this._sModelName) this.setBindingContext(undefined, this._sModelName);
      this._iIndex = index;
      this._oContent = entry;
      this._sModelName = modelName;
      this.setBindingContext(entry?.context, modelName);
    },

    /** The cells of an empty row must not fall back on the record that the table itself stands in. */
    _getPropertiesToPropagate(): PropagatedProperties {
      const properties = Element.prototype._getPropertiesToPropagate.call(this);
      const key = propagation.toKey(this._sModelName);
      if (this._oContent || !properties.oBindingContexts[key]) return properties;
      return { ...properties, oBindingContexts: { ...properties.oBindingContexts, [key]: undefined } };
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.table.Row": Row;
  }
}

export default Row;
