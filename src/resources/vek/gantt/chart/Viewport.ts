import printing from "vek/ui/core/printing";
import type Lifetime from "vek/ui/util/Lifetime";
import type { StatusSet } from "../drawingRecords";
import type GanttChart from "../GanttChart";
import isRTL from "../misc/isRTL";
import bandAround from "./bandAround";
import type { Direction } from "./scrollBar";
import scrollPosition from "./scrollPosition";

/** In pixels; browsers cut off what is much wider. A longer axis moves by more than a pixel for each of the bar's. */
const LONGEST_RANGE = 8_000_000;
/** A plan that is wider than its chart by no more than this is so by rounding. */
const SLACK = 2;

/**
 * Which part of the time axis a chart shows. Only a band around that window is drawn; within it, scrolling moves the
 * drawing. The scroll bars are those of the chart's table.
 */
export default class Viewport {
  band: StatusSet | null = null;
  /** The window's place, from 0 at the left end of the axis to 1 at the right. It outlasts zooming. */
  private offsetRate = 0;
  /** Where the horizontal bar was seen or put last. A scroll event that finds it there is an echo. */
  private barPosition = 0;
  private isBarStale = true;
  private knownWidth = 0;
  private wasRTL = isRTL();

  constructor(private readonly chart: GanttChart) {}

  /** Of the window, in pixels; 0 while the chart is not shown. */
  get width(): number {
    return Math.max((this.chart.getDomRef("svg-ctn")?.clientWidth ?? 0) - this.lane, 0);
  }

  /** The time at the edge where time enters the window. */
  get leadingTime(): Date {
    const axis = this.chart.getAxisTime();
    return axis.viewToTime(this.left + (isRTL() ? this.width : 0) - axis.getViewOffset());
  }

  get middleTime(): Date {
    const axis = this.chart.getAxisTime();
    return axis.viewToTime(this.left + this.width / 2 - axis.getViewOffset());
  }

  get place(): number {
    return this.offsetRate;
  }

  /** The times at the edges of the window that was drawn last. */
  get knownSpan(): [start: Date, end: Date] {
    const axis = this.chart.getAxisTime();
    const left =
      this.offsetRate * Math.max(this.chart._oTimeZoom.fullWidth - this.knownWidth, 0) - axis.getViewOffset();
    const [start, end] = [left, left + this.knownWidth].map((x) => axis.viewToTime(x)).sort((a, b) => +a - +b);
    return [start, end];
  }

  bar(direction: Direction): HTMLElement | null {
    return this.chart._oTT.getDomRef(direction === "vertical" ? "vsb" : "hsb");
  }

  /** For the markup of one drawing of the table. */
  attach(lifetime: Lifetime): void {
    const bar = this.bar("horizontal");
    if (bar) lifetime.listen(bar, "scroll", () => this.onScroll(bar), { passive: true });
    this.dropBand();
  }

  dropBand(): void {
    this.band = null;
    this.isBarStale = true;
  }

  /** Scrolls the time to the leading edge, or as near as the axis allows. */
  show(time: Date): void {
    const axis = this.chart.getAxisTime();
    const left = axis.timeToView(time) + axis.getViewOffset() - (isRTL() ? this.width : 0);
    this.updateOffsetRate(left, this.chart._oTimeZoom.fullWidth - this.width);
    this.isBarStale = true;
  }

  updateOffsetRate(position: number, range: number): number {
    if (range > 0 && !Number.isNaN(position)) this.offsetRate = Math.min(Math.max(position / range, 0), 1);
    return this.offsetRate;
  }

  /** @returns Whether the window has left the band, and a new one has been laid around it. */
  prepareBand(): boolean {
    this.turnWithPage();
    const { width, left } = this;
    const { fullWidth } = this.chart._oTimeZoom;
    if (width !== this.knownWidth) this.dropBand();
    this.knownWidth = width;
    if (this.isBarStale) this.placeBar(fullWidth, width);
    const { band } = this;
    if (band && (width >= fullWidth || (band.nOffset <= left && left + width <= band.nOffset + band.nWidth)))
      return false;

    // On paper nothing can be scrolled to its place.
    const { offset, width: nWidth } = printing.isOnPaper ? { offset: left, width } : bandAround(left, width, fullWidth);
    const axis = this.chart.getAxisTime().setViewOffset(offset);
    this.band = {
      nWidth,
      nOffset: offset,
      nScrollLeft: left,
      aViewBoundary: [0, nWidth],
      aTimeBoundary: [axis.viewToTime(0), axis.viewToTime(nWidth)],
      bRTL: isRTL(),
    };
    return true;
  }

  /** Of the window, in the coordinates of the band. */
  get edges(): { left: number; right: number } {
    const left = this.left - (this.band?.nOffset ?? 0);
    return { left, right: left + this.width };
  }

  /** Moves the window as if the user scrolled. */
  moveBy(pixels: number): void {
    const [bar, range] = [this.bar("horizontal"), this.chart._oTimeZoom.fullWidth - this.width];
    if (bar && range > 0) scrollPosition.set(bar, ((this.left + pixels) / range) * scrollPosition.rangeOf(bar));
  }

  /** Moves it only if it doesn't hold this part of the band: then to the part's start, or to its end. */
  reveal(from: number, to: number): void {
    const { width, edges } = this;
    if (!this.band || !(to >= from)) return;
    const [before, after] = [from - edges.left, edges.right - to];
    const margin = Math.min(width * 0.1, Math.max(width - (to - from), 0) / 2);
    if (before >= 0 && after >= 0) return;
    const showsStart = isRTL() ? after >= 0 && to - from <= width : before < 0 || to - from > width;
    this.moveBy(showsStart ? before - margin : margin - after);
  }

  fitToBand({ nWidth }: StatusSet): void {
    const width = `${nWidth + this.lane}px`;
    for (const name of ["svg", "header-svg"]) this.chart.getDomRef(name)?.style.setProperty("width", width);
  }

  /** @returns The leading edge of the window, in the coordinates of the band. */
  scrollToWindow({ nOffset }: StatusSet): number {
    const x = this.left - nOffset;
    for (const name of ["svg-ctn", "header"]) {
      const box = this.chart.getDomRef(name);
      if (box) scrollPosition.set(box, x);
    }
    return x + (isRTL() ? this.width : 0);
  }

  /** The table shifts its rows while the first is only partly in view. */
  followRows(): void {
    const rows = this.chart._oTT.getDomRef("body");
    this.chart.getDomRef("svg")?.style.setProperty("transform", rows?.style.transform ?? "");
  }

  /** Time runs the other way now, and the window is to show the same. */
  private turnWithPage(): void {
    if (this.wasRTL === isRTL()) return;
    this.wasRTL = isRTL();
    this.offsetRate = 1 - this.offsetRate;
    this.isBarStale = true;
  }

  /** The window's left edge on the whole axis. */
  private get left(): number {
    return Math.round(this.offsetRate * Math.max(this.chart._oTimeZoom.fullWidth - this.width, 0));
  }

  /** What the vertical bar takes of the chart's right edge. */
  private get lane(): number {
    return isRTL() ? 0 : (this.bar("vertical")?.offsetWidth ?? 0);
  }

  private placeBar(fullWidth: number, width: number): void {
    const bar = this.bar("horizontal");
    if (!bar) return;
    const range = Math.min(fullWidth - width, LONGEST_RANGE);
    this.chart._oTT.getColumns()[0].setWidth(range > SLACK ? `${width + this.lane + range}px` : null);
    scrollPosition.set(bar, this.offsetRate * scrollPosition.rangeOf(bar));
    this.barPosition = scrollPosition.get(bar);
    this.isBarStale = false;
  }

  private onScroll(bar: HTMLElement): void {
    const position = scrollPosition.get(bar);
    // A bar also moves when it is hidden, or when the chart's width changes.
    if (position === this.barPosition || this.width !== this.knownWidth || this.wasRTL !== isRTL()) return;
    this.barPosition = position;
    const leftOffsetRate = this.updateOffsetRate(position, scrollPosition.rangeOf(bar));
    this.chart._oDrawing.update();
    this.chart.fireHorizontalScroll({ scrollSteps: Math.round(position), leftOffsetRate });
  }
}
