import type { ScaleBand } from "d3-scale";
import d3Scale from "vek/ui/thirdparty/d3-scale";
import Utility from "./Utility";

type Given = number | null;

const CONSTANT = { C_SEPARATOR: "_@@_", C_MESSAGE: { ARGUMENT_ERROR: "AxisOrdinal: Argument Error!" } };

/**
 * The vertical axis: elements one below the other, each a whole number of equal bands high. Either the band's height
 * is given, or the end of the range that the bands share.
 */
export default class AxisOrdinal {
  static readonly CONSTANT = CONSTANT;

  readonly scale: ScaleBand<string> = d3Scale.scaleBand().round(true);
  elementArray: string[];
  /** The number of bands of each element. */
  scaleArray: number[];
  /** At the top of each element; it belongs to none. */
  padding: number;
  zoomRate = 1;
  zoomOrigin = 0;
  viewRangeStart: number;
  viewBandWidth?: Given;
  viewRangeEnd?: Given;

  constructor(
    elements: string[],
    counts: number[],
    bandWidth?: Given,
    rangeStart?: Given,
    rangeEnd?: Given,
    zoomRate?: Given,
    zoomOrigin?: Given,
    padding?: Given,
  ) {
    this.elementArray = elements;
    this.scaleArray = counts;
    this.padding = Utility.assign(padding, 0);
    this.viewRangeStart = Utility.assign(rangeStart, 0);
    this.viewBandWidth = bandWidth;
    this.viewRangeEnd = bandWidth === undefined ? rangeEnd : undefined;
    this.setZoomRate(zoomRate).setZoomOrigin(zoomOrigin)._createScale();
  }

  get CONSTANT(): typeof CONSTANT {
    return CONSTANT;
  }

  /** The element's top; NaN for one that is not on the axis. */
  elementToView(element: string): number {
    return (this._startOf(bandKey(element, 0)) + this.padding - this.zoomOrigin) * this.zoomRate;
  }

  viewToElement(view: number): string | undefined {
    return this.elementArray[this.viewToElementIndex(view)];
  }

  viewToElementIndex(view: number): number {
    const { elementArray: elements, scaleArray: counts } = this;
    return this._hit(view, elements.length, (index) => bandKey(elements[index], 0), counts);
  }

  viewToBandIndex(view: number): number {
    const bands = this.scale.domain();
    return this._hit(view, bands.length, (index) => bands[index], []);
  }

  /** Below the last element, the empty rows of the table are counted on. */
  viewToRowIndex(view: number, visibleRowCount?: number): number {
    const [, end] = this._calculateViewRangeByViewBandWidth();
    if (this._toPosition(view) <= end) return this.viewToElementIndex(view);
    const { length } = this.elementArray;
    if (!this.viewBandWidth || (visibleRowCount ?? 0) <= length) return -1;
    return length + Math.trunc((view - end) / this.viewBandWidth);
  }

  setElements(elements: string[], counts: number[]): this {
    this.elementArray = elements;
    this.scaleArray = counts;
    this._createScale();
    return this;
  }

  getElementArray(): string[] {
    return this.elementArray;
  }

  getScaleArray(): number[] {
    return this.scaleArray;
  }

  setViewRangeStart(start?: Given): this {
    this.viewRangeStart = Utility.assign(start, 0);
    return this.setViewRangeEnd(this.viewRangeEnd);
  }

  setViewRangeEnd(end?: Given): this {
    this.viewBandWidth = undefined;
    this.viewRangeEnd = end;
    return this._layOutRange();
  }

  getViewRange(): number[] {
    return this.scale.range().map((end) => (end - this.zoomOrigin) * this.zoomRate);
  }

  setViewBandWidth(bandWidth: number): this {
    this.viewBandWidth = bandWidth;
    this.viewRangeEnd = undefined;
    return this._layOutRange();
  }

  getViewBandWidth(): number {
    // Without bands, the scale has nothing to divide its range by.
    return (this.elementArray.length ? this.scale.bandwidth() : Math.floor(this.viewBandWidth ?? 0)) * this.zoomRate;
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

  clone(): AxisOrdinal {
    return new AxisOrdinal(
      [...this.elementArray],
      [...this.scaleArray],
      this.viewBandWidth,
      this.viewRangeStart,
      this.viewRangeEnd,
      this.zoomRate,
      this.zoomOrigin,
      this.padding,
    );
  }

  _createScale(): void {
    if (this.viewBandWidth === undefined && this.viewRangeEnd === undefined) return;
    this.scale.domain(this._calculateInternalValuesByElements());
    this._layOutRange();
  }

  _calculateInternalValuesByElements(): string[] {
    return this.elementArray.flatMap((element, index) =>
      Array.from({ length: this.scaleArray[index] }, (_, band) => bandKey(element, band)),
    );
  }

  _calculateViewRangeByViewBandWidth(): number[] {
    const bands = this.scaleArray.reduce((sum, count) => sum + count, 0);
    return [this.viewRangeStart, this.viewRangeStart + bands * (this.viewBandWidth ?? 0)];
  }

  private _layOutRange(): this {
    const { viewRangeStart: start, viewRangeEnd: end } = this;
    this.scale.range(end === undefined ? this._calculateViewRangeByViewBandWidth() : [start, end ?? 0]);
    return this;
  }

  private _toPosition(view: number): number {
    return view / this.zoomRate + this.zoomOrigin;
  }

  private _startOf(band: string): number {
    return this.scale(band) ?? Number.NaN;
  }

  /** Which of a list of runs of bands lies at the position. A run without a count is one band. */
  private _hit(view: number, length: number, firstBandOf: (index: number) => string, counts: number[]): number {
    const position = this._toPosition(view);
    let low = 0;
    for (let high = length - 1; low < high; ) {
      const middle = Math.ceil((low + high) / 2);
      if (position < this._startOf(firstBandOf(middle))) high = middle - 1;
      else low = middle;
    }
    const start = this._startOf(firstBandOf(low));
    const end = start + this.scale.bandwidth() * (counts[low] ?? 1);
    return position >= start + this.padding && position < end ? low : -1;
  }
}

const bandKey = (element: string, band: number) => element + CONSTANT.C_SEPARATOR + band;
