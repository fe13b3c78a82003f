/** Every bar stays visible. */
const SHORTEST = 0.5;

const whole = (value: unknown) => Math.trunc(Number(value)) || 0;

/** The length of a bar in percent. */
const barLength = {
  ofPercentage: (value: unknown): number => Math.min(whole(value), 100),

  /** Against the largest of the values shown. The scale starts at 0, or at the smallest where that lies below. */
  among(value: unknown, shown: unknown[]): number {
    const shift = Math.min(0, ...shown.map(whole));
    const largest = Math.max(-1, ...shown.map(whole)) - shift;
    const shifted = Number(value) - shift;
    if (shifted > largest) return 100;
    return Math.max((whole(shifted) * 100) / largest || 0, SHORTEST);
  },
};

export default barLength;
