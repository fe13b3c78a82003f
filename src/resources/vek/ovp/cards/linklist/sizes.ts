import type { CardLayout, CardProperties } from "../annotations/vocabulary";

/** In pixels, like all lengths here. */
const ENTRY_HEIGHTS = { cozy: { oneLine: 40, twoLines: 72 }, compact: { oneLine: 48, twoLines: 60 } };
const ROW_HEIGHT = 176;
/** Above and below the card, and above and below its lists. */
const LIST_BORDERS = 32;
/** The padding of a carousel's page, and its dots. */
const CAROUSEL_BORDERS = 35;
const CAROUSEL_ENTRIES = 10;
const ENTRIES_PER_GRID_CELL = 2;
const WIDEST_GRID = 5;

/** How many entries a link list reads and shows, and how high its parts are. */
const sizes = {
  entryHeight: (density: string | undefined, hasTwoLines: boolean): number =>
    ENTRY_HEIGHTS[density === "cozy" ? "cozy" : "compact"][hasTwoLines ? "twoLines" : "oneLine"],

  /** How many are read at first, before anything can be measured. Nothing where the entries decide the card's size. */
  firstLength({ cardLayout: layout, listFlavor, densityStyle }: Partial<CardProperties>): number | undefined {
    if (!layout || layout.items || layout.autoSpan) return layout?.items;
    const { rowSpan = 1, colSpan = 1, iRowHeigthPx } = layout;
    const lengths = new Map([
      [
        "standard",
        Math.floor((rowSpan * (iRowHeigthPx || ROW_HEIGHT)) / sizes.entryHeight(densityStyle, true)) * colSpan,
      ],
      ["carousel", CAROUSEL_ENTRIES],
      ["grid", sizes.gridLength(layout)],
    ]);
    return lengths.get(listFlavor ?? "");
  },

  gridSpan: ({ colSpan = 1 }: CardLayout): number => Math.min(colSpan, WIDEST_GRID),

  gridLength: ({ rowSpan = 1, colSpan = 1 }: CardLayout): number => rowSpan * colSpan * ENTRIES_PER_GRID_CELL,

  listHeight: (layout: CardLayout, headerHeight: number): number => roomIn(layout, headerHeight + LIST_BORDERS),

  carouselHeight: (layout: CardLayout, headerHeight: number): number => roomIn(layout, headerHeight + CAROUSEL_BORDERS),

  /** The entries of each column, and those for which there is no room. */
  spread<One>(entries: One[], perColumn: number, columnCount: number): { columns: One[][]; rest: One[] } {
    const length = Math.max(Math.min(Math.ceil(entries.length / perColumn), columnCount), 1);
    const columns = Array.from({ length }, (_, index) => entries.slice(index * perColumn, (index + 1) * perColumn));
    return { columns, rest: entries.slice(length * perColumn) };
  },
};

const roomIn = ({ rowSpan, iRowHeigthPx }: CardLayout, taken: number) =>
  rowSpan ? rowSpan * (iRowHeigthPx || ROW_HEIGHT) - taken : 0;

export default sizes;
