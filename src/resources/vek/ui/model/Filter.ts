import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import log from "vek.util.log";
import type Context from "./Context";
import type FilterOperator from "./FilterOperator";
import type { Comparator } from "./Sorter";
import type { Value } from "./types";

export type FilterTest = (value: Value) => unknown;

export interface FilterInfo {
  path?: string;
  operator?: FilterOperator;
  value1?: Value;
  value2?: Value;
  filters?: Filter[];
  aFilters?: Filter[];
  and?: boolean;
  bAnd?: boolean;
  test?: FilterTest;
}

/** What people see of an entry's value. */
export interface ShownValue {
  readonly of: (context: Context) => Value;
  /** The entry's members that decide on it; not set where others may have a say. */
  readonly paths?: readonly string[];
}

interface Filter extends Declared<typeof Filter> {
  sPath?: string;
  sOperator?: FilterOperator;
  oValue1?: Value;
  oValue2?: Value;
  fnTest?: FilterTest;
  /** For data in the page: orders values that don't order as they are, such as amounts held as texts. */
  fnCompare?: Comparator;
  /** For data in the page. The filter holds if either this or the value passes. */
  oShown?: ShownValue;
  aFilters?: Filter[];
  bAnd?: boolean;
  /** Not set for a filter that was given wrong parameters. */
  _bMultiFilter?: boolean;
}

/** A condition on the entries of a list or tree: on one path, or several filters joined by "and" or "or". */
const Filter = defineClass("vek.ui.model.Filter").extends(
  BaseObject,
  {},
  {
    constructor: function (
      this: Filter,
      subject?: string | Filter[] | FilterInfo,
      condition?: FilterOperator | boolean | FilterTest,
      value1?: Value,
      value2?: Value,
    ) {
      BaseObject.call(this);
      const isRecord = typeof subject === "object" && subject !== null && !Array.isArray(subject);
      const info = isRecord ? subject : readPositional(subject, condition, value1, value2);
      this.sPath = info.path;
      this.sOperator = info.operator;
      this.oValue1 = info.value1;
      this.oValue2 = info.value2;
      this.aFilters = info.filters ?? info.aFilters;
      this.bAnd = info.and ?? info.bAnd;
      this.fnTest = info.test;
      classify(this);
    },
  },
);

function readPositional(subject: Value, condition: Value, value1: Value, value2: Value): FilterInfo {
  const conditionKey = typeof condition === "boolean" ? "and" : typeof condition === "function" ? "test" : "operator";
  return { [Array.isArray(subject) ? "filters" : "path"]: subject, [conditionKey]: condition, value1, value2 };
}

function classify(filter: Filter): void {
  const { aFilters: members, sPath: path, sOperator: operator, oValue1: value1, oValue2: value2 } = filter;
  if (Array.isArray(members) && !path && !operator && !value1 && !value2) {
    filter._bMultiFilter = true;
    for (const member of members) {
      if (!(member instanceof Filter)) {
        log.error("Filter in Aggregation of Multi filter has to be instance of vek.ui.model.Filter");
      }
    }
  } else if (!members && path !== undefined && ((operator && value1 !== undefined) || filter.fnTest)) {
    filter._bMultiFilter = false;
  } else {
    log.error("Wrong parameters defined for filter.");
  }
}

declare global {
  interface VekTypes {
    "vek.ui.model.Filter": Filter;
  }
}

export default Filter;
