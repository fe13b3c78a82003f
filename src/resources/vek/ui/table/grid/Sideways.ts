import type Lifetime from "vek/ui/util/Lifetime";
import type Table from "../Table";

/** Fixed columns that take more of the width than this scroll with the others, which could not be read otherwise. */
const MOST_FIXED = 0.7;

/** The widths of the columns in the page, and their scrolling. */
export default class Sideways {
  /** The scroll position, which outlasts a drawing. */
  private left = 0;

  constructor(private readonly table: Table) {}

  /** For the markup of one drawing. */
  attach(drawing: Lifetime): void {
    const [port, bar] = [this.part("port"), this.part("hsb")];
    const seen = new Map<HTMLElement, number>();
    const follow = (source: HTMLElement, target: HTMLElement) => {
      const left = source.scrollLeft;
      if (!port.clientWidth || left === (seen.get(source) ?? this.left)) return;
      this.left = target.scrollLeft = left;
      seen.set(source, left).set(target, target.scrollLeft);
    };
    drawing.listen(port, "scroll", () => follow(port, bar), { passive: true });
    drawing.listen(bar, "scroll", () => follow(bar, port), { passive: true });
  }

  applyWidths(): void {
    const { places, total } = this.table._oPlan.getWidths();
    for (const [place, column] of this.getColumnNodes().entries()) column.style.inlineSize = places[place];
    this.part("sheet").style.minInlineSize = total;
    this.measure();
  }

  measure(): void {
    const [port, bar, frame] = [this.part("port"), this.part("hsb"), this.part("frame")];
    const [room, width] = [port.clientWidth, this.part("sheet").offsetWidth];
    if (!room) return;
    let fixed = 0;
    for (const [place, placeWidth] of this.getFixedWidths().entries()) {
      frame.style.setProperty(`--fixed${place}`, `${fixed}px`);
      fixed += placeWidth;
    }
    frame.classList.toggle("vekUiTableUnfixed", fixed > room * MOST_FIXED);
    this.part("hsb-content").style.inlineSize = `${width}px`;
    bar.classList.toggle("vekUiTableSbIdle", width <= room);
  }

  /** A box that was hidden, or is new, has forgotten its position. */
  restore(): void {
    const [port, bar] = [this.part("port"), this.part("hsb")];
    if (this.left && !bar.scrollLeft && !port.scrollLeft) port.scrollLeft = bar.scrollLeft = this.left;
  }

  /** Scrolls the cell out from behind the edge, or from under the fixed columns. */
  reveal(cell: HTMLElement): void {
    const isSticky = (node: Element) => getComputedStyle(node).position === "sticky";
    if (isSticky(cell)) return;
    const port = this.part("port");
    const fixed = [...(this.part("body").firstElementChild?.children ?? [])].filter(isSticky);
    const covered = fixed.reduce((sum, node) => sum + node.getBoundingClientRect().width, 0);
    const [box, view] = [cell.getBoundingClientRect(), port.getBoundingClientRect()];
    const isRtl = getComputedStyle(port).direction === "rtl";
    const start = (isRtl ? view.right - box.right : box.left - view.left) - covered;
    const end = isRtl ? view.left - box.left : box.right - view.right;
    // A cell that fills the view is seen already.
    if (start < 0 && end > 0) return;
    port.scrollLeft += Math.min(start, Math.max(end, 0)) * (isRtl ? -1 : 1);
  }

  private getFixedWidths(): number[] {
    const cells = [...(this.part("body").firstElementChild?.children ?? [])] as HTMLElement[];
    return cells.slice(0, this.table._oPlan.fixedPlaces).map((cell) => cell.offsetWidth);
  }

  private getColumnNodes(): HTMLElement[] {
    return [...this.part("columns").children] as HTMLElement[];
  }

  private part(suffix: string): HTMLElement {
    return this.table.getDomRef(suffix) as HTMLElement;
  }
}
