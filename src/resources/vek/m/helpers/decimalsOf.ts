/** How many decimals it takes to write the number. */
export default function decimalsOf(value: number | string): number {
  const [, fraction = "", exponent = 0] = /(?:\.(\d+))?(?:e([+-]\d+))?$/.exec(String(value)) ?? [];
  return Math.max(fraction.length - Number(exponent), 0);
}
