import bindingFaults from "vek/ui/base/bindingFaults";
import type { StoredBindingInfo } from "vek/ui/base/bindingInfo";
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { SelectionEntry } from "vek/viz/model/Selection";
import BaseControl from "vek/viz/pelto/controls/common/BaseControl";
import VizFrame from "vek/viz/pelto/controls/VizFrame";
import FlattenedDataset from "vek/viz/pelto/data/FlattenedDataset";
import vizProperties, { type Properties } from "vek/viz/vizProperties";
import script from "vek.util.script";
import type ChartType from "./ChartType";
import type { Fields } from "./control/analytics";
import ChartData from "./control/ChartData";
import ChartSelection from "./control/ChartSelection";
import chartProperties from "./control/chartProperties";
import DrillStack from "./control/DrillStack";
import Feeding from "./control/Feeding";
import LoadingIndicator from "./control/LoadingIndicator";
import type { DataPoint, Group } from "./control/selectionContexts";
import Dimension from "./data/Dimension";
import Measure from "./data/Measure";
import library from "./library";
import ChartUtils, { type Change } from "./utils/ChartUtils";
import RoleFitter from "./utils/RoleFitter";

/** What has to be done before the next drawing: ask for records, fit the feeds, or page for another type. */
type Updates = { binding?: boolean; vizFrame?: boolean; type?: boolean };

interface Chart extends Declared<typeof Chart> {
  _oFrame: VizFrame;
  _oFeeding: Feeding;
  _oData: ChartData;
  _oSelection: ChartSelection;
  _oDrillStack: DrillStack;
  _oIndicator: LoadingIndicator;
  _mUpdates: Updates;
  /** Which elements the last update found for the names in force. */
  _sFields: string;
}

const { HOSTED } = chartProperties;
const base = BaseControl.prototype;
const LEVEL_PROPERTIES = ["visibleDimensions", "visibleMeasures", "inResultDimensions"];
const points = { data: { type: "any" as Holding<SelectionEntry[]> } } as const;
const drilled = { dimensions: { type: "string[]" } } as const;

/** Shows measures by dimensions as any type of chart, and drills into them. An analytical service does the adding up. */
const Chart = defineClass("vek.chart.Chart").extends(
  BaseControl,
  {
    library: "vek.chart",
    properties: {
      /** A value of `vek.chart.ChartType`. */
      chartType: { type: "string" as Holding<ChartType>, defaultValue: "bar" },
      /** The names shown before any drill-down. A change of these three leads back to that level. */
      visibleDimensions: { type: "string[]", defaultValue: [] },
      visibleMeasures: { type: "string[]", defaultValue: [] },
      /** Further dimensions that the records are split by, at every level. */
      inResultDimensions: { type: "string[]", defaultValue: [] },
      vizProperties: { type: "object" as Holding<Properties> },
      /** Whether `data` is an analytical query. The chart finds that out. */
      isAnalytical: { type: "boolean", defaultValue: false },
      /** Has a query's results read page by page as the user scrolls, for the types that scroll. */
      enablePagination: { type: "boolean", defaultValue: false },
      /** A value of `vek.chart.SelectionMode`. */
      selectionMode: { type: "string", defaultValue: "MULTIPLE" },
      /** What a click selects: "DATAPOINT", "CATEGORY" or "SERIES", in any letter case. */
      selectionBehavior: { type: "string", defaultValue: "DATAPOINT" },
    },
    aggregations: {
      /** With neither dimensions nor measures, those of an analytical query are taken. */
      dimensions: { type: "vek.chart.data.Dimension", multiple: true, singularName: "dimension" },
      measures: { type: "vek.chart.data.Measure", multiple: true, singularName: "measure" },
      /** Only ever bound, and without a template. */
      data: {
        type: "vek.ui.core.Element",
        multiple: true,
        singularName: "data",
        bindable: "bindable",
        _doesNotRequireFactory: true,
      },
      _vizFrame: { type: "vek.viz.pelto.controls.VizFrame", multiple: false, visibility: "hidden" },
    },
    events: {
      /** With the names of the dimensions that came, or went. */
      drilledDown: { parameters: drilled },
      drilledUp: { parameters: drilled },
      renderComplete: {},
      selectData: { parameters: points },
      deselectData: { parameters: points },
    },
  },
  {
    init() {
      const dataset = new FlattenedDataset();
      const frame = new VizFrame(`${this.getId()}-frame`, { width: "100%", height: "100%", dataset });
      this._mUpdates = { vizFrame: true };
      this._sFields = "";
      this._oFrame = frame;
      this._oDrillStack = new DrillStack();
      this._oFeeding = new Feeding(this, frame, dataset);
      this._oSelection = new ChartSelection(this, frame, dataset);
      this._oIndicator = new LoadingIndicator(this, this.lifetime, () => this._oFeeding.type ?? "");
      this._oData = new ChartData(this, frame, dataset, this._oIndicator, this.lifetime);
      this.mSkipPropagation = { ...this.mSkipPropagation, _vizFrame: true };
      this.setAggregation("_vizFrame", frame);
      this._updateVizProperties();
      frame.attachSelectData((event) => this.fireSelectData({ data: event.getParameter("data") }));
      frame.attachDeselectData((event) => this.fireDeselectData({ data: event.getParameter("data") }));
      frame.attachRenderComplete(() => {
        this._oData.paging.drawn();
        this.fireRenderComplete();
      });
    },

    /** The data comes last, since how it is bound depends on the other settings. */
    applySettings<This>(this: This, settings?: Record<string, unknown> | null, scope?: object): This {
      const chart = this as Chart;
      const { data, ...others } = settings ?? {};
      base.applySettings.call(chart, others, scope);
      if (data) base.applySettings.call(chart, { data }, scope);
      chart.setProperty("uiConfig", script.deepExtend({ applicationSet: "nuvra" }, chart.getUiConfig()), true);
      return this;
    },

    setProperty<This>(this: This, name: string, value: unknown, suppressInvalidate?: boolean): This {
      const chart = this as Chart;
      const before = chart.getProperty(name);
      base.setProperty.call(chart, name, value, suppressInvalidate);
      if (script.equal(before, chart.getProperty(name))) return this;
      if (LEVEL_PROPERTIES.includes(name))
        chart._oDrillStack.reset(chart.getVisibleDimensions(), chart.getVisibleMeasures());
      if (LEVEL_PROPERTIES.includes(name) || name === "enablePagination")
        Object.assign(chart._mUpdates, { binding: true, vizFrame: true });
      if (name === "chartType") Object.assign(chart._mUpdates, { type: true, vizFrame: true });
      return this;
    },

    setChartType<This>(this: This, type?: ChartType | null, suppressInvalidate?: boolean): This {
      (this as Chart).setProperty("chartType", type, suppressInvalidate);
      return this;
    },

    /** Lays them over those that were set before. A key with dots is a path. */
    setVizProperties<This>(this: This, change?: Properties | null): This {
      const chart = this as Chart;
      const valid = chart.validateProperty("vizProperties", change) ?? {};
      chart.setProperty("vizProperties", vizProperties.merge(chart.getProperty("vizProperties") ?? {}, valid), true);
      chart._updateVizProperties();
      return this;
    },

    /** A copy of those in force, defaults included. */
    getVizProperties(): Properties {
      this._updateVizProperties();
      return chartProperties.sanitize(this._oFrame.getVizProperties());
    },

    setSelectionMode: ChartUtils.hostVizPropertySetter("selectionMode", HOSTED.selectionMode, {
      convert: (mode: string) => mode.toUpperCase(),
      validate: (mode) => Object.values<unknown>(library.SelectionMode).includes(mode),
    }),
    getSelectionMode: ChartUtils.hostVizPropertyGetter("selectionMode", HOSTED.selectionMode),
    setSelectionBehavior: ChartUtils.hostVizPropertySetter("selectionBehavior", HOSTED.selectionBehavior),
    getSelectionBehavior: ChartUtils.hostVizPropertyGetter("selectionBehavior", HOSTED.selectionBehavior),

    getDimensionByName(name: string): Dimension | undefined {
      return this.getDimensions().find((dimension) => dimension.getName() === name);
    },

    /** Which types could show the fields in force, and how many fields of each kind the others lack. */
    getAvailableChartTypes() {
      const { dimensions, measures } = this._getFields();
      const available: { chart: string }[] = [];
      const unavailable: { chart: string; error: Record<string, number> }[] = [];
      for (const chart of ChartUtils.CONFIG.chartTypes) {
        const missing = RoleFitter.compatible(chart, dimensions, measures).error?.missing;
        const counts = Object.entries(
          missing ? { Dimension: missing.dim, DateTimeDimension: missing.time, Measure: missing.msr } : {},
        );
        if (missing) unavailable.push({ chart, error: Object.fromEntries(counts.filter(([, count]) => count)) });
        else available.push({ chart });
      }
      return { available, unavailable };
    },

    onBeforeRendering(): void {
      this._runUpdaters();
    },

    onAfterRendering(): void {
      this._oIndicator.place();
    },

    onLocalizationChanged(): void {
      this.invalidate();
    },

    getFocusDomRef(): HTMLElement | null {
      return this._oFrame.getFocusDomRef();
    },

    setSelectedDataPoints: selecting((selection, list: DataPoint[]) => selection.changePoints("set", list)),
    addSelectedDataPoints: selecting((selection, list: DataPoint[]) => selection.changePoints("add", list)),
    removeSelectedDataPoints: selecting((selection, list: DataPoint[]) => selection.changePoints("remove", list)),

    getSelectedDataPoints(): ReturnType<ChartSelection["readPoints"]> {
      return this._oSelection.readPoints();
    },

    setSelectedCategories: selecting((selection, list: Group[]) => selection.changeGroups("set", "CATEGORY", list)),
    addSelectedCategories: selecting((selection, list: Group[]) => selection.changeGroups("add", "CATEGORY", list)),
    removeSelectedCategories: selecting((selection, list: Group[]) =>
      selection.changeGroups("remove", "CATEGORY", list),
    ),

    getSelectedCategories(): { count: number; categories: Group[] } {
      const categories = this._oSelection.readGroups("CATEGORY");
      return { count: categories.length, categories };
    },

    setSelectedSeries: selecting((selection, list: Group[]) => selection.changeGroups("set", "SERIES", list)),
    addSelectedSeries: selecting((selection, list: Group[]) => selection.changeGroups("add", "SERIES", list)),
    removeSelectedSeries: selecting((selection, list: Group[]) => selection.changeGroups("remove", "SERIES", list)),

    getSelectedSeries(): { count: number; series: Group[] } {
      const series = this._oSelection.readGroups("SERIES");
      return { count: series.length, series };
    },

    /** Narrows the data to the selection, adds the dimensions, and drops the fields that the selection has settled. */
    drillDown(given: string | Dimension | (string | Dimension)[]): void {
      const dimensions = elementsFor([given].flat(), this.getDimensions(), Dimension).map((one) => one.getName());
      if (!dimensions.length) return;
      if (!this._oDrillStack.down(dimensions, this._getInResultFields(), this._oSelection.readAsStored())) return;
      this._enterLevel();
      this.fireDrilledDown({ dimensions });
    },

    /** @param index Of the level to go back to, where 0 is the first. Without it the chart goes up by one. */
    drillUp(index?: number): void {
      const dimensions = this._oDrillStack.up(index);
      if (!dimensions) return;
      this._enterLevel();
      this.fireDrilledUp({ dimensions });
    },

    _enterLevel(): void {
      this._invalidateBy({ source: this, keys: { binding: true, vizFrame: true } });
      this._oSelection.clear();
    },

    _getVisibleDimensions(): string[] {
      return this._oDrillStack.top.dimensions;
    },

    _getVisibleMeasures(): string[] {
      return this._oDrillStack.top.measures;
    },

    _getInResultFields(): string[] {
      return this.getInResultDimensions().filter((name) => !this.getVisibleDimensions().includes(name));
    },

    /** The elements in force. Names that have none are passed over. */
    _getFields(): Fields {
      return {
        dimensions: elementsFor(this._getVisibleDimensions(), this.getDimensions(), Dimension),
        inResult: elementsFor(this._getInResultFields(), this.getDimensions(), Dimension),
        measures: elementsFor(this._getVisibleMeasures(), this.getMeasures(), Measure),
      };
    },

    /** Once there are elements: a query's come with the service's description. */
    _tellOfUnknown(): void {
      const [dimensions, measures] = [this.getDimensions(), this.getMeasures()];
      if (!dimensions.length && !measures.length) return;
      const tell = (kind: string, names: string[], own: (Dimension | Measure)[]) => {
        for (const name of names)
          if (!own.some((one) => one.getName() === name)) bindingFaults.tellOfNames(this, `has no ${kind} "${name}"`);
      };
      tell("dimension", [...this.getVisibleDimensions(), ...this.getInResultDimensions()], dimensions);
      tell("measure", this.getVisibleMeasures(), measures);
    },

    /** The name of the property with a measure's unit. */
    _getUnitInQuery(measureName: string): string | undefined {
      return this._oData.query?.getAllMeasures()[measureName]?.getAttribute("unit");
    },

    _isEnablePaging(): boolean {
      return this.getEnablePagination() && ChartUtils.CONFIG.pagingChartTypes.includes(this.getChartType());
    },

    _bindAggregation(name: string, info: StoredBindingInfo): void {
      if (name === "data") this._oData.bind(info);
      else base._bindAggregation.call(this, name, info);
    },

    _dropBinding(info: StoredBindingInfo): void {
      if (info === this.getBindingInfo("data")) this._oData.unbind();
      base._dropBinding.call(this, info);
    },

    _invalidateBy(change: Change | { source: object; keys: Updates }): void {
      const updates = this._mUpdates;
      if ("keys" in change) Object.assign(updates, change.keys);
      else if (Object.values(this._getFields()).flat().includes(change.source)) {
        const { source, property } = change;
        const changesText =
          source instanceof Dimension && source.getDisplayText() && ["textProperty", "displayText"].includes(property);
        updates.vizFrame = true;
        updates.binding ||= changesText || property === "unitBinding";
      }
      this.invalidate();
    },

    _runUpdaters(): void {
      this._tellOfUnknown();
      // Elements may have been added, removed or renamed, of which they tell nothing.
      const elements: (Dimension | Measure)[] = Object.values(this._getFields()).flat();
      const fields = elements.map((element) => element.getId()).join();
      const updates: Updates = fields === this._sFields ? this._mUpdates : { binding: true, vizFrame: true };
      this._sFields = fields;
      this._mUpdates = {};
      if (updates.vizFrame) this._oFeeding.update();
      if (updates.binding) this._oData.request(this._oDrillStack.top.filter, this._oFeeding.order);
      else if (updates.type) this._oData.typeChanged();
      this._oData.paging.applyRanges();
      this._oFrame.setUiConfig(this.getUiConfig());
      this._updateVizProperties();
    },

    _updateVizProperties(): void {
      const hosted = Object.entries(HOSTED).map(([property, key]) => ({ [key]: this.getProperty(property) }));
      const type = (!this._mUpdates.type && this._oFeeding.type) || this.getChartType();
      const layers = [chartProperties.defaultsFor(type), this.getProperty("vizProperties") ?? {}, ...hosted];
      const properties = layers.reduce(vizProperties.merge, { title: { visible: false } });
      const binding = this._oData.analyticalBinding;
      if (binding)
        chartProperties.nameRules(
          properties,
          elementsFor(this.getVisibleDimensions(), this.getDimensions(), Dimension),
          binding,
        );
      this._oFrame.setVizProperties(properties);
    },

    exit(): void {
      this._oData.unbind();
    },
  },
);

/** A method that changes the selection and gives the chart. */
function selecting<One>(change: (selection: ChartSelection, list: One[]) => void) {
  return function <This>(this: This, list?: One[] | null): This {
    change((this as { _oSelection: ChartSelection })._oSelection, list ?? []);
    return this;
  };
}

/** The chart's own elements for a list of names or elements, each once. */
function elementsFor<Field extends Dimension | Measure>(
  entries: unknown[],
  own: Field[],
  Class: typeof Dimension | typeof Measure,
): Field[] {
  const names = new Set(entries.map((entry) => (entry instanceof Class ? entry.getName() : entry)));
  return [...names].flatMap((name) => own.find((element) => element.getName() === name) ?? []);
}

declare global {
  interface VekTypes {
    "vek.chart.Chart": Chart;
  }
}

export default Chart;
