import bindingFaults from "vek/ui/base/bindingFaults";
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import equal from "vek/ui/util/equal";
import type { ControlEvent } from "vek.util.events";
import log from "vek.util.log";
import chartTypes, { type ChartTypeName } from "../../chartTypes";
import buildModel from "../../model/buildModel";
import type { PointData } from "../../model/dataContext";
import resolveFeeds from "../../model/resolveFeeds";
import ScrollState from "../../model/ScrollState";
import Selection, { type SelectionChange, type SelectionEntry } from "../../model/Selection";
import SeriesColors, { type RuntimeScale } from "../../model/SeriesColors";
import ChartView, { type Content } from "../../view/ChartView";
import createWording from "../../view/createWording";
import vizProperties, { type Properties } from "../../vizProperties";
import "../data/Dataset";
import BaseControl from "./common/BaseControl";
import "./common/feeds/FeedItem";

export interface SelectionOptions {
  /** The selection is emptied first. */
  clearSelection?: boolean;
  /** The points are taken out of it. */
  deselection?: boolean;
  /** For this call, in place of the viz property. */
  selectionMode?: string;
}

export interface States {
  plot: {
    transform: {
      translate: {
        /** A share of all the data. */
        position?: number;
        /** A share of the page that is drawn; `context` is the last record of the page before it. */
        translateByPage?: { context?: object | null; offset?: number | null };
      };
    };
  };
}

interface VizFrame extends Declared<typeof VizFrame> {
  _oView: ChartView | undefined;
  _oSelection: Selection;
  _oScroll: ScrollState;
  _oColors: SeriesColors;
  _oContent: Content | undefined;
  /** What the bands in view are a part of; when it changes they start at the top. */
  _sSubject: string;
  _bIsPending: boolean;
  _bIsStale: boolean;
}

/** Of all types: an app may feed what only another one shows. */
const FEEDS = new Set(Object.values(chartTypes).flatMap((type) => type?.bindings.map(({ id }) => id)));

const entries = { data: { type: "any" as Holding<SelectionEntry[]> } } as const;

/** Draws a dataset as a chart. The feeds say which of its dimensions and measures go where. */
const VizFrame = defineClass("vek.viz.pelto.controls.VizFrame").extends(
  BaseControl,
  {
    library: "vek.viz",
    properties: {
      /** A key of `vek.viz.chartTypes`, with or without "info/" before it. */
      vizType: { type: "string" as Holding<ChartTypeName | `info/${ChartTypeName}`>, defaultValue: "column" },
      vizProperties: { type: "object" as Holding<Properties> },
    },
    aggregations: {
      dataset: { type: "vek.viz.pelto.data.Dataset", multiple: false },
      feeds: { type: "vek.viz.pelto.controls.common.feeds.FeedItem", multiple: true, singularName: "feed" },
    },
    events: {
      /** The chart has been drawn, also for a new size. */
      renderComplete: {},
      selectData: { parameters: entries },
      deselectData: { parameters: entries },
    },
  },
  {
    init() {
      this._oSelection = new Selection();
      this._oScroll = new ScrollState();
      this._oColors = new SeriesColors();
      this._sSubject = "";
      this._bIsPending = false;
      this._bIsStale = true;
    },

    /** Lays them over those that the frame has. A key with dots is a path. */
    setVizProperties<This>(this: This, change?: Properties | null): This {
      const frame = this as VizFrame;
      const before = frame.getVizProperties();
      const merged = vizProperties.merge(before, frame.validateProperty("vizProperties", change) ?? {});
      if (!equal(before, merged, 20)) frame.setProperty("vizProperties", merged);
      return this;
    },

    getVizProperties(): Properties {
      return vizProperties.merge(this.getProperty("vizProperties") ?? {}, {});
    },

    /** While a request is pending the former picture stands, and `renderComplete` waits. */
    _pendingDataRequest(isPending?: boolean): boolean {
      const wasPending = this._bIsPending;
      this._bIsPending = isPending ?? wasPending;
      if (wasPending && !this._bIsPending) this.invalidate();
      return this._bIsPending;
    },

    /** Gives the colours of the series that are drawn; with a list and true, later drawings keep those. */
    _runtimeScales(scales?: (RuntimeScale | null)[], applies?: boolean): RuntimeScale[] {
      if (scales && applies) {
        this._oColors.keep(scales);
        this.invalidate();
      }
      return this._oColors.read();
    },

    invalidate(...args: Parameters<BaseControl["invalidate"]>): void {
      this._bIsStale = true;
      BaseControl.prototype.invalidate.apply(this, args);
    },

    onAfterRendering(): void {
      this._oView ??= this._createView();
      this.getDomRef()?.prepend(this._oView.node);
      this._bIsStale = true;
      const isCurrent = this._updateContent();
      if (this._oContent) this._oView.show(this._oContent);
      this._reportLost();
      if (isCurrent) this.fireRenderComplete();
    },

    onThemeChanged(): void {
      this._oView?.draw();
    },

    onLocalizationChanged(): void {
      this.invalidate();
    },

    getFocusDomRef(): HTMLElement | null {
      return this._oView?.focusNode ?? this.getDomRef();
    },

    /** A finger that moves the bands moves nothing around the chart. */
    ontouchstart(event: ControlEvent): void {
      if (this._oView?.scrollsAt(event.target as Node)) event.setMarked();
    },

    /** Gives the selected points; with a list of patterns it changes them first. */
    vizSelection(patterns?: { data: PointData }[], options: SelectionOptions = {}): SelectionEntry[] {
      const selection = this._oSelection;
      if (!patterns) return selection.entries;
      if (this._updateContent() && this._oContent && this.getDomRef()) this._oView?.show(this._oContent);
      this._reportLost();
      const { selectability } = vizProperties.resolve(this.getVizProperties()).interaction;
      const mode = (options.selectionMode ?? selectability.mode).toUpperCase();
      const isSingle = mode === "SINGLE" && !options.deselection;
      const found =
        mode === "NONE" ? [] : selection.find((isSingle ? patterns.slice(0, 1) : patterns).map(({ data }) => data));
      const points = isSingle && selectability.behavior.toUpperCase() === "DATAPOINT" ? found.slice(0, 1) : found;
      const replaces = options.clearSelection || ((isSingle || mode === "EXCLUSIVE") && points.length > 0);
      if (options.deselection) this._reportSelection(selection.remove(points));
      else this._reportSelection(replaces ? selection.replace(points) : selection.add(points));
      return selection.entries;
    },

    /** Gives the scroll position; with an argument it scrolls first, which fires no "_scroll". */
    _states(states?: States): { plot: { transform: { translate: { position: number } } } } {
      const scroll = this._oScroll;
      const { position, translateByPage } = states?.plot?.transform?.translate ?? {};
      const { travel } = scroll;
      if (translateByPage) scroll.moveInPage(translateByPage.context, translateByPage.offset ?? 0);
      else if (position !== undefined) scroll.position = position;
      if (Math.abs(scroll.travel - travel) > 1e-9) this._oView?.showScrolled();
      return { plot: { transform: { translate: { position: scroll.position } } } };
    },

    _createView(): ChartView {
      const listener = {
        selectionChanged: (change: SelectionChange) => this._reportSelection(change),
        redrawn: () => this._bIsPending || this.fireRenderComplete(),
        scrolled: (position: number) => {
          this._oView?.showScrolled();
          this.fireEvent("_scroll", { position });
        },
      };
      return new ChartView(
        this.getId(),
        { selection: this._oSelection, scroll: this._oScroll },
        listener,
        this.lifetime,
      );
    },

    _reportSelection({ selected, deselected }: SelectionChange): void {
      if (selected.length || deselected.length) this._oView?.showSelection();
      if (deselected.length) this.fireDeselectData({ data: deselected });
      if (selected.length && !this.bIsDestroyed) this.fireSelectData({ data: selected });
    },

    /** Apps that keep the selection in mind must hear that its records have gone. */
    _reportLost(): void {
      this._reportSelection({ selected: [], deselected: this._oSelection.takeLost() });
    },

    /** While a record's figures are read, the former one's must not pass for them. Nor is a selection meant for both. */
    _leaveFormerRecord(): void {
      this._oContent = undefined;
      this._sSubject = "";
      this._oSelection.follow(undefined);
      this._oView?.clear();
    },

    /** @returns Whether there is new content; there is none while data is awaited. */
    _updateContent(): boolean {
      if (this._oContent && this.getDataset()?._hasMovedOn?.()) this._leaveFormerRecord();
      const content = this._bIsStale && !this._bIsPending ? this._readContent() : undefined;
      if (!content) return false;
      const model = "model" in content ? content.model : undefined;
      this._bIsStale = false;
      this._oContent = content;
      this._oSelection.follow(model);
      this._oColors.follow(model?.series ?? []);
      if (!model) return true;
      const { table, feeds } = model;
      const along = feeds.dimensions.categoryAxis ?? feeds.dimensions.timeAxis;
      const subject = JSON.stringify([along?.map(({ id }) => id), table.pagedList ? 0 : table.length]);
      this._oScroll.follow(table, subject === this._sSubject);
      this._sSubject = subject;
      return true;
    },

    _readContent(): Content | undefined {
      const table = this.getDataset()?._readTable();
      if (!table && this.getDataset()) return undefined;
      const options = vizProperties.resolve(this.getProperty("vizProperties") ?? {});
      const wording = createWording();
      const shared = { title: options.title.visible ? options.title.text : "", wording };
      const message = (key: string, hint = wording.text(`${key}_HINT`)): Content => ({
        ...shared,
        message: [wording.text(key), hint],
      });
      const noData = () => message("NO_DATA", table?.isFiltered ? undefined : "");
      for (const feed of this.getFeeds())
        if (!FEEDS.has(feed.getUid())) bindingFaults.tellOfNames(this, `has no feed "${feed.getUid()}"`);
      if (table?.hasFailed && !table.length)
        return { ...shared, failure: wording.text("READ_FAILED"), tryAgain: table.tryAgain };
      if (!table?.length) return noData();

      const type = chartTypes[this.getVizType().replace(/^info\//, "")];
      const given = this.getFeeds().map((feed) => ({ id: feed.getUid(), names: feed._getNames() }));
      const feeds = type && resolveFeeds(type, given, table);
      for (const name of feeds?.unknown ?? [])
        bindingFaults.tellOfNames(this, `is fed "${name}", which its dataset lacks`);
      if (!type || !feeds || feeds.missing.length) {
        const reason = feeds ? `nothing is fed to ${feeds.missing.join(", ")}` : "there is no such type";
        log.error(`${this} cannot draw "${this.getVizType()}": ${reason}`);
        return message("NOT_FED");
      }
      const model = buildModel({ type, options, table, feeds, hues: this._oColors.kept }, wording);
      return model.points.length ? { ...shared, model } : noData();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.viz.pelto.controls.VizFrame": VizFrame;
  }
}

export default VizFrame;
