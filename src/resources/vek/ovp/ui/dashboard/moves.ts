import grids, { type Block, type Cell, type Grid, type GridCard, type Spans } from "./grid";

type Axis = keyof Cell;

const SPAN = { column: "colSpan", row: "rowSpan" } as const;
const ACROSS = { column: "row", row: "column" } as const;

/** Moves and resizes that push the cards in their way. Each returns the other cards that it has had to consider. */
const moves = {
  /** @param axis Along which the covered cards give way. */
  move(grid: Grid, card: GridCard, { column, row }: Cell, axis: Axis): GridCard[] {
    const place = Object.assign(card.dashboardLayout, { column, row });
    const covered = grids.cardsIn(grid, grids.areaOf(place), card.id).map((other) => other.dashboardLayout);
    if (covered.length === 0) return [];
    const start = Math.min(...covered.map((other) => other[axis]));
    const followers = new Set(covered.flatMap((other) => followersOf(grid, card, other, axis)));
    return push(grid, card, grids.sort([...followers], axis), axis, start, after(place, axis) - start);
  },

  resize(grid: Grid, card: GridCard, spans: Spans): GridCard[] {
    const place = card.dashboardLayout;
    const affected: GridCard[] = [];
    for (const axis of ["column", "row"] as const) {
      const start = after(place, axis);
      const growth = spans[SPAN[axis]] - place[SPAN[axis]];
      if (growth > 0) {
        const followers = followersOf(grid, card, { ...place, ...spans, [axis]: start }, axis);
        affected.push(...push(grid, card, followers, axis, start, growth));
      }
      place[SPAN[axis]] = spans[SPAN[axis]];
    }
    // A card that has fallen down may have landed where this one has since grown to.
    return [...new Set([...affected, ...moves.move(grid, card, place, "row")])];
  },
};

/** The first column or row beyond the block. */
const after = (block: Block, axis: Axis): number => block[axis] + block[SPAN[axis]];

/** The cards from the block on along the axis, within a band that each of them widens. */
function followersOf(grid: Grid, moved: GridCard, block: Block, axis: Axis): GridCard[] {
  const across = ACROSS[axis];
  let [from, to] = [block[across], after(block, across)];
  const followers: GridCard[] = [];
  for (const card of grids.visible(grids.sort(grid.cards, axis))) {
    const place = card.dashboardLayout;
    if (card === moved || place[axis] < block[axis] || place[across] >= to || after(place, across) <= from) continue;
    [from, to] = [Math.min(from, place[across]), Math.max(to, after(place, across))];
    followers.push(card);
  }
  return followers;
}

/** Free columns or rows in front of a follower take up part of the distance. */
function push(
  grid: Grid,
  moved: GridCard,
  followers: GridCard[],
  axis: Axis,
  start: number,
  distance: number,
): GridCard[] {
  const falling: GridCard[] = [];
  let lastMoved = moved;
  let reached = start;
  let remaining = distance;
  for (const card of followers) {
    const place = card.dashboardLayout;
    remaining -= Math.max(place[axis] - reached, 0);
    reached = Math.max(reached, after(place, axis));
    if (remaining <= 0) break;
    if (axis === "column" && after(place, axis) - 1 + remaining > grid.columns) {
      falling.push(card);
    } else {
      place[axis] += remaining;
      lastMoved = card;
    }
  }
  const row = after(lastMoved.dashboardLayout, "row");
  return [...new Set([...followers, ...falling.reverse().flatMap((card) => fallDown(grid, card, row))])];
}

/** To the last columns: into the row, or one free row below a card that reaches into it from above. */
function fallDown(grid: Grid, card: GridCard, row: number): GridCard[] {
  const place = card.dashboardLayout;
  let landing = row;
  for (let column = place.column; column < after(place, "column"); column++) {
    const other = grids.cardAt(grid, { column, row })?.dashboardLayout;
    if (other && other !== place && other.row < row) landing = Math.max(landing, after(other, "row") + 1);
  }
  return moves.move(grid, card, { column: grid.columns - place.colSpan + 1, row: landing }, "row");
}

export default moves;
