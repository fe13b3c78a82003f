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
  let before = start;
  while (keys[before] && start - before <= threshold) before--;
  let behind = windowEnd;
  while (keys[behind] && behind < windowEnd + threshold) behind++;
  const lacksBefore = start > threshold && start - before <= threshold;
  const lacksBehind = behind < windowEnd + threshold;

  // The read ahead must not take the place of entries that the window itself lacks.
  let startIndex = missing || !lacksBehind ? start + held : behind;
  if (lacksBefore) startIndex = Math.max((missing ? start : before + 1) - threshold, 0);
  const readsOn = lacksBehind && (behind === windowEnd || (held > 0 && !lacksBefore));
  const count = missing + (lacksBefore ? threshold : 0) + (readsOn ? threshold : 0);
  return { startIndex, length: Math.min(count, end - startIndex) };
}
