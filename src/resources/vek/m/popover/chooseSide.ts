export type Side = "Top" | "Right" | "Bottom" | "Left";
/** By side of the window, whatever the reading direction. */
export type Space = Record<Side, number>;

const OPPOSITE = { Top: "Bottom", Right: "Left", Bottom: "Top", Left: "Right" } as const;

/**
 * The side of the opener for a placement that leaves a choice. A flipped popover covers its opener.
 * @param needed The popover's size with its arrow, for each side.
 */
export default function chooseSide(placement: string, space: Space, needed: Space): { side: Side; flips: boolean } {
  const fits = (side: Side) => space[side] > needed[side];
  const roomier = (side: "Top" | "Left"): Side => (space[side] > space[OPPOSITE[side]] ? side : OPPOSITE[side]);
  const preferred = /Preferr?ed(Top|Right|Bottom|Left)/.exec(placement)?.[1] as Side | undefined;
  if (preferred && fits(preferred)) return { side: preferred, flips: false };
  if (preferred && placement.endsWith("OrFlip")) return { side: OPPOSITE[preferred], flips: true };
  const [vertical, horizontal] = [roomier("Top"), roomier("Left")];
  if (placement !== "Auto") return { side: placement.startsWith("Vertical") ? vertical : horizontal, flips: false };
  const shownShare = (side: Side) => Math.min(space[side] / needed[side], 1);
  return { side: shownShare(vertical) >= shownShare(horizontal) ? vertical : horizontal, flips: false };
}
