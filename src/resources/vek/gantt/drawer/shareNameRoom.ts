interface Span {
  left: number;
  right: number;
}

/** Names that begin nearer to each other share their room. */
const NARROW = 40;

/**
 * Where the names of bars can stand that overlap: each ends where the next one begins.
 * @returns For each bar how far behind its left edge, and how wide.
 */
export default function shareNameRoom(bars: Span[]): { offset: number; width: number }[] {
  const rooms = bars.map(({ left, right }) => ({ start: left, end: right }));
  const inOrder = [...rooms].sort((one, other) => one.start - other.start);
  for (const [at, next] of inOrder.slice(1).entries()) {
    const room = inOrder[at];
    if (next.start >= room.end) continue;
    if (next.start - room.start < NARROW) next.start = (room.start + Math.min(room.end, next.end)) / 2;
    room.end = next.start;
  }
  return rooms.map(({ start, end }, at) => ({ offset: start - bars[at].left, width: end - start }));
}
