/** How much is drawn on each side of what is seen, in chart widths. */
const MARGIN = 0.382;

/** The part of the time axis to draw for a window on it. All in pixels from the axis's left end. */
export default function bandAround(left: number, width: number, fullWidth: number): { offset: number; width: number } {
  const margin = Math.round(width * MARGIN);
  const offset = Math.max(left - margin, 0);
  const end = Math.min(left + width + margin, fullWidth);
  return { offset, width: end - offset };
}
