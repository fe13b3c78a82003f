import RenderLoop from "vek/ui/core/RenderLoop";
import type Lifetime from "vek/ui/util/Lifetime";
import type Table from "../Table";
import positionEndingAt from "./positionEndingAt";

/** Browsers cut off what is much higher. Longer tables scroll by less than a pixel for each of theirs. */
const LONGEST_RANGE = 8_000_000;

/**
 * Which rows are in view. The rows stick to the top of a box that the browser scrolls, so wheel, touch and momentum
 * are the browser's own; the scrollbar beside them is kept at the same position.
 */
export default class Viewport {
  /** In rows: 2.5 has the lower half of the third row at the top. */
  position = 0;
  /** Of an ordinary row; a guess until the table has been seen. */
  rowHeight = 44;
  private measuredHeight = 0;
  /** By slot, where rows differ in height. */
  private heights: number[] = [];
  private heightsStart = 0;
  private lastPosition = 0;
  /** The pixels that one row takes on the scrollbar, and the scroll position that was read or written last. */
  private step = 44;
  private top = 0;

  constructor(private readonly table: Table) {}

  get first(): number {
    return Math.floor(this.position);
  }

  /** One more than fit, for the parts of rows at both edges. */
  get slotCount(): number {
    return Math.ceil((this.height - 0.5) / Math.min(this.rowHeight, this.usualHeight)) + 1;
  }

  /** How many ordinary rows fit whole. */
  get pageSize(): number {
    return Math.max(Math.floor((this.height + 0.5) / this.rowHeight), 1);
  }

  /** For the markup of one drawing. */
  attach(drawing: Lifetime): void {
    const [port, bar] = [this.part("port"), this.part("vsb")];
    const onScroll = (source: HTMLElement) => {
      if (!port.clientHeight || source.scrollTop === this.top) return;
      bar.scrollTop = source.scrollTop;
      if (bar.scrollTop === this.top) return;
      this.table.onvscroll();
      // The cells that have to be drawn anew belong to this frame.
      if (!RenderLoop._bRendering) RenderLoop.renderPendingUIUpdates("scrolled");
    };
    for (const source of [port, bar]) drawing.listen(source, "scroll", () => onScroll(source), { passive: true });
  }

  /** Does nothing while the table is hidden or has no style sheet yet. */
  measure(): void {
    const rowHeight = this.part("probe").offsetHeight && heightOf(this.part("probe"));
    if (!rowHeight) return;
    this.rowHeight = rowHeight;
    const head = this.table.getDomRef("head");
    this.part("frame").style.setProperty("--head", `${head ? heightOf(head) : 0}px`);
    this.measuredHeight = heightOf(this.part("area"));
    this.part("view").style.blockSize = `${heightOf(this.part("frame"))}px`;
    // A box that was hidden, or is new, has forgotten its position.
    this.top = Number.NaN;
  }

  /** Keeps the position from asking for rows behind the end. */
  limit(length: number): void {
    const last = this.heights.length ? length - 1 : this.endingAt(length);
    if (length > 0) this.position = Math.min(this.position, last);
  }

  /** Applies heights, range and position to the drawn rows. @returns False if other rows must be shown for that. */
  layOut(): boolean {
    const { table, first, slotCount } = this;
    const source = table._oSource;
    const collected = table._bVariableRowHeightEnabled ? table._collectRowHeights() : [];
    this.heights = collected.map((height) => (height > 0 ? height : this.rowHeight));
    this.heightsStart = first;
    for (const [slot, row] of table.getRows().entries()) {
      row.getDomRef()?.style.setProperty("--row", this.heights[slot] ? `${this.heights[slot]}px` : null);
    }

    this.lastPosition = this.endingAt(source.length);
    if (source.length || (source.binding && !source.isWaiting)) {
      this.position = Math.min(this.position, this.lastPosition);
    }
    this.step = Math.min(this.rowHeight, LONGEST_RANGE / this.lastPosition);
    const range = Math.ceil(this.lastPosition * this.step - 0.01);
    this.part("range").style.blockSize = `${range}px`;
    this.part("vsb-content").style.blockSize = `calc(100% + ${range}px)`;
    this.part("vsb").classList.toggle("vekUiTableSbIdle", range <= 0);
    this.place();
    return first === this.first && slotCount === this.slotCount;
  }

  /** Goes where the scrollbar stands. */
  followBar(): void {
    const top = this.table.getDomRef("vsb")?.scrollTop;
    if (top === undefined || top === this.top) return;
    this.top = top;
    const port = this.part("port");
    // Writing to a box that is coasting would stop it.
    const portTop = Math.min(Math.max(port.scrollTop, 0), port.scrollHeight - port.clientHeight);
    if (Math.abs(portTop - top) >= 1) port.scrollTop = top;
    const exact = top / this.step;
    const isAt = (position: number) => Math.abs(position - exact) * this.step <= 0.5;
    this.moveTo([this.lastPosition, Math.round(exact)].find(isAt) ?? Math.min(exact, this.lastPosition));
  }

  scrollTo(position: number): void {
    if (position === this.position) return;
    this.moveTo(position);
    if (this.table.getDomRef()) this.table.onvscroll();
  }

  /** Scrolls as little as shows the whole row. */
  reveal(index: number): void {
    // The heights around the row are known only once it is near.
    for (let pass = 0; pass < 3; pass++) {
      this.scrollTo(Math.min(index, Math.max(this.position, this.endingAt(index + 1))));
    }
  }

  /** The nearest row that is whole in view. */
  nearestInView(index: number): number {
    const top = Math.ceil(this.position);
    let nearest = Math.min(index, this.first + this.slotCount - 1);
    while (nearest > top && this.endingAt(nearest + 1) > this.position + 0.01) nearest--;
    return Math.min(Math.max(nearest, top), this.table._oSource.length - 1);
  }

  private get height(): number {
    const { table, rowHeight } = this;
    if (table.getVisibleRowCountMode() === "Fixed") return Math.max(table.getVisibleRowCount(), 1) * rowHeight;
    return Math.max(this.measuredHeight, Math.max(table.getMinAutoRowCount(), 1) * rowHeight);
  }

  /** What is assumed of the rows that are not in view. */
  private get usualHeight(): number {
    return this.heights.length ? Math.min(...this.heights) : this.rowHeight;
  }

  private endingAt(end: number): number {
    const { usualHeight } = this;
    return positionEndingAt(end, this.height, (index) => this.heights[index - this.heightsStart] ?? usualHeight);
  }

  private moveTo(position: number): void {
    const { first } = this;
    this.position = position;
    this.table.setProperty("firstVisibleRow", this.first, true);
    if (this.first !== first || position > this.lastPosition) this.table._showRows();
    else if (this.table.getDomRef()) this.place();
  }

  private place(): void {
    const hidden = (this.position - this.first) * (this.heights[0] ?? this.rowHeight);
    this.part("body").style.transform = `translateY(${-Math.round(hidden)}px)`;
    const top = this.position * this.step;
    if (Math.abs(top - this.top) < 1) return;
    const [port, bar] = [this.part("port"), this.part("vsb")];
    port.scrollTop = bar.scrollTop = top;
    this.top = bar.scrollTop;
  }

  private part(suffix: string): HTMLElement {
    return this.table.getDomRef(suffix) as HTMLElement;
  }
}

/** With its fraction, and whatever an opening dialog does to the scale. */
function heightOf(node: Element): number {
  return Number.parseFloat(getComputedStyle(node).height) || 0;
}
