import log from "vek.util.log";
import ChangeReason from "../../../ChangeReason";
import Filter from "../../../Filter";
import FilterProcessor, { type ValueGetter } from "../../../FilterProcessor";
import FilterType from "../../../FilterType";
import Sorter from "../../../Sorter";
import SorterProcessor from "../../../SorterProcessor";
import toList from "../../../toList";
import type { Filters, Sorters, Value } from "../../../types";
import ODataFilter from "../../Filter";
import holdsDays from "../../holdsDays";
import type { EntityType } from "../../metadata/schema";
import type ODataMetadata from "../../ODataMetadata";
import ODataUtils, { type AnyFilter } from "../../ODataUtils";
import type ODataListBinding from "../ODataListBinding";

/** How a list binding sorts and filters: by query options, or among the keys that it holds. */
const arranging = {
  /** Gives the binding or, when asked, whether the sorting took effect. */
  sort(this: ODataListBinding, sorters?: Sorters, returnSuccess?: boolean): Value {
    this.bIgnoreSuspend = true;
    keepRows(this);
    this.aSorters = toList(sorters, Sorter);
    if (!this.bClientOperation) this.createSortParams(this.aSorters);
    if (this._awaitsStart()) return returnSuccess ? false : this;

    if (!this.bClientOperation) {
      this.aKeys = [];
      // Others may have added some since: they would push as many out of sight.
      if (this.bLengthFinal) this.bLengthFinal = this.bLengthRequested = false;
      this._oReads.forgetWays();
      this.abortPendingRequest();
    }
    rearrange(this, ChangeReason.Sort);
    this._fireSort({ sorter: this.aSorters });
    return returnSuccess || this;
  },

  /** Replaces the application's filters or else the control's. Gives what `sort` gives. */
  filter(
    this: ODataListBinding,
    given?: Filters | AnyFilter | AnyFilter[],
    type?: string,
    returnSuccess?: boolean,
  ): Value {
    const filters = given instanceof ODataFilter ? [given] : toList(given, Filter);
    this.bIgnoreSuspend = true;
    keepRows(this);
    this[type === FilterType.Application ? "aApplicationFilters" : "aFilters"] = filters as Filter[];
    if (!this.bClientOperation) this.createFilterParams(this.aFilters, this.aApplicationFilters);
    if (this._awaitsStart()) return returnSuccess ? false : this;

    if (!this.bClientOperation) {
      this.resetData();
      this.abortPendingRequest(true);
    }
    rearrange(this, ChangeReason.Filter);
    this._fireFilter({ filters });
    return returnSuccess || this;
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
    addFilterComparators(lists.flat(), this.oModel.oMetadata, this._getEntityType());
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
function addFilterComparators(filters: Filter[], metadata: ODataMetadata, type?: EntityType): void {
  if (!type) return;
  for (const filter of filters) {
    if (filter.aFilters) addFilterComparators(filter.aFilters, metadata, type);
    else if (filter.sPath) {
      const property = metadata._getPropertyMetadata(type, filter.sPath);
      filter.fnCompare ??= ODataUtils.getValueComparator(holdsDays(property) ? "Day" : property?.type);
    }
  }
}

function valueReader(binding: ODataListBinding): ValueGetter<string> {
  return (key, path) => {
    const context = binding.oModel.getContext(`/${key}`);
    return typeof path === "function" ? path(context) : binding.oModel.getProperty(path, context);
  };
}

/** With the order and the filters that they came by. */
function keepRows(binding: ODataListBinding): void {
  if (!binding.bInitial && !binding.bClientOperation) binding._oRows.begin();
}

function rearrange(binding: ODataListBinding, reason: ChangeReason): void {
  if (binding.bClientOperation && binding.aAllKeys) {
    binding._takeAllKeys(binding.aAllKeys);
    binding._fireChange({ reason });
    return;
  }
  binding.sChangeReason = reason;
  if (!binding.bClientOperation) binding._fireRefresh({ reason });
}

export default arranging;
