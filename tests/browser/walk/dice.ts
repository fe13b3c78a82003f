/** Picks the same for the same seed. */
export default function createDice(seed: number) {
  let state = seed * 0x9e3779b9;
  const next = () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  // `next()` stays below 1, so the index stays within the list; a value that stands there twice
  // comes up twice as often.
  return <Value>(values: readonly Value[]): Value => values[Math.floor(next() * values.length)];
}
