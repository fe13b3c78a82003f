import type { VekEvent } from "vek/ui/base/Event";
import type Control from "vek/ui/core/Control";
import type ListBinding from "vek/ui/model/ListBinding";
import type VizFrame from "vek/viz/pelto/controls/VizFrame";
import log from "vek.util.log";
import type Card from "../../generic/Card.controller";
import extendCard from "../../generic/extendCard";
import Utils, { type CardKind } from "../Utils";
import VizAnnotationManager from "../VizAnnotationManager";
import readWholes from "./readWholes";

type DataBinding = ListBinding & { bPendingRequest?: boolean };

interface Variety {
  frameId: string;
  /** By which the dataset is checked; the analytical card checks its own. */
  kind?: CardKind;
  /** Gives the frame what its fragment has left open. */
  complete?(frame: VizFrame, card: Card): void;
  /** The feed that is looked at for dates after each answer. */
  dateFeed?: string;
}

/** The members that the controllers of all chart cards have. */
export default function chartCard({ frameId, kind, complete, dateFeed }: Variety) {
  return extendCard({
    /** Until the first answer. */
    bFlag: true,
    bCardProcessed: false,
    busyDelegate: {} as object,
    freeDelegate: {} as object,

    onInit(): void {
      VizAnnotationManager.formatChartAxes();
      this.busyDelegate = { onBeforeRendering: () => this._isReading() && this._getFrame()?.setBusy(true) };
      this.freeDelegate = { onAfterRendering: () => this._endBusy() };
    },

    /** The frame keeps what it is given here over all later drawings. */
    onBeforeRendering(): void {
      if (this.bCardProcessed) return;
      this.bCardProcessed = true;
      VizAnnotationManager.validateCardConfiguration(this);
      const frame = this._getFrame();
      if (!frame) return void log.error(`${Utils.constants.ERROR_NO_CHART}: (${this.getView().getId()})`);
      if (this._getProperties().navigation === "chartNav") {
        frame.addStyleClass("vekOvpChartLink").attachBrowserEvent("click", () => this.onHeaderClick());
      } else VizAnnotationManager.getSelectedDataPoint(frame, this);
      frame.addEventDelegate(this.busyDelegate);
      if (kind) Utils.validateMeasuresDimensions(frame, kind);
      complete?.(frame, this);
      readWholes(frame, this);
      this._watchData();
    },

    _getFrame(): VizFrame | undefined {
      return this.byId<VizFrame>(frameId);
    },

    _getDataBinding(): DataBinding | undefined {
      return this._getFrame()?.getDataset()?.getBinding<ListBinding>("data");
    },

    _isReading(): boolean {
      return Boolean(this._getDataBinding()?.bPendingRequest);
    },

    /** Every chart card says that it is loading, has failed or is empty. */
    _followItems(): void {
      this._oItems.follow(this._getDataBinding());
    },

    _watchData(): void {
      const binding = this._getDataBinding();
      if (!binding?.getPath()) {
        const container = this.getCardContentContainer();
        container?.destroyItems();
        container?.addItem(vek.ui.xmlfragment("vek.ovp.cards.charts.generic.noData") as Control);
        return;
      }
      binding.attachDataRequested(this.onDataRequested, this);
      binding.attachDataReceived(this.onDataReceived, this);
      this.getView().lifetime.own(() => {
        binding.detachDataRequested(this.onDataRequested, this);
        binding.detachDataReceived(this.onDataReceived, this);
      });
    },

    onDataRequested(): void {
      this._getFrame()?.removeEventDelegate(this.freeDelegate).setBusy(true);
    },

    onDataReceived(event: VekEvent): void {
      const frame = this._getFrame();
      if (!frame) return;
      VizAnnotationManager.checkNoData(event, this.getCardContentContainer(), frame);
      // Only a frame that is drawn can end its waiting with the drawing.
      if (this.bFlag && frame.getVisible()) frame.addEventDelegate(this.freeDelegate).invalidate();
      else frame.lifetime.start("endBusy", 0, () => this._endBusy());
      this.bFlag = false;
      if (dateFeed) VizAnnotationManager.hideDateTimeAxis(frame, dateFeed);
    },

    _endBusy(): void {
      if (!this._isReading()) this._getFrame()?.setBusy(false);
    },
  });
}
