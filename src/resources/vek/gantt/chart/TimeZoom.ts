import showing from "vek/ui/base/showing";
import type Control from "vek/ui/core/Control";
import printing from "vek/ui/core/printing";
import type TimeAxis from "../config/TimeAxis";
import type TimeHorizon from "../config/TimeHorizon";
import type { ZoomLevel } from "../config/zoomStrategy";
import type { ZoomInfo } from "../drawingRecords";
import type GanttChart from "../GanttChart";
import library from "../library";
import AxisTime from "../misc/AxisTime";
import Format from "../misc/Format";
import timeUnits from "../misc/timeUnits";
import Utility from "../misc/Utility";

type Span = [start: Date, end: Date];

/** Units of the calendar are measured from here, so a month has 31 days. */
const REFERENCE = new Date(Date.UTC(2000, 0, 1));

/** A chart's time axis and how far it is zoomed. At rate 1 an interval of the granularity has its configured width. */
export default class TimeZoom {
  info!: ZoomInfo & Required<Pick<ZoomInfo, "base">> & { determinedByConfig: { fMinRate: number } };
  axis!: AxisTime;
  /** What the next drawing is to scroll to. */
  private target?: Date;
  /** What is to fill the chart then. */
  private span?: Span;
  /** What is to stay in the middle of the chart when the rate changes. */
  private middle?: Date;
  /** The rates that `_zoomInfoUpdated` told last. */
  private announced: number[] = [];
  private isBeingSet = false;

  constructor(private readonly chart: GanttChart) {
    this.configure();
  }

  /** In pixels: the plan horizon at the present rate. */
  get fullWidth(): number {
    const [start, end] = this.axis.getViewRange();
    return end - start;
  }

  /** Starts afresh from the chart's time axis, at the beginning of its initial horizon. */
  configure(): void {
    const config = this.chart.getTimeAxis();
    const strategy = config.getZoomStrategy() as Record<string, ZoomLevel>;
    const levels = Object.values(strategy);
    const level = strategy[config.getGranularity()] ?? levels[0];
    const fScale = scaleOf(level);
    this.info = {
      base: { sGranularity: config.getGranularity(), fScale },
      determinedByConfig: {
        fRate: config.getRate(),
        fMaxRate: (4 * fScale) / scaleOf(strategy[config.getFinestGranularity()] ?? levels[0]),
        fMinRate: fScale / scaleOf(strategy[config.getCoarsestGranularity()] ?? levels[levels.length - 1]),
      },
    };

    const plan = spanOf(config.getPlanHorizon()) ?? [REFERENCE, REFERENCE];
    const interval = +timeUnits.offset(level.innerInterval, plan[0]) - +plan[0];
    const width = Math.ceil(((+plan[1] - +plan[0]) * level.innerInterval.range) / interval);
    this.axis = new AxisTime(plan, [0, width], config.getRate(), 0, 0, this.chart.getLocale(), strategy);
    [this.target, this.span] = initialView(config, plan);
  }

  /** The whole range, beyond which nobody can scroll. */
  get plan(): Span | undefined {
    return spanOf(this.chart.getTimeAxis().getPlanHorizon());
  }

  /** Works out the limits that the chart's width sets. The rate is raised so that the plan fills the chart. */
  measure(width: number): ZoomInfo {
    const { info } = this;
    const config = this.chart.getTimeAxis();
    const { plan } = this;
    const initial = spanOf(config.getInitHorizon());
    const fMinRate = plan ? this.rateToFill(plan, width) : info.determinedByConfig.fMinRate;
    info.determinedByChartWidth = { fMinRate };
    if (initial) info.determinedByChartWidth.fSuitableRate = Math.max(this.rateToFill(initial, width), fMinRate);
    info.iChartWidth = width;
    this.limit(info.determinedByConfig.fRate);
    return info;
  }

  /** A rate that is asked for wins over one that would fit the initial horizon. */
  setRate(rate: number, show: () => void): void {
    this.limit(rate);
    this.span = undefined;
    this.isBeingSet = true;
    try {
      show();
    } finally {
      this.isBeingSet = false;
    }
  }

  /** Goes back to a rate that was in force before. */
  set rate(rate: number) {
    this.info.determinedByConfig.fRate = rate;
  }

  /** For all that store the rate: one that was set reaches their models, one that was merely measured does not. */
  store(holder: Control, work: () => void): void {
    if (this.isBeingSet) work();
    else showing.run(holder, work);
  }

  jumpTo(start?: Date | null, end?: Date | null): void {
    const initial = spanOf(this.chart.getTimeAxis().getInitHorizon());
    this.target = start ?? initial?.[0];
    if (!start) this.span = initial;
    else if (end && end > start) this.span = [start, end];
  }

  zoomAround(middle: Date): void {
    this.middle = middle;
  }

  /** Sets the rate for a pending jump. @returns The time to scroll to. */
  takeJump(width: number): Date | undefined {
    const { target, span, middle } = this;
    this.target = this.span = this.middle = undefined;
    if (span) this.limit(this.rateToFill(span, width));
    return target ?? (middle && new Date(+middle - this.durationOf(width) / 2));
  }

  /** Brings the axis and the chart's property to the rate in force. @returns Whether the axis has changed. */
  apply(): boolean {
    const rate = this.info.determinedByConfig.fRate;
    this.store(this.chart, () => this.chart.setProperty("timeZoomRate", rate, true));
    if (rate === this.axis.getZoomRate()) return false;
    this.axis.setZoomRate(rate).setViewOffset(0);
    return true;
  }

  /** Tells the chart's listeners of the rate and its limits, if they have changed. What suits the paper is no zoom. */
  announce(): void {
    if (printing.isOnPaper) return;
    const { determinedByConfig, determinedByChartWidth } = this.info;
    if (!determinedByChartWidth) return;
    const rates = [determinedByConfig.fRate, determinedByConfig.fMaxRate, determinedByChartWidth.fMinRate];
    if (rates.every((rate, index) => Utility.floatEqual(rate, this.announced[index]))) return;
    this.announced = rates;
    this.chart.fireEvent("_zoomInfoUpdated", { zoomInfo: this.info });
  }

  private limit(rate: number): void {
    const { determinedByConfig, determinedByChartWidth } = this.info;
    determinedByConfig.fRate = Math.max(rate || 0, determinedByConfig.fMinRate, determinedByChartWidth?.fMinRate ?? 0);
  }

  /** In milliseconds, at the rate in force. */
  private durationOf(width: number): number {
    const [start, end] = this.axis.timeRange;
    return (width * (+end - +start)) / (this.axis.viewRange[1] * this.info.determinedByConfig.fRate);
  }

  private rateToFill([start, end]: Span, width: number): number {
    return (this.info.base.fScale * width) / (+end - +start);
  }
}

/** Milliseconds per pixel when the level's interval has its configured width. */
function scaleOf({ innerInterval }: ZoomLevel): number {
  return (+timeUnits.offset(innerInterval, REFERENCE) - +REFERENCE) / innerInterval.range;
}

/** Nothing for a horizon that lacks an end or has no length. */
function spanOf(horizon?: TimeHorizon | null): Span | undefined {
  const [start, end] = [horizon?.getStartTime(), horizon?.getEndTime()].map(Format.ketraTimestampToDate);
  return start && end && end > start ? [start, end] : undefined;
}

/** Only an initial horizon of the application's own overrules the configured rate. */
function initialView(config: TimeAxis, plan: Span): [target: Date, span?: Span] {
  const initial = spanOf(config.getInitHorizon());
  if (!initial || initial[1] <= plan[0] || initial[0] >= plan[1]) return [plan[0]];
  const isOwn = config.getInitHorizon() !== library.config.DEFAULT_INIT_HORIZON;
  return [initial[0], isOwn ? initial : undefined];
}
