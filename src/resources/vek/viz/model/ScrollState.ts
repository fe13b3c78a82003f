import type { Table } from "./types";

const clamp = (value: number, most = 1) => Math.max(0, Math.min(value, most)) || 0;

/**
 * How far a chart is scrolled. The drawing counts in bands; a paged list is counted in records, of which the drawing
 * has only a window.
 */
export default class ScrollState {
  /** Where the thumb is on its way, from 0 to 1. */
  travel = 0;
  private table: Table | undefined;
  private bands = 1;
  private visibleBands = 1;
  /** Set while the user is at a place whose window has not come. */
  private isAhead = false;

  /** The share of everything that is in view. */
  get visibleShare(): number {
    return clamp(this.visible / this.total);
  }

  /** Of a paged list this is the trailing edge of the view, which the window before it then covers. */
  get position(): number {
    return this.table?.pagedList && this.travel > 0 ? (this.start + this.visible) / this.total : this.travel;
  }

  set position(position: number) {
    const { total, visible } = this;
    this.travel = clamp(this.table?.pagedList ? (position * total - visible) / (total - visible) : position);
  }

  /** The first band in view. A place outside the window shows the nearest one within it. */
  get first(): number {
    const passed = this.table?.pagedList ? this.table.firstRow : 0;
    return clamp(Math.round((this.start - passed) / this.perBand), this.bands - this.visibleBands);
  }

  /** @param isSameContent False starts at the top again. */
  follow(table: Table, isSameContent: boolean): void {
    const before = this.table;
    if (!isSameContent || table.pagedList !== before?.pagedList) this.travel = 0;
    if (table.firstRow !== before?.firstRow || table.length !== before.length || !this.travel) this.isAhead = false;
    this.table = table;
  }

  /** Learns how many bands there are, and how many fit. */
  fit(bands: number, visibleBands: number): void {
    this.bands = Math.max(1, bands);
    this.visibleBands = Math.min(visibleBands, this.bands);
  }

  /** The user moves the thumb. */
  moveTo(travel: number): void {
    this.travel = clamp(travel);
    const { table, position, total } = this;
    if (!table?.pagedList) return;
    const row = position * total - table.firstRow;
    // The page of a window is its second half; the first window is one page.
    const pageStart = table.length > this.pageSize ? this.pageSize : 0;
    this.isAhead = row < pageStart || (row >= table.length && position < 1);
  }

  hasMore(isForward: boolean): boolean {
    return isForward ? this.travel < 1 : this.travel > 0;
  }

  moveBy(bands: number): void {
    const range = this.total - this.visible;
    if (range > 0) this.moveTo(this.travel + (bands * this.perBand) / range);
  }

  /** Moves no further than it takes to have the band in view. */
  reveal(band: number): void {
    const { first, visibleBands } = this;
    const wanted = Math.max(Math.min(first, Math.floor(band)), Math.ceil(band) - visibleBands + 1);
    const passed = this.table?.pagedList ? this.table.firstRow : 0;
    if (wanted !== first) this.moveTo((passed + wanted * this.perBand) / (this.total - this.visible));
  }

  /**
   * Goes to a place within the page of the window.
   * @param before The last record of the page before it, if there is one.
   * @param offset A share of the page.
   */
  moveInPage(before: object | null | undefined, offset: number): void {
    const { table } = this;
    if (!table?.pagedList || this.isAhead) return;
    const pageStart = before ? Math.min(this.pageSize, table.length) : 0;
    this.position = (table.firstRow + pageStart + offset * (table.length - pageStart)) / this.total;
  }

  private get pageSize(): number {
    return this.table?.pagedList?.pageSize ?? 0;
  }

  private get perBand(): number {
    return this.table?.pagedList ? Math.max(1, this.table.length) / this.bands : 1;
  }

  private get total(): number {
    return this.table?.pagedList?.total ?? this.bands;
  }

  private get visible(): number {
    const visible = this.visibleBands * this.perBand;
    return this.table?.pagedList ? Math.min(visible, this.pageSize) : visible;
  }

  private get start(): number {
    return this.travel * Math.max(0, this.total - this.visible);
  }
}
