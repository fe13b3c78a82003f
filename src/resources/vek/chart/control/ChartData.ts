import type { StoredBindingInfo } from "vek/ui/base/bindingInfo";
import type { VekEvent } from "vek/ui/base/Event";
import type EventProvider from "vek/ui/base/EventProvider";
import AnalyticalBinding from "vek/ui/model/analytics/AnalyticalBinding";
import ODataModelAdapter, { type AnalyticalModel } from "vek/ui/model/analytics/ODataModelAdapter";
import type { QueryResult } from "vek/ui/model/analytics/odata4analytics";
import type Filter from "vek/ui/model/Filter";
import FilterType from "vek/ui/model/FilterType";
import hasReadFailed from "vek/ui/model/hasReadFailed";
import type ListBinding from "vek/ui/model/ListBinding";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import Sorter from "vek/ui/model/Sorter";
import type Lifetime from "vek/ui/util/Lifetime";
import type VizFrame from "vek/viz/pelto/controls/VizFrame";
import type FlattenedDataset from "vek/viz/pelto/data/FlattenedDataset";
import type { ListSource } from "vek/viz/pelto/data/FlattenedDataset";
import type Chart from "../Chart";
import analytics from "./analytics";
import type LoadingIndicator from "./LoadingIndicator";
import Paging from "./Paging";

/**
 * A chart's records: binds the dataset, asks for those of each level, and has the chart wait for them. Chart and dataset
 * share one binding info. The dataset inherits no model, so that only the chart reacts to a new one.
 */
export default class ChartData {
  readonly paging: Paging;
  /** The analytical query that the data is bound to. */
  query?: QueryResult;
  /** Where the present levels have their records from. */
  private source?: ListSource;
  private info?: StoredBindingInfo;
  private awaitsRecords = false;
  /** What the level in force was asked for with. */
  private asked: [filter: Filter | undefined, order: string[]] = [undefined, []];
  /** After a failed read, a list has the former level's filter again. */
  private hasGoneBack = false;
  /** While the chart itself changes the binding, whose events then say nothing new. */
  private isArranging = false;

  constructor(
    private readonly chart: Chart,
    private readonly frame: VizFrame,
    private readonly dataset: FlattenedDataset,
    indicator: LoadingIndicator,
    private readonly lifetime: Lifetime,
  ) {
    this.paging = new Paging(frame, dataset, indicator, lifetime, {
      getRequired: () => analytics.required(chart._getFields()),
      rangesReceived: () => this.wait(this.awaitsRecords),
    });
  }

  get analyticalBinding(): AnalyticalBinding | undefined {
    const { binding } = this;
    return binding instanceof AnalyticalBinding ? binding : undefined;
  }

  /** Whether an OData list is a query can be told only with the metadata and a whole path, so the binding waits for both. */
  bind(info: StoredBindingInfo): void {
    const { chart, dataset } = this;
    const model = chart.getModel(info.model);
    const context = chart.getBindingContext(info.model);
    const bound = this.unbind();
    if (model instanceof ODataModel && !(model.oMetadata.isLoaded() && model.resolve(info.path, context))) {
      listen(bound, model, "metadataLoaded", () => this.bind(info));
      listen(bound, model, "metadataFailed", () => this.bind(info));
      listen(bound, chart, "modelContextChange", () => this.bind(info));
      this.wait(!model.oMetadata.isLoaded() && !model.oMetadata.isFailed());
      if (model.oMetadata.isFailed()) dataset._showFailure(model);
      return;
    }
    if (!model) return;

    const query = model instanceof ODataModel ? analytics.findQuery(model, info, context) : undefined;
    this.query = query;
    bound.own(() => {
      this.query = undefined;
    });
    chart.setProperty("isAnalytical", query !== undefined, true);
    if (query) this.prepareFor(query, model as AnalyticalModel, info);
    dataset.setModel(model, info.model).setBindingContext(context, info.model);
    bound.own(() => dataset.unbindAggregation("data", true).setModel(null, info.model));
    info.isHandedOn = true;
    dataset.bindAggregation("data", info);
    listen(bound, info.binding, "refresh", () => this.onRefresh());
    listen(bound, info.binding, "change", () => this.onChange());
    listen(bound, info.binding, "dataReceived", (event) => hasReadFailed(event) && this.onFailure());
    chart._invalidateBy({ source: chart, keys: { binding: true, vizFrame: true } });
    // An app that binds the same level to other data, such as another year's, means that.
    if (info !== this.info) this.source = dataset._findSource();
    this.info = info;
    this.followRecord();
  }

  /** @returns The lifetime of the next binding. */
  unbind(): Lifetime {
    const next = this.lifetime.renew("data");
    this.hasGoneBack = false;
    this.paging.reset();
    this.wait(false);
    this.frame.invalidate();
    return next;
  }

  /** Asks for the records of the level in force. */
  request(filter: Filter | undefined, order: string[]): void {
    const { binding, analyticalBinding: query, pagedBinding, hasGoneBack } = this;
    if (!binding) return;
    this.asked = [filter, order];
    this.hasGoneBack = false;
    this.arrange(() => {
      // A query without properties reads nothing, so all changes go out as one request.
      query?.updateAnalyticalInfo([]);
      // Paging may have come into force since the data was bound.
      if (pagedBinding?.mParameters) pagedBinding.mParameters.noPaging = false;
      // A list of V4 may have been set up to take no filters.
      if (query || filter || binding.aFilters.length || hasGoneBack) binding.filter(filter, FilterType.Control);
      const sortable = pagedBinding?.getSortablePropertyNames() ?? [];
      const sorters = order.flatMap((name) => (sortable.includes(name) ? new Sorter(name) : []));
      if (sorters.length) binding.sort(sorters);
      this.paging.reset(pagedBinding);
      query?.updateAnalyticalInfo(analytics.describe(this.chart._getFields()));
    });
  }

  /** The records stay, but the new type may take them in pages where the former did not, or the other way round. */
  typeChanged(): void {
    if (!this.binding) return;
    this.paging.restart(this.pagedBinding);
    this.wait(this.isReading);
  }

  private get binding(): (ListBinding & { bPendingRequest?: boolean }) | undefined {
    return this.dataset.getBinding<ListBinding>("data");
  }

  private get pagedBinding(): AnalyticalBinding | undefined {
    return this.chart._isEnablePaging() ? this.analyticalBinding : undefined;
  }

  private get isReading(): boolean {
    return Boolean(this.binding?.bPendingRequest);
  }

  private prepareFor(query: QueryResult, model: AnalyticalModel, info: StoredBindingInfo): void {
    const { chart } = this;
    info.parameters = {
      ...analytics.PARAMETERS,
      ...info.parameters,
      ...(chart._isEnablePaging() && { noPaging: false }),
    };
    ODataModelAdapter.apply(model);
    model.setAnalyticalExtensions(query.getModel());
    if (chart.getDimensions().length || chart.getMeasures().length) return;
    const { dimensions, measures } = analytics.createElements(query, info.model);
    for (const dimension of dimensions) chart.addDimension(dimension);
    for (const measure of measures) chart.addMeasure(measure);
  }

  /** The app has filtered, sorted or refreshed, or the context is another. */
  private onRefresh(): void {
    if (this.isArranging) return;
    this.followRecord();
    if (this.hasGoneBack) {
      this.request(...this.asked);
      return;
    }
    this.arrange(() => {
      // The dataset has just asked for the window that it had of the former results.
      this.pagedBinding?.abortPendingRequest();
      this.paging.reset(this.pagedBinding);
    });
  }

  private onChange(): void {
    if (this.isArranging) return;
    this.followRecord();
    if (this.hasGoneBack) {
      // The dataset has just taken the former level's records.
      this.dataset._showFailure();
      return;
    }
    this.chart._updateVizProperties();
    this.paging.dataChanged();
    this.wait(this.awaitsRecords && this.isReading);
  }

  /** The levels narrow the data to what was selected in it. So another record's is shown from the first level on. */
  private followRecord(): void {
    const { chart, dataset } = this;
    const source = dataset._findSource();
    if (!source.path) return;
    const hasMovedOn = dataset._hasMovedOn(this.source);
    this.source = source;
    if (hasMovedOn) chart.drillUp(0);
  }

  private onFailure(): void {
    if (this.isArranging || this.isReading) return;
    this.hasGoneBack = this.binding?.aFilters[0] !== this.asked[0];
    this.paging.readFailed();
    this.wait(false);
  }

  /** Changes what the binding is to hold, and waits for that. */
  private arrange(change: () => void): void {
    this.isArranging = true;
    try {
      change();
    } finally {
      this.isArranging = false;
    }
    this.wait(this.isReading);
  }

  private wait(awaitsRecords: boolean): void {
    this.awaitsRecords = awaitsRecords;
    const isWaiting = awaitsRecords || this.paging.awaitsRanges;
    if (isWaiting === this.frame._pendingDataRequest()) return;
    this.frame._pendingDataRequest(isWaiting);
    this.chart.setBusy(isWaiting);
  }
}

function listen(lifetime: Lifetime, source: EventProvider, name: string, handler: (event: VekEvent) => unknown): void {
  source.attachEvent(name, handler);
  lifetime.own(() => source.detachEvent(name, handler));
}
