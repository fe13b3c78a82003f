import type AnalyticalBinding from "vek/ui/model/analytics/AnalyticalBinding";
import type Lifetime from "vek/ui/util/Lifetime";
import type VizFrame from "vek/viz/pelto/controls/VizFrame";
import type FlattenedDataset from "vek/viz/pelto/data/FlattenedDataset";
import SeriesColorTracker from "../utils/SeriesColorTracker";
import type LoadingIndicator from "./LoadingIndicator";
import pageWindow, { type PageWindow } from "./pageWindow";
import queryRanges, { type Ranges } from "./queryRanges";

interface Owner {
  /** The dimensions that the results are split by, and the measures. */
  getRequired(): { dimensions: string[]; measures: string[] };
  rangesReceived(): void;
}

const { PAGE_SIZE } = pageWindow;
const SCROLL_PAUSE = 50;

/** Keeps a window of a long list in the frame, around the scroll position, with the same axes and colours throughout. */
export default class Paging {
  /** Until the ranges are known a picture would have to change its axis. */
  awaitsRanges = false;
  private ranges: Ranges = new Map();
  private readonly colors = new SeriesColorTracker();
  /** Set while paging is in force. */
  private binding: AnalyticalBinding | undefined;
  /** Negative until it is known. */
  private total = -1;
  /** Where the user is, and the page that the dataset has. */
  private wanted: PageWindow | undefined;
  private heldPage = 0;

  constructor(
    private readonly frame: VizFrame,
    private readonly dataset: FlattenedDataset,
    private readonly indicator: LoadingIndicator,
    private readonly lifetime: Lifetime,
    private readonly owner: Owner,
  ) {
    frame.attachEvent("_scroll", (event) => this.moveTo(event.getParameter("position")));
  }

  /** Starts over with the first two pages of new results; without a binding, the dataset takes all records. */
  reset(binding?: AnalyticalBinding): void {
    this.binding = binding;
    this.total = -1;
    this.stopMoving();
    this.awaitsRanges = false;
    this.lifetime.renew("ranges");
    this.ranges = new Map();
    this.applyRanges();
    this.forgetColors();
    this.dataset.setPagingOption(
      binding ? { bEnabled: false, iStartIndex: 0, iLength: 2 * PAGE_SIZE, iPageNo: 0 } : null,
    );
  }

  /** Shows the same results from their start, as another type of chart. */
  restart(binding?: AnalyticalBinding): void {
    const total = binding?.getTotalSize() ?? -1;
    if (!binding || total < 0) {
      this.reset(binding);
      return;
    }
    this.binding = binding;
    this.forgetColors();
    this.start(total);
  }

  dataChanged(): void {
    const { binding } = this;
    const total = binding?.getTotalSize() ?? -1;
    if (!binding || total < 0) return;
    if (total === this.total) {
      this.moveTo(this.frame._states().plot.transform.translate.position);
      return;
    }
    this.start(total);
    if (!this.isPaging) return;
    this.awaitsRanges = true;
    queryRanges(binding, this.owner.getRequired(), this.lifetime.renew("ranges"), (ranges) => {
      this.ranges = ranges;
      this.awaitsRanges = false;
      this.applyRanges();
      this.owner.rangesReceived();
    });
  }

  /** The picture stays, but must not pass for the place that the user has scrolled to. The next move asks again. */
  readFailed(): void {
    if (this.wanted && this.wanted.page !== this.heldPage) this.indicator.showFailure();
    else this.indicator.hide();
  }

  drawn(): void {
    this.indicator.place();
    if (this.wanted?.page === this.heldPage) this.arrive(this.wanted);
  }

  applyRanges(): void {
    for (const measure of this.dataset.getMeasures()) measure.setRange(this.ranges.get(measure.getIdentity()));
  }

  private get isPaging(): boolean {
    return this.total > 2 * PAGE_SIZE;
  }

  private start(total: number): void {
    this.total = total;
    this.stopMoving();
    this.dataset.setPagingOption(
      this.isPaging
        ? {
            bEnabled: true,
            iStartIndex: 0,
            iLength: PAGE_SIZE,
            sMode: "reset",
            thumbRatio: PAGE_SIZE / total,
            iPageNo: 0,
          }
        : { bEnabled: false, iStartIndex: 0, iLength: total },
    );
  }

  private moveTo(position: number): void {
    if (!this.isPaging) return;
    const wanted = pageWindow(this.total, position);
    this.wanted = wanted;
    if (wanted.page === this.heldPage) {
      this.lifetime.cancel("page");
      this.arrive(wanted);
    } else {
      this.lifetime.start("page", SCROLL_PAUSE, () => this.load(wanted));
      this.indicator.showSoon();
    }
  }

  /** What the binding lacks it fetches, and its change leads here again. */
  private load({ page, start, length }: PageWindow): void {
    if (this.binding?.getContexts(start, length).length !== length) {
      this.dataset.suppressInvalidate();
      return;
    }
    this.heldPage = page;
    const window = { iStartIndex: start, iLength: length, iPageNo: page };
    this.dataset.setPagingOption({ bEnabled: true, sMode: "update", thumbRatio: null, ...window });
    this.colors.add(this.frame._runtimeScales());
    this.frame._runtimeScales(this.colors.get(), true);
  }

  private arrive({ page, offset }: PageWindow): void {
    if (this.dataset.getRenderedPageNo() !== page) return;
    this.indicator.hide();
    const context = page ? this.binding?.getContextByIndex(page * PAGE_SIZE - 1)?.getObject() : null;
    this.frame._states({ plot: { transform: { translate: { translateByPage: { context, offset } } } } });
  }

  private stopMoving(): void {
    this.wanted = undefined;
    this.heldPage = 0;
    this.lifetime.cancel("page");
    this.indicator.hide();
  }

  private forgetColors(): void {
    this.colors.clear();
    this.frame._runtimeScales(this.colors.get(), true);
  }
}
