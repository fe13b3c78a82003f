import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ChangeReason from "./ChangeReason";
import type ClientModel from "./ClientModel";
import type Context from "./Context";
import type Filter from "./Filter";
import FilterProcessor from "./FilterProcessor";
import findStrayPath from "./findStrayPath";
import ListBinding, { type Contexts, type EntryKey } from "./ListBinding";
import type Model from "./Model";
import type RecordContext from "./records/RecordContext";
import type RecordList from "./records/RecordList";
import Sorter from "./Sorter";
import SorterProcessor from "./SorterProcessor";
import SteadyOrder from "./SteadyOrder";
import storeFilters from "./storeFilters";
import toList from "./toList";
import type { Filters, MaybeContext, Sorters, Value, Values } from "./types";

type Index = number | string;

interface ClientListBinding extends Declared<typeof ClientListBinding> {
  /** A copy of the bound list, or of the record whose members are the entries. */
  oList: Value;
  /** The places in `oList` of the entries that pass the filters, sorted. */
  aIndices: Index[];
  iLength: number;
  /** The range asked for last, as it was given. */
  iLastStartIndex?: number;
  iLastLength?: number;
  /** The model's own list. */
  _oSource: Value;
  _vEntryKey?: EntryKey;
  /** The contexts of the entries; none where the members of a record are bound. */
  _oRecords?: RecordList;
  _oOrder?: SteadyOrder;
  /** Of all entries that pass the filters, while their order is kept. */
  _aKept?: Context[];
}

/** The list binding of a model that has its data at hand; filters and sorts in the page. */
const ClientListBinding = defineClass("vek.ui.model.ClientListBinding").extends(
  ListBinding,
  {},
  {
    constructor: function (
      this: ClientListBinding,
      model: Model,
      path: string,
      context?: MaybeContext,
      sorters?: Sorters,
      filters?: Filters,
      parameters?: Values,
    ) {
      ListBinding.call(this, model, path, context, sorters, filters, parameters);
      this._readList();
    },

    getContexts(start?: number, length?: number): Contexts {
      this.iLastStartIndex = start;
      this.iLastLength = length;
      const contexts = this._getContexts(start, length);
      if (!this.bUseExtendedChangeDetection) return contexts;
      return this._trackChanges(contexts, start || 0, length || Math.min(this.iLength, this.oModel.iSizeLimit));
    },

    _trackChanges(contexts: Contexts, start: number, length: number): Contexts {
      return isShownByRecord(this) ? contexts : ListBinding.prototype._trackChanges.call(this, contexts, start, length);
    },

    /** The context of an entry stands for its record by itself. */
    _keysOf(contexts: readonly Context[]): readonly unknown[] {
      return this._oRecords ? contexts : ListBinding.prototype._keysOf.call(this, contexts);
    },

    getCurrentContexts(): Context[] {
      return this._getContexts(this.iLastStartIndex, this.iLastLength);
    },

    _getContexts(start?: number, length?: number): Contexts {
      const first = start || 0;
      const shown = this.aIndices.slice(first, first + (length || this.oModel.iSizeLimit));
      return this._oRecords ? this._oRecords.contextsAt(shown as number[]) : shown.map((at) => contextAt(this, at));
    },

    _shownAt(index: number): Context | undefined {
      return this._getContexts(index, 1)[0];
    },

    /** Where the entry stands now; -1 if it has been filtered out. */
    _indexOf(context: Context): number {
      const place = context.getPath().split("/").pop();
      return this.aIndices.findIndex((at) => String(at) === place);
    },

    getLength(): number {
      return this.iLength;
    },

    _getLength(): number {
      return this.aIndices.length;
    },

    /** The different values that the entries, filtered out or not, have at a path. */
    getDistinctValues(path: string): Value[] {
      return [...new Set(indicesOf(this.oList).map((at) => valueAt(this, at, path)))];
    },

    setContext(context: MaybeContext): void {
      if (this._takeContext(context) && this.isRelative()) rearrange(this, ChangeReason.Context);
    },

    sort(sorters?: Sorters): ListBinding {
      this.aSorters = toList(sorters, Sorter);
      rearrange(this, ChangeReason.Sort);
      this._fireSort({ sorter: sorters });
      return this;
    },

    filter(filters?: Filters, type?: string): ListBinding {
      const all = storeFilters(this, filters, type);
      rearrange(this, ChangeReason.Filter);
      this._fireFilter({ filters: all });
      return this;
    },

    _identifyBy(key?: EntryKey): void {
      this._vEntryKey = key;
      if (key && this._oRecords) this._oRecords.key = key;
    },

    _keepOrderWhile(isAtWork: () => boolean): void {
      this._oOrder = new SteadyOrder(isAtWork, () => this.hasListeners("change") && this.checkUpdate(true));
    },

    /** Reads the list from the model again. */
    update(): void {
      this._readList();
    },

    _readList(): void {
      const source = (this.oModel as ClientModel)._getObject(this.sPath, this.oContext);
      if (source !== this._oSource) this.oModel._oBindings.regroup(this);
      this._oSource = source;
      this._aKept = undefined;
      this.oList = this._copyList(source);
      this._oRecords = (this.oModel as ClientModel)._getRecords?.(this.sPath, this.oContext);
      this._identifyBy(this._vEntryKey);
      this.updateIndices();
      this.applyFilter();
      this.applySort();
      this.iLength = this._getLength();
    },

    _findsNothing(): boolean {
      return this._oSource === undefined;
    },

    _findFault(): string | undefined {
      return findStrayPath(this);
    },

    _copyList(source: Value): Value {
      if (Array.isArray(source)) return source.slice();
      return typeof source === "object" && source ? { ...source } : [];
    },

    updateIndices(): void {
      this.aIndices = indicesOf(this.oList);
    },

    applyFilter(): void {
      const lists = [this.aApplicationFilters, this.aFilters].filter(({ length }) => length);
      if (lists.length) this.aIndices = FilterProcessor.applyEach(this.aIndices, lists, valueAt.bind(null, this));
    },

    applySort(): void {
      SorterProcessor.apply(this.aIndices, this.aSorters, valueAt.bind(null, this));
    },

    checkUpdate(force?: boolean): void {
      if (this._isPaused() || (!force && isUntouched(this))) return;
      const { oList: list, aIndices: indices } = this;
      updateInOrder(this);
      const changed =
        force ||
        indices.length !== this.aIndices.length ||
        this.aIndices.some((at, i) => at !== indices[i] || !Object.is(this.oList[at], list[at])) ||
        shownDataChanged(this);
      if (changed) this._fireChange({ reason: ChangeReason.Change });
    },

    _getWatched(): unknown[] | undefined {
      const filters = leavesOf([...this.aFilters, ...this.aApplicationFilters]);
      // What people see of an entry may depend on anything.
      if (filters.some(({ oShown: shown }) => shown && !shown.paths)) return undefined;
      const shownPaths = filters.flatMap(({ oShown: shown }) => shown?.paths ?? []);
      const paths = [...[...this.aSorters, ...filters].map(({ sPath }) => sPath), ...shownPaths];
      return [this._oSource, ...new Set(paths.map((path) => path?.split("/").pop()))];
    },
  },
);

/** Reads the list again, and sorts it unless the user fills in its rows. */
function updateInOrder(binding: ClientListBinding): void {
  const former = orderToKeep(binding);
  binding.update();
  const { _oOrder: order, _oRecords: records } = binding;
  const kept = former && records && order?.keep(former, records.contextsAt(binding.aIndices as number[]));
  if (!kept) return;
  binding._aKept = kept;
  binding.aIndices = kept.map((context) => (context as RecordContext)._vPlace);
}

function orderToKeep(binding: ClientListBinding): readonly Context[] | undefined {
  const { _aKept: kept, _oOrder: order, _oRecords: records } = binding;
  if (!records || !binding.aSorters.length || !order?.isAtWork()) return undefined;
  return kept ?? (hasSameEntries(binding) ? records.contextsAt(binding.aIndices as number[]) : undefined);
}

function indicesOf(list: Value): Index[] {
  if (!Array.isArray(list)) return Object.keys(list);
  const indices = new Array<number>(list.length);
  for (let i = 0; i < list.length; i++) indices[i] = i;
  return indices;
}

function contextAt(binding: ClientListBinding, at: Index): Context {
  const path = binding._getResolvedPath();
  return binding.oModel.contextOf(path?.endsWith("/") ? path + at : `${path}/${at}`) as Context;
}

function valueAt(binding: ClientListBinding, at: Index, path: EntryKey): Value {
  if (typeof path === "function") return path(binding._oRecords?.contextAt(at as number) ?? contextAt(binding, at));
  // Only the entries that are shown need contexts.
  return binding._oRecords
    ? (binding.oModel as ClientModel)._oRecords.valueIn(binding.oList[at], path)
    : binding.oModel.getProperty(path, contextAt(binding, at));
}

function rearrange(binding: ClientListBinding, reason: ChangeReason): void {
  binding.update();
  binding.oModel._oBindings.regroup(binding);
  binding._fireChange({ reason });
}

/** Whether nothing has changed in the list, and its entries' contents don't decide on their order. */
function isUntouched(binding: ClientListBinding): boolean {
  const { aSorters, aFilters, aApplicationFilters } = binding;
  if (aSorters.length + aFilters.length + aApplicationFilters.length > 0) return false;
  return hasSameEntries(binding) && !shownDataChanged(binding);
}

/** Whether the very list that was read last still has the same entries in the same places. */
function hasSameEntries({ oContext, oList: entries, oModel, sPath, _oSource }: ClientListBinding): boolean {
  const source = (oModel as ClientModel)._getObject(sPath, oContext);
  if (source !== _oSource || !Array.isArray(source) || source.length !== entries.length) return false;
  for (let index = 0; index < source.length; index++) if (!Object.is(source[index], entries[index])) return false;
  return true;
}

/** Whether entries that stayed in their places count as other ones now. */
function shownDataChanged(binding: ClientListBinding): boolean {
  const shown = binding.aLastContextData;
  if (!shown || isShownByRecord(binding)) return false;
  if (binding.bDetectUpdates === false && !binding.getEntryKey && !binding.isGrouped()) return false;
  return binding.getCurrentContexts().some((context, i) => binding.getContextData(context) !== shown[i]);
}

/** The rows of a template follow their records by their own bindings. Only groups have to be compared. */
const isShownByRecord = (binding: ClientListBinding) => binding._bRowsFollow && !binding.isGrouped();

function leavesOf(filters: Filter[]): Filter[] {
  return filters.flatMap((filter) => (filter.aFilters ? leavesOf(filter.aFilters) : filter));
}

declare global {
  interface VekTypes {
    "vek.ui.model.ClientListBinding": ClientListBinding;
  }
}

export default ClientListBinding;
