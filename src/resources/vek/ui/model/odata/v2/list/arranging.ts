import log from "vek.util.log";
import type { Arrangement } from "../../../arrangement";
import ChangeReason from "../../../ChangeReason";
import Filter from "../../../Filter";
import FilterProcessor, { type ValueGetter } from "../../../FilterProcessor";
import FilterType from "../../../FilterType";
import Sorter from "../../../Sorter";
import SorterProcessor from "../../../SorterProcessor";
import toList from "../../../toList";
import type { Filters, Sorters, Value } from "../../../types";
import ODataFilter from "../../Filter";
import type { EntityType } from "../../metadata/schema";
import ODataUtils, { type AnyFilter } from "../../ODataUtils";
import propertyTypeOf from "../../propertyTypeOf";
import type ODataListBinding from "../ODataListBinding";

/** How a list binding sorts and filters: by query options, or among the keys that it holds. */
const arranging = {
  /** Gives the binding or, when asked, whether the sorting took effect. */
  sort(this: ODataListBinding, sorters?: Sorters, returnSuccess?: boolean): Value {
    const isDone = rearrange(this, { aSorters: toList(sorters, Sorter) }, ChangeReason.Sort);
    if (isDone) this._fireSort({ sorter: this.aSorters });
    return returnSuccess ? isDone : this;
  },

  /** Replaces the application's filters or else the control's. Gives what `sort` gives. */
  filter(
    this: ODataListBinding,
    given?: Filters | AnyFilter | AnyFilter[],
    type?: string,
    returnSuccess?: boolean,
  ): Value {
    const filters = given instanceof ODataFilter ? [given] : toList(given, Filter);
    const name = type === FilterType.Application ? "aApplicationFilters" : "aFilters";
    const isDone = rearrange(this, { [name]: filters }, ChangeReason.Filter);
    if (isDone) this._fireFilter({ filters });
    return returnSuccess ? isDone : this;
  },

  _getEntityType(this: ODataListBinding): EntityType | undefined {
    return this.oModel.oMetadata._getEntityTypeByPath(this._getResolvedPath());
  },

  _initSortersFilters(this: ODataListBinding): void {
    if (!this.isResolved()) return;
    this.oEntityType = this._getEntityType();
    if (this.bClientOperation) return;
    this.createSortParams(this.aSorters);
    this.createFilterParams(this.aFilters, this.aApplicationFilters);
  },

  createSortParams(this: ODataListBinding, sorters: Sorter[]): void {
    this.sSortParams = ODataUtils.createSortParams(sorters);
  },

  createFilterParams(this: ODataListBinding, ...lists: AnyFilter[][]): void {
    this.sFilterParams = ODataUtils.createJoinedFilterParams(lists, this.oModel.oMetadata, this.oEntityType);
  },

  /** Takes the whole list, unfiltered and unsorted. */
  _takeAllKeys(this: ODataListBinding, keys: string[]): void {
    this._oRows.turn();
    this.aAllKeys = [...keys];
    this.bLengthFinal = this.bDataAvailable = true;
    this.applyFilter();
    this.applySort();
  },

  applyFilter(this: ODataListBinding): void {
    const lists = [this.aApplicationFilters, this.aFilters].map((filters: AnyFilter[]) =>
      filters.map((filter) => (filter instanceof ODataFilter ? filter.convert() : filter)),
    );
    addFilterComparators(this, lists.flat());
    this.aKeys = FilterProcessor.applyEach(this.aAllKeys ?? [], lists, valueReader(this));
    this.iLength = this.aKeys.length;
  },

  applySort(this: ODataListBinding): void {
    if (!this.aSorters.length || !this.aKeys.length) return;
    this.addSortComparators(this.aSorters, this._getEntityType());
    SorterProcessor.apply(this.aKeys, this.aSorters, valueReader(this));
  },

  addSortComparators(this: ODataListBinding, sorters: Sorter[], type?: EntityType): void {
    if (!type) {
      log.warning("Cannot determine sort comparators, as entitytype of the collection is unkown!");
      return;
    }
    const metadata = this.oModel.oMetadata;
    for (const sorter of sorters) {
      sorter.fnCompare ??= ODataUtils.getComparator(metadata._getPropertyMetadata(type, sorter.sPath)?.type);
    }
  },
};

/** Texts of digits, such as amounts, are compared as numbers. */
function addFilterComparators(binding: ODataListBinding, filters: Filter[]): void {
  for (const filter of filters) {
    if (filter.aFilters) addFilterComparators(binding, filter.aFilters);
    else if (filter.sPath) filter.fnCompare ??= ODataUtils.getValueComparator(propertyTypeOf(binding, filter.sPath));
  }
}

function valueReader(binding: ODataListBinding): ValueGetter<string> {
  return (key, path) => {
    const context = binding.oModel.getContext(`/${key}`);
    return typeof path === "function" ? path(context) : binding.oModel.getProperty(path, context);
  };
}

/** @returns False while there is nothing to arrange. */
function rearrange(binding: ODataListBinding, changes: Partial<Arrangement>, reason: ChangeReason): boolean {
  const { aAllKeys, bClientOperation: isHeld, iLength, bThresholdRejected } = binding;
  binding.bIgnoreSuspend = true;
  // The rows on show keep the order and the filters that they came by.
  if (!binding.bInitial && !isHeld) binding._oRows.begin();
  Object.assign(binding, changes);
  binding._initSortersFilters();
  if (binding._awaitsStart()) return false;

  if (isHeld && aAllKeys) {
    binding._takeAllKeys(aAllKeys);
    binding._fireChange({ reason });
    return true;
  }
  if (!isHeld) {
    const isSort = reason === ChangeReason.Sort;
    binding.resetData();
    // About as many as before: others may have added some since. A count that is under way is good for any order.
    if (isSort) Object.assign(binding, { iLength, bThresholdRejected, bLengthRequested: !!binding.oCountHandle });
    binding.abortPendingRequest(!isSort);
  }
  binding.sChangeReason = reason;
  if (!isHeld) binding._fireRefresh({ reason });
  return true;
}

export default arranging;
