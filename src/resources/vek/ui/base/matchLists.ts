export interface Match {
  /** For each new entry its position in the old list, or -1. */
  from: number[];
  /** Tells for each new entry whether it was in the old list and has to move; the others keep their order. */
  moved: boolean[];
  /** The positions of the old entries that are not in the new list. */
  gone: number[];
}

/** Finds the entries of one list in another, by identity; where none is repeated, with as few moves as possible. */
export default function matchLists(old: readonly unknown[], next: readonly unknown[]): Match {
  // No typed arrays here: the first one after a garbage collection waits for the collector's end.
  const from = new Array<number>(next.length).fill(-1);
  const moved = new Array<boolean>(next.length).fill(false);
  let start = 0;
  let oldEnd = old.length;
  let nextEnd = next.length;
  /** Of two entries that have changed places one can stay, unless something between them does. */
  let mayStay = -1;
  while (start < oldEnd && start < nextEnd) {
    if (old[start] === next[start]) {
      from[start] = start++;
      mayStay = -1;
    } else if (old[oldEnd - 1] === next[nextEnd - 1]) {
      from[--nextEnd] = --oldEnd;
      mayStay = -1;
    } else if (oldEnd === nextEnd && old[start] === next[nextEnd - 1] && old[oldEnd - 1] === next[start]) {
      from[--nextEnd] = start;
      from[start] = --oldEnd;
      moved[start] = moved[nextEnd] = true;
      mayStay = start++;
    } else {
      if (matchMiddle(old.slice(0, oldEnd), next.slice(0, nextEnd), start, { from, moved })) mayStay = -1;
      break;
    }
  }
  if (mayStay >= 0) moved[mayStay] = false;
  return { from, moved, gone: findGone(from.slice(start, nextEnd), start, oldEnd) };
}

/** Matches what follows `start`, and tells whether any of it stays. */
function matchMiddle(old: unknown[], next: unknown[], start: number, { from, moved }: Omit<Match, "gone">): boolean {
  // Equal entries form a chain, which is used up from its front.
  const first = new Map<unknown, number>();
  const following = new Array<number>(old.length);
  for (let position = old.length - 1; position >= start; position--) {
    following[position] = first.get(old[position]) ?? -1;
    first.set(old[position], position);
  }
  for (let index = start; index < next.length; index++) {
    const position = first.get(next[index]) ?? -1;
    if (position < 0) continue;
    if (following[position] < 0) first.delete(next[index]);
    else first.set(next[index], following[position]);
    from[index] = position;
    moved[index] = true;
  }
  const staying = longestRise(from, start, next.length);
  for (const index of staying) moved[index] = false;
  return staying.length > 0;
}

/** The indexes of a longest rising run of positions; -1 counts as absent. */
function longestRise(positions: readonly number[], start: number, end: number): number[] {
  const lastOfLength: number[] = [];
  const before = new Array<number>(end);
  for (let index = start; index < end; index++) {
    if (positions[index] < 0) continue;
    let low = 0;
    let high = lastOfLength.length;
    while (low < high) {
      const middle = (low + high) >> 1;
      if (positions[lastOfLength[middle]] < positions[index]) low = middle + 1;
      else high = middle;
    }
    before[index] = low ? lastOfLength[low - 1] : -1;
    lastOfLength[low] = index;
  }
  const run: number[] = [];
  for (let index = lastOfLength.at(-1) ?? -1; index >= 0; index = before[index]) run.push(index);
  return run;
}

/** Of the old positions between start and end, those that nobody takes. */
function findGone(taken: readonly number[], start: number, end: number): number[] {
  const isTaken = new Array<boolean>(end - start).fill(false);
  for (const position of taken) if (position >= 0) isTaken[position - start] = true;
  const gone: number[] = [];
  for (let position = start; position < end; position++) if (!isTaken[position - start]) gone.push(position);
  return gone;
}
