/** Neighbouring positions in a list. */
export interface Section {
  startIndex: number;
  length: number;
}

/**
 * What must be read for a window of a list, and for a threshold of entries on either side of it.
 * @param keys The list's entries by position, with holes where nothing was read.
 * @param held How many of the window's entries are there, up to its first hole.
 * @param end The length of the list, if it is known.
 */
export default function missingSection(
  keys: string[],
  { startIndex: start, length }: Section,
  threshold: number,
  held: number,
  end = Number.POSITIVE_INFINITY,
): Section {
  const windowEnd = start + length;
  const missing = length - held;
  let gapEnd: number | undefined;
  let gapStart: number | undefined;
  for (let i = start; i >= Math.max(start - threshold, 0) && gapEnd === undefined; i--) if (!keys[i]) gapEnd = i + 1;
  for (let i = windowEnd; i < windowEnd + threshold && gapStart === undefined; i++) if (!keys[i]) gapStart = i;

  const section = { startIndex: start, length: 0 };
  if (gapEnd !== undefined && start > threshold && start - gapEnd < threshold) {
    section.startIndex = Math.max((missing ? start : gapEnd) - threshold, 0);
    section.length = threshold;
  }
  if (section.startIndex === start) section.startIndex += held;
  section.length += missing;
  if (gapStart === windowEnd) {
    section.length += threshold;
  } else if (gapStart !== undefined && section.startIndex > start) {
    // The read ahead must not take the place of entries that the window itself lacks.
    if (!missing) section.startIndex = gapStart;
    section.length += threshold;
  }
  section.length = Math.min(section.length, end - section.startIndex);
  return section;
}
