/** Throws the same for the same seed. */
export default function createDice(seed: number) {
  let state = seed * 2654435761 + 1;
  const next = (count: number) => {
    state = (Math.imul(state ^ (state >>> 15), 2246822519) ^ (state << 7)) >>> 0;
    return state % count;
  };
  return { next, of: <T>(all: readonly T[]): T => all[next(all.length)] };
}
