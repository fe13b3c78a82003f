/*
 * Turns arrow keys on a focused dashboard card into steps of one grid cell. The key handler finds
 * the card and the direction, then hands both to a move or a resize, which change the layout
 * through the shared util. The listener lives from construction until `destroy`.
 */
import Lifetime from "vek/ui/util/Lifetime";
import type DashboardLayoutUtil from "../DashboardLayoutUtil";
import cardGestures from "../gestures/cardGestures";
import grids, { type Cell, type GridCard } from "./grid";
import metrics from "./metrics";

const STEPS: Record<string, Cell> = {
  ArrowLeft: { column: -1, row: 0 },
  ArrowRight: { column: 1, row: 0 },
  ArrowUp: { column: 0, row: -1 },
  ArrowDown: { column: 0, row: 1 },
};

/** On a card of the dashboard, an arrow moves it with Ctrl and resizes it with Shift. */
export default class DashboardKeyboard {
  private readonly util: DashboardLayoutUtil;
  private readonly lifetime = new Lifetime();

  constructor(root: HTMLElement, util: DashboardLayoutUtil) {
    this.util = util;
    this.lifetime.listen(root, "keydown", (event) => this.keydownHandler(event));
  }

  destroy(): void {
    this.lifetime.end();
  }

  private keydownHandler(event: KeyboardEvent): void {
    const wrapper = event.target as HTMLElement;
    // Keys pressed in a control inside the card have another target and pass through.
    const card = wrapper.matches(cardGestures.CARD) ? this.util.cardOf(wrapper.id) : undefined;
    const isMove = event.ctrlKey || event.metaKey;
    // With neither modifier, or with both, the key is left alone.
    if (!card || !STEPS[event.key] || event.altKey || isMove === event.shiftKey) return;
    event.preventDefault();
    const { column, row } = STEPS[event.key];
    // Columns count from the right in a right-to-left page, so there the left arrow adds one.
    const step = { column: getComputedStyle(wrapper).direction === "rtl" ? -column : column, row };
    if (isMove) this.move(card, step);
    else this.resize(card, step);
    wrapper.scrollIntoView({ block: "nearest" });
  }

  /** Up and down the card changes places with its neighbour, which it would otherwise push along for ever. */
  private move(card: GridCard, step: Cell): void {
    const place = card.dashboardLayout;
    const target = { ...place, column: place.column + step.column, row: Math.max(place.row + step.row, 1) };
    // Only vertical steps look for a neighbour. Going up from row 5 into a card on rows 2 to 4,
    // the card takes row 2. Going down from rows 2 to 4 onto a card at row 5, that neighbour is
    // sent to row 2 instead.
    const met = step.row ? this.util.dashboardLayoutModel.getCardsByGrid(grids.areaOf(target), card.id) : [];
    const [neighbour] = grids.sort(met, "row");
    if (!neighbour) this.moveTo(card, target);
    else if (step.row < 0) this.moveTo(card, { column: place.column, row: neighbour.dashboardLayout.row });
    else this.moveTo(neighbour, { column: neighbour.dashboardLayout.column, row: place.row });
  }

  private moveTo(card: GridCard, cell: Cell): void {
    this.util.moveCardToGrid(this.util.getCardDomId(card.id), cell);
  }

  private resize(card: GridCard, step: Cell): void {
    if (!metrics.isResizable(card)) return;
    const { colSpan, rowSpan } = card.dashboardLayout;
    const data = this.util.oLayoutData;
    // The wanted size goes in as pixels: two columns and a right arrow ask for three column
    // widths.
    const spans = metrics.snapSize(
      data,
      card,
      (colSpan + step.column) * data.colWidthPx,
      (rowSpan + step.row) * data.rowHeightPx,
    );
    if (spans.rowSpan) this.util.resizeCard(this.util.getCardDomId(card.id), spans);
  }
}
