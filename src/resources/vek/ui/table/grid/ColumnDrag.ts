/*
 * Turns presses on the column headers into new widths or a new column order. Each drag runs in a
 * lifetime of its own within that of the drawing, and one shared tracker feeds it the moves of its
 * pointer until release or cancellation. Widths change while the pointer moves, the order only on
 * the drop. Callers without a pointer can resize and move by place, under the same limits.
 */
import Configuration from "vek/ui/core/Configuration";
import type Lifetime from "vek/ui/util/Lifetime";
import type Column from "../Column";
import type Table from "../Table";
import type { Cell } from "./CellFocus";

const LEAST_WIDTH = 48;
/** A press that moves less is a click. */
const DRAG_DISTANCE = 6;

/** Resizes a column by the edge of its header, and moves it by the header itself. */
export default class ColumnDrag {
  constructor(private readonly table: Table) {}

  /** The click that follows a drag is none. */
  get hasJustEnded(): boolean {
    return this.table.lifetime.isPending("dragEnded");
  }

  /** For the markup of one drawing, with which a drag ends too. */
  attach(drawing: Lifetime): void {
    const head = this.table.getDomRef("head");
    if (!head) return;
    drawing.listen(head, "pointerdown", (down) => {
      const target = down.target as Element;
      const cell = this.table._oFocus.cellOf(target);
      const column = cell && this.table._oPlan.columnAt(cell.place);
      if (!column || down.button !== 0) return;
      if (target.matches(".vekUiTableColRsz")) this.dragEdge(drawing.renew("drag"), down, cell, column);
      // A finger on the header scrolls.
      else if (down.pointerType === "mouse") this.dragHeader(drawing.renew("drag"), down, cell);
    });
  }

  resizeBy(place: number, pixels: number): void {
    const column = this.table._oPlan.columnAt(place);
    if (!column?.getResizable()) return;
    // The lower limit may cut the change short, so the event reports the width that was set: 60
    // less 20 gives 48px, not 40px.
    this.setWidth(place, widthOf(column) + pixels);
    this.table.fireColumnResize({ column, width: column.getWidth() });
  }

  move(from: number, to: number): void {
    const { table } = this;
    if (!this.canMove(from, to)) return;
    const [column, target] = [from, to].map((place) => table._oPlan.columnAt(place) as Column);
    // Read before the removal, so the column lands behind its target when going right and before
    // it when going left. With A B C D, A dropped on C has newPos 2 and gives B C A D; D dropped
    // on B has 1 and gives A D B C.
    const newPos = table.indexOfColumn(target);
    if (!table.fireColumnMove({ column, newPos })) return;
    table.removeColumn(column);
    table.insertColumn(column, newPos);
  }

  /** Groups of columns stay whole, and fixed columns among themselves. */
  private canMove(from: number, to: number): boolean {
    const plan = this.table._oPlan;
    const isFree = (place: number) => !!plan.columnAt(place) && !plan.isInGroup(place);
    // With two fixed places, 0 to 1 and 2 to 3 may pass, but 1 to 2 is refused.
    const isSameSide = from < plan.fixedPlaces === to < plan.fixedPlaces;
    return this.table.getEnableColumnReordering() && from !== to && isFree(from) && isFree(to) && isSameSide;
  }

  private setWidth(place: number, pixels: number): void {
    const plan = this.table._oPlan;
    // Flexible columns before it would give way, and take its edge from under the pointer.
    const before = plan.columns.slice(0, place - plan.offset).filter((column) => /^$|auto|%/.test(column.getWidth()));
    // All are measured before any is set, since fixing one column can make the others change their
    // widths.
    const widths = before.map(widthOf);
    for (const [at, column] of before.entries()) column.setWidth(`${widths[at]}px`);
    plan.columnAt(place)?.setWidth(`${Math.max(Math.round(pixels), LEAST_WIDTH)}px`);
  }

  private dragEdge(drag: Lifetime, down: PointerEvent, { node, place }: Cell, column: Column): void {
    const [width, given] = [widthOf(column), column.getWidth()];
    const direction = Configuration.current.getRTL() ? -1 : 1;
    down.preventDefault();
    mark(drag, node, "vekUiTableColResizing");
    this.track(drag, down, {
      // Counts from the width at the press, not from the last move: 120 wide and 40 to the right
      // gives 160, or 80 where the text runs from right to left.
      move: ({ clientX }) => this.setWidth(place, width + (clientX - down.clientX) * direction),
      drop: () => column.getWidth() !== given && this.table.fireColumnResize({ column, width: column.getWidth() }),
      cancel: () => column.setWidth(given),
    });
  }

  private dragHeader(drag: Lifetime, down: PointerEvent, { node, place }: Cell): void {
    let to = place;
    this.track(drag, down, {
      move: ({ clientX }) => {
        const marks = drag.renew("marks");
        // The height of the press is kept, so the pointer may stray above or below the header.
        const over = this.table._oFocus.cellOf(document.elementFromPoint(clientX, down.clientY));
        // Reset with each move, so that a drop outside the columns or back near the start changes
        // nothing: equal places are refused.
        to = place;
        if (!over || Math.abs(clientX - down.clientX) < DRAG_DISTANCE || !this.canMove(place, over.place)) return;
        to = over.place;
        mark(marks, node, "vekUiTableColDragged");
        mark(marks, over.node, to < place ? "vekUiTableDropBefore" : "vekUiTableDropAfter");
      },
      drop: () => this.move(place, to),
    });
  }

  private track(
    drag: Lifetime,
    down: PointerEvent,
    steps: { move(event: PointerEvent): void; drop(): void; cancel?(): void },
  ): void {
    const listen = (type: string, handler: (event: PointerEvent) => void) =>
      drag.listen(document, type, (event) => {
        // A second finger must neither steer nor end the drag.
        if ((event as PointerEvent).pointerId === down.pointerId) handler(event as PointerEvent);
      });
    listen("pointermove", steps.move);
    listen("pointerup", ({ clientX }) => {
      drag.end();
      // Held by the table, since the drag's own lifetime has just ended. It needs to last only
      // until the click that follows the release.
      if (Math.abs(clientX - down.clientX) >= DRAG_DISTANCE) this.table.lifetime.start("dragEnded", 0, () => {});
      steps.drop();
    });
    listen("pointercancel", () => {
      drag.end();
      steps.cancel?.();
    });
  }
}

function widthOf(column: Column): number {
  return column.getDomRef()?.offsetWidth ?? 0;
}

function mark(lifetime: Lifetime, node: Element, name: string): void {
  node.classList.add(name);
  lifetime.own(() => node.classList.remove(name));
}
