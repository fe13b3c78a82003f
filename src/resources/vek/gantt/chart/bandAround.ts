/** How much is drawn on each side of what is seen, in chart widths. */
const MARGIN = 0.382;

/** The part of the time axis to draw for a window on it. All in pixels from the axis's left end. */
export default function bandAround(left: number, width: number, fullWidth: number): { offset: number; width: number } {
  const offset = Math.max(Math.floor(left - width * MARGIN), 0);
  const end = Math.min(Math.ceil(left + width * (1 + MARGIN)), fullWidth);
  return { offset, width: end - offset };
}
