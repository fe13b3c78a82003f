/** Nine tenths of a narrow phone; beyond that, a screen grows by a tenth of what the window gains. */
export default function calculateDisplayWidth(width: number): number {
  return Math.round(width <= 360 ? (width * 9) / 10 : 324 + (width - 360) / 10);
}
