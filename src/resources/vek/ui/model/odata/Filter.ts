import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import ModelFilter from "../Filter";
import type FilterOperator from "../FilterOperator";
import type { Value } from "../types";

export interface Condition {
  operator: FilterOperator;
  value1?: Value;
  value2?: Value;
}

interface Filter extends Declared<typeof Filter> {
  sPath: string;
  aValues: Condition[];
  bAND: boolean;
}

/** Several conditions on one path, all of which must hold unless `and` is false. */
const Filter = defineClass("vek.ui.model.odata.Filter").extends(
  BaseObject,
  {},
  {
    constructor: function (this: Filter, path: string, conditions: Condition[], and = true) {
      BaseObject.call(this);
      this.sPath = path;
      this.aValues = conditions;
      this.bAND = and;
    },

    /** The same as a filter that any model understands. */
    convert(): ModelFilter {
      const filters = this.aValues.map((condition) => new ModelFilter({ ...condition, path: this.sPath }));
      return filters.length === 1 ? filters[0] : new ModelFilter(filters, this.bAND);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.Filter": Filter;
  }
}

export default Filter;
