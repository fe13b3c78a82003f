import mergeContent from "vek/ui/comp/smartvariants/mergeContent";
import equal from "vek/ui/util/equal";
import grids, { type CardLayout, type Grid, type LayoutVariant, type VariantSet } from "../../ui/dashboard/grid";
import moves from "../../ui/dashboard/moves";
import variants from "../../ui/dashboard/variants";

/**
 * Two states of a dashboard that both come from a former one, with the changes of both. Where both have moved cards,
 * one's own places count.
 * @returns The own variants themselves where the others bring nothing new.
 */
export default function mergeDashboards(former: VariantSet, own: VariantSet, theirs: VariantSet): VariantSet {
  const merged = Object.entries(own).map(([key, variant]) => {
    const isKnown = former[key] && theirs[key];
    return [key, isKnown ? mergeVariant(variants.columnsOf(key), former[key], variant, theirs[key]) : variant];
  });
  return { ...theirs, ...Object.fromEntries(merged) };
}

function mergeVariant(columns: number, former: LayoutVariant, own: LayoutVariant, theirs: LayoutVariant) {
  const ids = Object.keys(own).filter((id) => variants.entryOf(own, id));
  const [before, mine, others] = [former, own, theirs].map((variant) => gridOf(variant, ids, columns));
  const looksIn = (grid: Grid) => ids.map((id) => lookOf(placeIn(grid, id)));
  const isMoved = (grid: Grid) => !equal(orderIn(grid, before), orderIn(before, grid));
  if (!isMoved(others) && equal(looksIn(others), looksIn(before))) return own;

  const grid = isMoved(others) && !isMoved(mine) ? others : mine;
  const looks = ids.map((id) => {
    const [was, is, wanted] = [before, mine, others].map((each) => lookOf(placeIn(each, id)));
    return [id, mergeContent(was, is, wanted) as Look] as const;
  });
  for (const [id, look] of looks) change(grid, id, look);
  grids.condense(grid);
  return { ...own, ...variants.extract(grid, own.__ovpDBLVarSource) };
}

function gridOf(variant: LayoutVariant, ids: string[], columns: number): Grid {
  const grid = { columns, cards: ids.map((id) => ({ id, dashboardLayout: {} as CardLayout })) };
  variants.apply(grid, { ...variant });
  return grid;
}

const cardIn = ({ cards }: Grid, id: string) => cards.find((card) => card.id === id) as Grid["cards"][number];
const placeIn = (grid: Grid, id: string) => cardIn(grid, id).dashboardLayout;

/** What a user has chosen for a card, beside its place. No rows: its height follows its content. */
type Look = ReturnType<typeof lookOf>;
const lookOf = ({ visible, colSpan, rowSpan, autoSpan }: CardLayout) => ({
  visible,
  colSpan,
  rowSpan: autoSpan ? 0 : rowSpan,
});

/** The cards that both show, with their columns. Their rows also change when a card above gets its data. */
const orderIn = (grid: Grid, other: Grid) =>
  grids
    .sort(grids.visible(grid.cards), "column")
    .filter(({ id }) => placeIn(other, id).visible)
    .map(({ id, dashboardLayout }) => [id, dashboardLayout.column]);

function change(grid: Grid, id: string, { visible, colSpan, rowSpan }: Look): void {
  const card = cardIn(grid, id);
  const place = card.dashboardLayout;
  if (visible && !place.visible) grids.displaceToEnd(grid, card);
  if (!visible) Object.assign(place, { visible, column: 0, row: 0 });
  place.autoSpan = !rowSpan || undefined;
  const spans = { colSpan, rowSpan: rowSpan || place.rowSpan };
  if (!visible) Object.assign(place, spans);
  else if (colSpan !== place.colSpan || spans.rowSpan !== place.rowSpan) moves.resize(grid, card, spans);
}
