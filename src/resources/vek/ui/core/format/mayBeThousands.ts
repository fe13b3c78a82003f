import splitNumber from "./splitNumber";

/**
 * Whether people of another language would mean thousands by a text that was read with decimals, as in "1.000" and "12,500 €".
 * @param digits What was read.
 */
export default function mayBeThousands(typed: string, digits: string, unit?: string): boolean {
  const { number } = splitNumber(typed, unit);
  return /^[+-]? ?[1-9]\d{0,2}[.,]\d{3}$/.test(number) && Math.abs(Number(digits)) < 1000;
}
