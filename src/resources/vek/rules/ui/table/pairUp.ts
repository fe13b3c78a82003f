import diff from "vek/ui/util/diff";

/** What entries hold, part by part. */
type Parts = readonly string[];

/** Entries that share less than this part of what they hold are not the same one. */
const ENOUGH = 0.5;
/** What a filled part that two have in common counts for, beside 1 for each hundredth that they share. */
const SHARED = 1000;

/**
 * Finds the entries of a list again in a later one, where any may have come, gone or changed. They are told apart by what
 * they hold, and by their order. An entry that could as well be another one is not found.
 * @param blank What an empty part that both have counts, beside 1 for a filled one.
 * @returns For each entry its later index, or -1.
 */
export default function pairUp(before: Parts[], after: Parts[], blank = 0.5): number[] {
  const found = new Array<number>(before.length).fill(-1);
  const [former, later] = [before, after].map((list) => list.map((parts) => JSON.stringify(parts)));
  const steps = diff.arraySymbolDiff(former, later);
  if (!steps.length) return found.map((_, at) => at);

  // Between those that are unmistakable only few are left to be compared with each other.
  let [from, to] = [0, 0];
  const certain = unmistakable(former, later, steps).filter(([origin]) => before[origin].some(Boolean));
  for (const [origin, index] of [...certain, [before.length, after.length]]) {
    for (const [one, other] of alignGap(before.slice(from, origin), after.slice(to, index), blank)) {
      found[from + one] = to + other;
    }
    if (origin < before.length) found[origin] = index;
    [from, to] = [origin + 1, index + 1];
  }
  return found;
}

/** Unchanged entries that each list has once, in the order of both. */
function unmistakable(former: string[], later: string[], steps: ReturnType<typeof diff.arraySymbolDiff>): number[][] {
  const origins: (number | undefined)[] = former.map((_, index) => index);
  for (const { type, index } of steps) {
    if (type === "delete") origins.splice(index, 1);
    else origins.splice(index, 0, undefined);
  }
  const isOnce = (list: string[]) => {
    const counts = new Map<string, number>();
    for (const text of list) counts.set(text, (counts.get(text) ?? 0) + 1);
    return (text: string) => counts.get(text) === 1;
  };
  const [isOnceBefore, isOnceAfter] = [isOnce(former), isOnce(later)];
  return origins.flatMap((origin, index) =>
    origin !== undefined && isOnceBefore(later[index]) && isOnceAfter(later[index]) ? [[origin, index]] : [],
  );
}

/**
 * The pairs that all best alignments of two lists have in common. An alignment keeps the order, and is the better the
 * more its pairs are alike.
 */
function alignGap(before: Parts[], after: Parts[], blank: number): [number, number][] {
  if (!before.length || !after.length) return [];
  const width = after.length + 1;
  const likenesses = before.map((one) => after.map((other) => likeness(one, other, blank)));
  // The best that can be had of what stands before each place, and of what comes from there on.
  const [heads, tails] = [0, 1].map(() => new Int32Array((before.length + 1) * width));
  for (let one = 0; one < before.length; one++) {
    for (let other = 0; other < after.length; other++) {
      const at = one * width + other;
      const paired = likenesses[one][other] && heads[at] + likenesses[one][other];
      heads[at + width + 1] = Math.max(heads[at + width], heads[at + 1], paired);
    }
  }
  for (let one = before.length - 1; one >= 0; one--) {
    for (let other = after.length - 1; other >= 0; other--) {
      const at = one * width + other;
      const paired = likenesses[one][other] && tails[at + width + 1] + likenesses[one][other];
      tails[at] = Math.max(tails[at + width], tails[at + 1], paired);
    }
  }

  const best = tails[0];
  return before.flatMap((_, one): [number, number][] => {
    const row = one * width;
    const isDispensable = after.some((_, other) => heads[row + other] + tails[row + width + other] === best);
    if (isDispensable || heads[row + after.length] + tails[row + width + after.length] === best) return [];
    const partners = likenesses[one].flatMap((alike, other) =>
      alike && heads[row + other] + alike + tails[row + width + other + 1] === best ? [other] : [],
    );
    return partners.length === 1 ? [[one, partners[0]]] : [];
  });
}

/** 0 if the two share too little. What they hold tells more than that both are empty. */
function likeness(one: Parts, other: Parts, blank: number): number {
  // It may have been filled since, and is only known by its neighbours.
  if (!one.some(Boolean)) return 1;
  let [filled, shared, all] = [0, 0, 0];
  for (const [at, part] of one.entries()) {
    const isFilled = part && other[at];
    // An empty part may have been filled since.
    const weight = isFilled ? 1 : part || other[at] ? 0.5 : blank;
    all += weight;
    if (part !== other[at]) continue;
    shared += weight;
    if (isFilled) filled++;
  }
  const part = shared / all;
  // It went, and another came there.
  if (!filled) return 0;
  return part < ENOUGH ? 0 : filled * SHARED + Math.round(part * 100);
}
