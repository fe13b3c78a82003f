import type { ScaleTime } from "d3-scale";
import d3Scale from "vek/ui/thirdparty/d3-scale";
import type Locale from "../config/Locale";
import defaultZoomStrategy, { type ZoomLevel, type ZoomStrategy } from "../config/zoomStrategy";
import daylightSaving, { type Horizon, type RangePiece } from "./daylightSaving";
import Format, { type LabelFormat } from "./Format";
import isRTL from "./isRTL";
import tickRows, { type Tick } from "./tickRows";
import timeUnits, { type Interval } from "./timeUnits";
import Utility from "./Utility";

export interface TickLabel {
  /** In zone time. */
  date: Date;
  /** The view position. */
  value: number;
  label: string;
}

type Scale = ScaleTime<number, number>;
type Given = number | null;

const HOUR = 3_600_000;
const DAY = 24 * HOUR;
/** Months and years differ in length; levels are measured from here. */
const REFERENCE = new Date(Date.UTC(2000, 0, 1));

/** Maps times to view positions and back, and makes the ticks that suit the zoom. */
export default class AxisTime {
  readonly scale: Scale;
  timeRange: Date[];
  viewRange: number[];
  zoomRate = 1;
  zoomOrigin = 0;
  /** The left edge of the drawn band. */
  viewOffset = 0;
  locale?: Locale | null;
  /** In seconds. */
  timeZoneOffset?: number;
  readonly _oZoomStrategy: ZoomStrategy;

  constructor(
    timeRange: Date[],
    viewRange: number[],
    zoomRate?: Given,
    zoomOrigin?: Given,
    viewOffset?: Given,
    locale?: Locale | null,
    zoomStrategy?: ZoomStrategy | null,
  ) {
    this.scale = d3Scale.scaleTime(timeRange, viewRange);
    this.timeRange = timeRange;
    this.viewRange = viewRange;
    this._oZoomStrategy = zoomStrategy ?? defaultZoomStrategy;
    this.setZoomRate(zoomRate).setZoomOrigin(zoomOrigin).setViewOffset(viewOffset).setLocale(locale);
  }

  /** A whole number; NaN for what is no time. */
  timeToView(time: Date | number | null | undefined): number {
    const position = this.scale(time ?? Number.NaN);
    const { zoomRate, zoomOrigin, viewOffset } = this;
    return round(
      isRTL()
        ? this.viewRange[1] * zoomRate - ((position + zoomOrigin) * zoomRate + viewOffset)
        : (position - zoomOrigin) * zoomRate - viewOffset,
    );
  }

  viewToTime(view: number): Date {
    const position = (view + this.viewOffset) / this.zoomRate + this.zoomOrigin;
    return this.scale.invert(isRTL() ? this.viewRange[1] - position : position);
  }

  /** What a pixel stands for at the current zoom, in milliseconds. */
  get pixelDuration(): number {
    const [[start, end], [left, right]] = [this.scale.domain(), this.scale.range()];
    return (+end - +start) / (right - left) / this.zoomRate;
  }

  /**
   * The time one step of the scale later, or earlier. A day or more leads to the same hour, also where the clocks are
   * changed on the way, and a month to its last day if it is too short.
   */
  stepFrom(time: Date, direction: 1 | -1): Date {
    const { smallInterval } = this._oZoomStrategy[this.getCurrentTickTimeIntervalKey()];
    const local = Format._convertUTCToLocalTime(time, this.locale);
    const target = timeUnits.offset({ ...smallInterval, span: direction * smallInterval.span }, local);
    if (/month|year/.test(smallInterval.unit) && target.getUTCDate() !== local.getUTCDate()) target.setUTCDate(0);
    const moved = new Date(+time + +target - +local);
    if (Math.abs(+moved - +time) < DAY) return moved;
    return new Date(+moved + +target - +Format._convertUTCToLocalTime(moved, this.locale));
  }

  setTimeRange(timeRange: Date[]): this {
    this.timeRange = timeRange;
    this.scale.domain(timeRange);
    return this;
  }

  getTimeRange(): Date[] {
    return this.scale.domain();
  }

  setViewRange(viewRange: number[]): this {
    this.viewRange = viewRange;
    this.scale.range(viewRange);
    return this;
  }

  /** At the current zoom and offset; never mirrored. */
  getViewRange(): number[] {
    return this.scale.range().map((end) => round((end - this.zoomOrigin) * this.zoomRate - this.viewOffset));
  }

  getZoomStrategy(): ZoomStrategy {
    return this._oZoomStrategy;
  }

  setZoomRate(rate?: Given): this {
    this.zoomRate = Utility.assign(rate, 1);
    return this;
  }

  getZoomRate(): number {
    return this.zoomRate;
  }

  setZoomOrigin(origin?: Given): this {
    this.zoomOrigin = Utility.assign(origin, 0);
    return this;
  }

  getZoomOrigin(): number {
    return this.zoomOrigin;
  }

  setViewOffset(offset?: Given): this {
    this.viewOffset = Utility.assign(offset, 0);
    return this;
  }

  getViewOffset(): number {
    return this.viewOffset;
  }

  setLocale(locale?: Locale | null): this {
    this.locale = locale;
    this.timeZoneOffset = Format.getZoneOffset(locale) ?? this.timeZoneOffset;
    return this;
  }

  getLocale(): Locale | null | undefined {
    return this.locale;
  }

  clone(): AxisTime {
    const { zoomRate, zoomOrigin, viewOffset, locale, _oZoomStrategy: strategy } = this;
    return new AxisTime(this.getTimeRange(), [...this.viewRange], zoomRate, zoomOrigin, viewOffset, locale, strategy);
  }

  /** The finest level that has room, or else the coarsest. */
  getCurrentTickTimeIntervalLevel(): number {
    const levels = Object.values(this._oZoomStrategy);
    const found = levels.findIndex(({ innerInterval }) => {
      const width = this.scale(timeUnits.offset(innerInterval, REFERENCE)) - this.scale(REFERENCE);
      return Math.ceil(width * this.zoomRate) >= innerInterval.range;
    });
    return found < 0 ? levels.length - 1 : found;
  }

  getCurrentTickTimeIntervalKey(): string {
    return Object.keys(this._oZoomStrategy)[this.getCurrentTickTimeIntervalLevel()];
  }

  getNowLabel(): [TickLabel] {
    const time = new Date();
    const date = this._moveByZone(time, 1);
    const { smallInterval } = this._oZoomStrategy[this.getCurrentTickTimeIntervalKey()];
    return [{ date, value: this.timeToView(time), label: Format.creatTimeLabel(smallInterval, date) }];
  }

  /**
   * The upper and the lower row of the header, for a range of time, else a range of the view, else the whole axis.
   * Ticks inside daylight saving come after all others.
   */
  getTickTimeIntervalLabel(
    keyOrIndex: string | number,
    timeRange?: Date[] | null,
    viewRange?: number[] | null,
  ): [TickLabel[], TickLabel[]] {
    const key = typeof keyOrIndex === "number" ? Object.keys(this._oZoomStrategy)[keyOrIndex] : keyOrIndex;
    const { largeInterval, smallInterval }: Partial<ZoomLevel> = this._oZoomStrategy[key] ?? {};
    const [start, end] = (timeRange ?? viewRange?.map((view) => this.viewToTime(view)) ?? this.timeRange)
      .map((time) => this._moveByZone(time, 1))
      .sort((a, b) => a.getTime() - b.getTime());
    const horizons = this._readHorizons();
    const pieces = daylightSaving.split(horizons, start, end);
    return [
      largeInterval ? this._label(tickRows.large(largeInterval, pieces), largeInterval) : [],
      smallInterval
        ? this._label(tickRows.small(smallInterval, pieces, horizons, dividesHour(smallInterval)), smallInterval)
        : [],
    ];
  }

  private _label(ticks: Tick[], labelFormat: LabelFormat): TickLabel[] {
    const format = Format.createLabelFormat(labelFormat);
    return ticks.map(({ date, place, shown }) => ({
      date,
      value: this.timeToView(this._moveByZone(place, -1)),
      label: format.format(shown),
    }));
  }

  private _readHorizons(): Horizon[] {
    return (this.locale?.getDstHorizons() ?? []).flatMap((horizon) => {
      const startDate = Format.readStrictly(horizon.getStartTime());
      const endDate = Format.readStrictly(horizon.getEndTime());
      return startDate && endDate ? { startDate, endDate } : [];
    });
  }

  /** Into the zone's standard time, or back. */
  private _moveByZone(time: Date, direction: 1 | -1): Date {
    return new Date(time.getTime() + direction * (this.timeZoneOffset ?? 0) * 1000);
  }

  // For apps' subclasses: the framework calls none of these

  _calculateTimeRange(horizons: Horizon[], start: Date, end: Date, pieces: RangePiece[]): void {
    pieces.push(...daylightSaving.split(horizons, start, end));
  }

  _calculateRangeItem(
    startDate: Date,
    endDate: Date,
    start: Date,
    end: Date,
    normal: RangePiece[],
    daylight: RangePiece[],
  ): void {
    for (const piece of daylightSaving.splitOnce({ startDate, endDate }, start, end)) {
      (piece.haveDST ? daylight : normal).push(piece);
    }
  }

  /** The pieces of a window as scales, for those who draw ticks of their own. */
  _calculateScale(
    pieces: RangePiece[],
    viewRangeSet: number[][],
    window: Date[],
    windowView: number[],
    wholeRange?: Date[] | false,
  ) {
    const viewOf = (range: Date[]) => range.map((date) => this.timeToView(this._moveByZone(date, -1)));
    const scales = (haveDST: boolean, domain: "range" | "dstRange"): Scale[] =>
      pieces
        .filter((piece) => piece.haveDST === haveDST)
        .map((piece) => d3Scale.scaleTime(piece[domain] ?? piece.range, viewOf(piece.range)));
    viewRangeSet.push(...pieces.map((piece) => viewOf(piece.range)));
    return {
      viewRangeSet,
      visibleScale: pieces.length ? scales(false, "range") : d3Scale.scaleTime(wholeRange || window, windowView),
      dstScale: scales(true, "dstRange"),
      normalScale: scales(true, "range"),
    };
  }
}

/** Adding zero makes a negative zero a plain one. */
const round = (value: number) => Math.round(value) + 0;

/** Then one of its ticks falls on every change of the clocks. */
function dividesHour(interval: Interval): boolean {
  return HOUR % (+timeUnits.offset(interval, REFERENCE) - +REFERENCE) === 0;
}
