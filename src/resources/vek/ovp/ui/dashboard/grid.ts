import log from "vek.util.log";

/** Counted from 1. */
export interface Cell {
  column: number;
  row: number;
}

export interface Spans {
  colSpan: number;
  rowSpan: number;
}

export type Block = Cell & Spans;

/** Cells, both ends included. */
export interface Area {
  x1: number;
  y1: number;
  x2: number;
  y2: number;
}

/** Where a card stands. A hidden one is at column 0 and row 0. */
export interface CardLayout extends Block {
  visible: boolean;
  /** The height follows the content. */
  autoSpan?: boolean;
  /** The rest is written by the metrics, for the markup and for the card. */
  top?: string;
  left?: string;
  width?: string;
  height?: string;
  iRowHeightPx?: number;
  iCardHeightPx?: number;
  containerLayout?: string;
}

export interface GridCard {
  id: string;
  template?: string;
  sequencePos?: number;
  settings?: { defaultSpan?: { cols?: number; rows?: number } | "auto" };
  dashboardLayout: CardLayout;
}

/** The cards' order matters: several steps walk them as the last sort has left them. */
export interface Grid {
  cards: GridCard[];
  columns: number;
}

/** A card in a variant. Column or row 0: no place yet. */
export interface VariantEntry {
  col?: number;
  row?: number;
  colSpan?: number;
  rowSpan?: number;
  visible?: boolean;
  autoSpan?: boolean;
}

/** One placement for one column count: entries by card id, beside the texts "id", "__ovpDBLVarId" and "__ovpDBLVarSource". */
export type LayoutVariant = Record<string, VariantEntry | string | undefined>;

/** By "C" and the column count. */
export type VariantSet = Record<string, LayoutVariant>;

/** Questions to a grid of cards, and the repairs that keep it valid. */
const grids = {
  areaOf: ({ column, row, colSpan, rowSpan }: Block): Area => ({
    x1: column,
    y1: row,
    x2: column + colSpan - 1,
    y2: row + rowSpan - 1,
  }),

  overlap: (a: Area, b: Area): boolean => a.x1 <= b.x2 && b.x1 <= a.x2 && a.y1 <= b.y2 && b.y1 <= a.y2,

  visible: (cards: GridCard[]): GridCard[] => cards.filter((card) => card.dashboardLayout.visible),

  cardsIn: ({ cards }: Grid, area: Area, skippedId?: string): GridCard[] =>
    grids
      .visible(cards)
      .filter((card) => card.id !== skippedId && grids.overlap(grids.areaOf(card.dashboardLayout), area)),

  cardAt(grid: Grid, { column, row }: Cell): GridCard | undefined {
    grids.sort(grid.cards, "column");
    return grids.cardsIn(grid, { x1: column, y1: row, x2: column, y2: row })[0];
  },

  /** In place: by the axis, then by the other one. */
  sort(cards: GridCard[], axis: keyof Cell): GridCard[] {
    const other = axis === "row" ? "column" : "row";
    return cards.sort(({ dashboardLayout: a }, { dashboardLayout: b }) => a[axis] - b[axis] || a[other] - b[other]);
  },

  /** 0 for an empty grid. */
  lastRow: (cards: GridCard[]): number =>
    Math.max(0, ...grids.visible(cards).map((card) => grids.areaOf(card.dashboardLayout).y2)),

  displaceToEnd({ cards, columns }: Grid, card: GridCard): void {
    const row = grids.lastRow(cards.filter((other) => other !== card)) + 1;
    const colSpan = Math.min(card.dashboardLayout.colSpan, columns);
    Object.assign(card.dashboardLayout, { column: 1, row, colSpan, visible: true });
  },

  /** Takes away the empty rows at the top, and all but one of each run further down. @returns The visible cards. */
  condense({ cards }: Grid): GridCard[] {
    const shown = grids.sort(grids.visible(cards), "row");
    let shift = (shown[0]?.dashboardLayout.row ?? 1) - 1;
    let lastOccupied = shift;
    for (const { dashboardLayout: place } of shown) {
      shift += Math.max(place.row - lastOccupied - 2, 0);
      lastOccupied = Math.max(lastOccupied, grids.areaOf(place).y2);
      place.row -= shift;
    }
    return shown;
  },

  /** The cards that reach outside the columns, then those that share a cell with an earlier one. Each cell is logged. */
  findMisplaced(grid: Grid): GridCard[] {
    const cells = cellsOf(grid);
    const misplaced = new Set<GridCard>();
    for (const { column, row, card } of cells) {
      if (column >= 0 && column <= grid.columns) continue;
      log.warning(`DashboardLayout: Cell is outside (col/row): ${column}/${row}`);
      misplaced.add(card);
    }
    for (const [index, { column, row, card }] of cells.entries()) {
      const former = cells[index - 1];
      if (former?.column !== column || former.row !== row) continue;
      log.warning(
        `DashboardLayout: Cell has two tenants (col/row//id1/id2: ${column}/${row}//${former.card.id}/${card.id}`,
      );
      misplaced.add(card);
    }
    return [...misplaced];
  },
};

/** Every covered cell, row by row. */
function cellsOf({ cards }: Grid): (Cell & { card: GridCard })[] {
  const cells = [];
  for (const card of grids.visible(cards)) {
    const { x1, y1, x2, y2 } = grids.areaOf(card.dashboardLayout);
    for (let row = y1; row <= y2; row++)
      for (let column = x1; column <= x2; column++) cells.push({ column, row, card });
  }
  return cells.sort((a, b) => a.row - b.row || a.column - b.column);
}

export default grids;
