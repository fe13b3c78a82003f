import defineClass, { type Declared } from "vek/ui/base/defineClass";
import script from "vek.util.script";
import type Context from "../Context";
import type { Contexts } from "../ListBinding";
import CountMode from "../odata/CountMode";
import ODataListBinding from "../odata/ODataListBinding";
import OperationMode from "../odata/OperationMode";
import type ODataModel from "../odata/v2/ODataModel";
import type Sorter from "../Sorter";
import type { Filters, MaybeContext, Sorters, Values } from "../types";
import odata4analytics, { type QueryResult } from "./odata4analytics";

/** A property of a query's results. It is asked for if it is `visible` or `inResult`. */
export interface AnalyticalInfo {
  name: string;
  visible?: boolean;
  inResult?: boolean;
  grouped?: boolean;
  total?: boolean;
}

interface AnalyticalBinding extends Declared<typeof AnalyticalBinding> {
  _aSelected: string[];
  _sOwnSuffix: string;
  /** Of the records that the binding has put into the model. */
  _oOwnKeys: Set<string>;
}

const base = ODataListBinding.prototype;

/**
 * The results of an analytical query as a flat list: the service adds the measures up over the dimensions that are not
 * asked for. Nothing is read before a property is named. With the parameter `noPaging` the first read brings everything.
 */
const AnalyticalBinding = defineClass("vek.ui.model.analytics.AnalyticalBinding").extends(
  ODataListBinding,
  {},
  {
    constructor: function (
      this: AnalyticalBinding,
      model: ODataModel,
      path: string,
      context?: MaybeContext,
      sorters?: Sorters,
      filters?: Filters,
      parameters?: Values,
    ) {
      // The number of results depends on what is selected, so it has to come with them.
      const fixed = { countMode: CountMode.Inline, operationMode: OperationMode.Server };
      ODataListBinding.call(this, model, path, context, sorters, filters, { ...parameters, ...fixed });
      this._sOwnSuffix = script.uid();
      this._oOwnKeys = new Set();
      this._select(parameters?.analyticalInfo ?? []);
    },

    /** Other properties are another query, whose results replace the former. */
    updateAnalyticalInfo(info: AnalyticalInfo[]): void {
      const before = this.sCustomParams;
      this._select(info);
      if (this.sCustomParams !== before && !this.bInitial) this._readOthers();
    },

    getContexts(start?: number, length?: number, threshold?: number): Contexts {
      return this._aSelected.length ? base.getContexts.call(this, start, length, threshold) : [];
    },

    /** Reads nothing: there is no context for a result that has not come. */
    getContextByIndex(index: number): Context | undefined {
      return this._getContexts(index, 1)[0];
    },

    /** -1 until the service has told. */
    getTotalSize(): number {
      return this.bLengthFinal ? this.iLength : -1;
    },

    getSortablePropertyNames(): string[] {
      return this._getQueryResult()?.getSortablePropertyNames() ?? [];
    },

    /** The query options that narrow the results, for further reads about the same ones. */
    getRestrictions(): Record<string, string> {
      const custom = this.oModel.createCustomParams({ custom: this.mParameters?.custom });
      return Object.fromEntries(new URLSearchParams(`${this.sFilterParams ?? ""}&${custom}`));
    },

    loadData(start?: number, length?: number, simulate?: boolean): void {
      const readsAll = this.mParameters?.noPaging && !this.aKeys.length;
      if (readsAll) this._oReads.range = undefined;
      base.loadData.call(this, readsAll ? undefined : start, readsAll ? undefined : length, simulate);
    },

    /** A service can only order by what is in the results. */
    createSortParams(sorters: Sorter[]): void {
      const possible = sorters.filter(({ sPath }) => this._aSelected.includes(sPath));
      if (possible.length) base.createSortParams.call(this, possible);
      else this.sSortParams = undefined;
    },

    getEntryData: (context: Context): string => context.getPath(),

    _select(info: AnalyticalInfo[]): void {
      const names = info.flatMap(({ name, visible, inResult }) => (name && (visible || inResult) ? name : []));
      this._aSelected = [...new Set(names)];
      this.sCustomParams = this.oModel.createCustomParams({ ...this.mParameters, select: this._aSelected.join() });
    },

    _getQueryResult(): QueryResult | undefined {
      if (this.bInitial || !this.isResolved()) return undefined;
      const queries = new odata4analytics.Model(new odata4analytics.Model.ReferenceByModel(this.oModel));
      return queries.findQueryResultByType(this._getEntityType()?.entityType);
    },

    /** What came with the parent was added up over other dimensions. */
    _takeExpandedKeys: (_keys: string[]): boolean => false,

    /** Under another filter the same key stands for other sums, so each binding has records of its own. */
    _keysOfResults(records: Values[], start: number): string[] {
      return base._keysOfResults.call(this, records, start).map((shared, index) => {
        const key = `${shared ?? ""}~${this._sOwnSuffix}.${start + index}`;
        this.oModel.oData[key] = { ...records[index] };
        this._oOwnKeys.add(key);
        return key;
      });
    },

    _takePage(...page: Parameters<typeof base._takePage>): void {
      base._takePage.apply(this, page);
      // The former ones were on show until now.
      this._dropOwnRecords(new Set(this.aKeys));
    },

    _dropOwnRecords(present?: Set<string>): void {
      const { oData, mContexts } = this.oModel;
      for (const key of this._oOwnKeys) {
        if (present?.has(key)) continue;
        this._oOwnKeys.delete(key);
        delete oData[key];
        delete mContexts[`/${key}`];
      }
    },

    destroy(): void {
      base.destroy.call(this);
      this._dropOwnRecords();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.analytics.AnalyticalBinding": AnalyticalBinding;
  }
}

export default AnalyticalBinding;
