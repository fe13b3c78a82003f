import cardKinds from "../../cards/cardKinds";
import grids, { type Cell, type Grid, type GridCard, type Spans } from "./grid";

export interface LayoutData {
  layoutWidthPx: number;
  /** Before the first column. */
  marginPx: number;
  contentWidthPx: number;
  colCount: number;
  colWidthPx: number;
  rowHeightPx: number;
}

/** In pixels from the layout's upper corner. On a right-to-left page `left` is counted from the right. */
export interface Position {
  top: number;
  left: number;
}

/** By the width of the layout with its margin. The reserve is for a desktop's scroll bar. */
const MARGINS = [
  { upTo: 320, rem: 0.5, reserve: 16 },
  { upTo: 1024, rem: 1, reserve: 8 },
  { upTo: Number.POSITIVE_INFINITY, rem: 3, reserve: 0 },
];

/** A card that comes from this far above pushes downwards. */
const FROM_ABOVE_PX = 16;

/** The dashboard's arithmetic between cells and pixels. */
const metrics = {
  ROW_HEIGHT_PX: 128,
  /** On each side. */
  CARD_MARGIN_PX: 8,
  MIN_COL_WIDTH_PX: 320,

  measure(width: number, marginInForce: number, remPx: number, isDesktop: boolean): LayoutData {
    const { rem, reserve } = MARGINS.find(({ upTo }) => width + marginInForce <= upTo) ?? MARGINS[0];
    const marginPx = rem * remPx - metrics.CARD_MARGIN_PX;
    const contentWidthPx = width - marginPx - (isDesktop ? reserve : 0);
    const colCount = Math.max(Math.trunc(contentWidthPx / metrics.MIN_COL_WIDTH_PX), 1);
    const colWidthPx = contentWidthPx / colCount;
    return { layoutWidthPx: width, marginPx, contentWidthPx, colCount, colWidthPx, rowHeightPx: metrics.ROW_HEIGHT_PX };
  },

  positionOf: (data: LayoutData, { column, row }: Cell): Position => ({
    top: (row - 1) * data.rowHeightPx,
    left: (column - 1) * data.colWidthPx,
  }),

  /** The cell whose first corner is nearest. */
  cellAt: (data: LayoutData, { top, left }: Position): Cell => ({
    column: Math.max(Math.round(left / data.colWidthPx), 0) + 1,
    row: Math.max(Math.round(top / data.rowHeightPx), 0) + 1,
  }),

  rowsFor: (contentHeight: number): number =>
    Math.ceil(contentHeight / (metrics.ROW_HEIGHT_PX - 2 * metrics.CARD_MARGIN_PX)),

  /** Where a card that floats at the position would land, what it would cover, and which way that would go. */
  simulateDrop(data: LayoutData, grid: Grid, card: GridCard | undefined, floater: Position) {
    const { colSpan = 0, rowSpan = 0 } = card?.dashboardLayout ?? {};
    const nearest = metrics.cellAt(data, floater);
    const lastColumn = data.colCount - colSpan + 1;
    const cell = { column: Math.min(nearest.column, lastColumn), row: nearest.row };
    const covered = card ? grids.cardsIn(grid, grids.areaOf({ ...cell, colSpan, rowSpan }), card.id) : [];
    const tops = [cell, ...covered.map((other) => other.dashboardLayout)].map((at) => metrics.positionOf(data, at).top);
    const pushHorizontal = cell.column < lastColumn && floater.top >= Math.min(...tops) - FROM_ABOVE_PX;
    return { cellPos: metrics.positionOf(data, cell), covered, pushHorizontal };
  },

  /** The spans that a user may give the card, nearest to the size. No rows means no resize. */
  snapSize(data: LayoutData, card: GridCard, width: number, height: number): Spans {
    const room = data.colCount - card.dashboardLayout.column + 1;
    return {
      colSpan: Math.min(Math.max(Math.round(width / data.colWidthPx), 1), room),
      rowSpan: Math.max(Math.round(height / data.rowHeightPx), cardKinds.of(card.template).leastRows),
    };
  },

  isResizable: (card: GridCard): boolean => cardKinds.of(card.template).isResizable,
};

export default metrics;
