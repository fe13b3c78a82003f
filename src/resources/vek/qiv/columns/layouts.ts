/** The percentages of the begin, mid and end column, such as "25/50/25". */
export type Layout = `${number}/${number}/${number}`;
export type Column = (typeof COLUMNS)[number];
export type Arrow = keyof typeof ARROWS;
export type Direction = "left" | "right";

const COLUMNS = ["begin", "mid", "end"] as const;

const ARROWS = {
  beginBack: { aggregation: "_beginColumnBackArrow", column: "begin", direction: "left" },
  midForward: { aggregation: "_midColumnForwardArrow", column: "mid", direction: "right" },
  midBack: { aggregation: "_midColumnBackArrow", column: "mid", direction: "left" },
  endForward: { aggregation: "_endColumnForwardArrow", column: "end", direction: "right" },
} as const;

const FULL_SCREEN: Record<Column, Layout> = { begin: "100/0/0", mid: "0/100/0", end: "0/0/100" };

export interface Situation {
  /** The columns that fit. */
  room: number;
  /** The columns that have a control, counted from the begin up to the first that has none. */
  filled: number;
  emphasizesEnd: boolean;
  isFixed: boolean;
}

export interface Choice {
  /** The layouts in the order in which the arrows lead through them, each with its arrows. */
  allowed: Partial<Record<Layout, Arrow[]>>;
  initial: Layout;
}

/** What the user can choose from. */
function choiceFor({ room, filled, emphasizesEnd, isFixed }: Situation): Choice {
  if (filled < 2) return { allowed: { "100/0/0": [] }, initial: "100/0/0" };
  if (room === 1) {
    const allowed = { "0/100/0": [], "100/0/0": [] };
    return filled === 2
      ? { allowed, initial: "0/100/0" }
      : { allowed: { "0/0/100": [], ...allowed }, initial: "0/0/100" };
  }
  if (filled === 2) {
    return {
      allowed: { "33/67/0": ["midForward"], "67/33/0": [room === 2 ? "midBack" : "beginBack"] },
      initial: "67/33/0",
    };
  }

  const withoutEnd: Choice["allowed"] = { "33/67/0": ["midForward", "midBack"], "67/33/0": ["beginBack"] };
  if (room === 2) return { allowed: { "0/67/33": ["midForward"], ...withoutEnd }, initial: "0/67/33" };
  const initial = emphasizesEnd ? "25/25/50" : "25/50/25";
  const withEnd: Choice["allowed"] = isFixed
    ? { [initial]: [emphasizesEnd ? "endForward" : "midForward"] }
    : { "25/25/50": ["endForward"], "25/50/25": ["midForward", "midBack"] };
  return { allowed: { ...withEnd, ...withoutEnd }, initial };
}

/** The layout that an arrow leads to; the current one at either end. */
function neighbour({ allowed }: Choice, current: Layout | null, direction: Direction): Layout | null {
  const layouts = Object.keys(allowed) as Layout[];
  return layouts[layouts.indexOf(current as Layout) + (direction === "left" ? -1 : 1)] ?? current;
}

export default { COLUMNS, ARROWS, FULL_SCREEN, choiceFor, neighbour };
