import log from "vek.util.log";
import grids, {
  type CardLayout,
  type Grid,
  type GridCard,
  type LayoutVariant,
  type VariantEntry,
  type VariantSet,
} from "./grid";

/** Keeps a damaged variant from filling the memory with cells. */
const MOST_ROWS_OF_A_CARD = 500;

/** Between a grid and the variants that describe it. Variants come from manifests and from storage: nothing is trusted. */
const variants = {
  /** "C4" for "C4", "col4", "4" and "C4.5". */
  idFor: (key: string | number): string => `C${variants.columnsOf(key)}`,

  columnsOf: (key: string | number): number => Number.parseInt(String(key).replace(/[^\d.]/g, ""), 10),

  entryOf(variant: LayoutVariant | undefined, cardId: string): VariantEntry | undefined {
    const entry = variant && Object.hasOwn(variant, cardId) ? variant[cardId] : undefined;
    return entry && typeof entry === "object" ? entry : undefined;
  },

  /** The keys and variants of a record, without what is no variant. */
  listed: (source: unknown): [string, LayoutVariant][] =>
    Object.entries(source && typeof source === "object" ? source : {}).filter(
      ([, variant]) => variant && typeof variant === "object",
    ),

  /** Marked copies of a manifest's variants. */
  fromManifest: (source: unknown): VariantSet =>
    Object.fromEntries(
      variants.listed(source).map(([key, variant]) => {
        const id = variants.idFor(key);
        return [id, { ...structuredClone(variant), id: key, __ovpDBLVarSource: "manifest", __ovpDBLVarId: id }];
      }),
    ),

  extract({ cards, columns }: Grid, source?: LayoutVariant[string]): LayoutVariant {
    const entries = cards.map(({ id, dashboardLayout: { column, row, colSpan, rowSpan, visible, autoSpan } }) => [
      id,
      { col: column, row, colSpan, rowSpan, visible, ...(autoSpan && { autoSpan }) },
    ]);
    return {
      ...Object.fromEntries(entries),
      ...(source && { __ovpDBLVarSource: source }),
      __ovpDBLVarId: `C${columns}`,
    };
  },

  /**
   * Gives each card a new record. Those without a usable place go to the end once all others stand.
   * @returns Whether the grid differs from what the variant said.
   */
  apply(grid: Grid, variant: LayoutVariant): boolean {
    const homeless: GridCard[] = [];
    for (const card of grid.cards) {
      const entry = variants.entryOf(variant, card.id);
      if (!entry) variant.__ovpDBLVarSource = "auto";
      card.dashboardLayout = layoutOf(card, entry, grid.columns);
      if (!card.dashboardLayout.visible || fits(card, grid.columns)) continue;
      card.dashboardLayout.visible = false;
      homeless.push(card);
    }
    const hasChanged = grid.cards.some((card) => !card.dashboardLayout.visible);
    for (const card of homeless) grids.displaceToEnd(grid, card);
    return hasChanged;
  },

  /** Places the cards in reading order, each below the tallest stack of its columns. Spans and visibility are the base's. */
  placeInSequence({ cards, columns }: Grid, base?: LayoutVariant): void {
    if (!base) cards.sort(bySequence);
    const filled = new Array<number>(columns).fill(0);
    let lastEdge = 0;
    for (const card of cards) {
      card.dashboardLayout = layoutOf(card, variants.entryOf(base, card.id), columns);
      const place = card.dashboardLayout;
      if (!place.visible) continue;
      const start = lastEdge + place.colSpan > columns ? 0 : lastEdge;
      lastEdge = start + place.colSpan;
      const above = Math.max(...filled.slice(start, lastEdge));
      filled.fill(above + place.rowSpan, start, lastEdge);
      Object.assign(place, { column: start + 1, row: above + 1 });
    }
  },
};

function layoutOf(card: GridCard, entry: VariantEntry | undefined, columns: number): CardLayout {
  const { col, row, colSpan, rowSpan, visible, autoSpan } = entry ?? defaultEntryOf(card);
  const isVisible = visible !== false;
  return {
    column: isVisible ? whole(col) : 0,
    row: isVisible ? whole(row) : 0,
    colSpan: Math.min(whole(colSpan) || 1, columns),
    rowSpan: Math.min(whole(rowSpan) || 1, MOST_ROWS_OF_A_CARD),
    visible: isVisible,
    ...(autoSpan === true && { autoSpan }),
  };
}

function defaultEntryOf({ settings }: GridCard): VariantEntry {
  const span = settings?.defaultSpan;
  return !span || span === "auto" ? { autoSpan: true } : { colSpan: span.cols, rowSpan: span.rows };
}

/** 0 for all that is no positive number. */
function whole(value: unknown): number {
  const number = Math.trunc(Number(value));
  return Number.isSafeInteger(number) && number > 0 ? number : 0;
}

function fits({ id, dashboardLayout: place }: GridCard, columns: number): boolean {
  if (!place.column || !place.row) return false;
  if (grids.areaOf(place).x2 <= columns) return true;
  log.warning(
    `DashboardLayout: card (${id}) ${place.column > columns ? "in invalid column" : "too wide"} -> moved to end`,
  );
  return false;
}

function bySequence(a: GridCard, b: GridCard): number {
  const [first, second] = [a, b].map((card) => card.sequencePos || Number.MAX_VALUE);
  return first - second || (a.id < b.id ? -1 : 1);
}

export default variants;
