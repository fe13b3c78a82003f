import formatters from "../annotations/formatters";

/** Every bar stays visible. */
const SHORTEST = 0.5;

const numberOf = (value: unknown) => formatters.toNumber(value) ?? 0;
const round = (percent: number) => Math.round(percent * 10) / 10;

/** The length of a bar in percent. */
const barLength = {
  ofPercentage: (value: unknown): number => Math.min(round(numberOf(value)), 100),

  /** Against the largest of the values shown. The scale starts at 0, or at the smallest where that lies below. */
  among(value: unknown, shown: unknown[]): number {
    const numbers = shown.map(numberOf);
    const start = Math.min(0, ...numbers);
    const range = Math.max(0, ...numbers) - start;
    return Math.min(Math.max(round(((numberOf(value) - start) * 100) / range) || 0, SHORTEST), 100);
  },
};

export default barLength;
