import equal from "./equal";

/** Applied in order to the old list: "delete" removes the entry at `index`, "insert" puts the new list's entry there. */
export interface DiffStep {
  index: number;
  type: "insert" | "delete";
}

/** For each entry the index of its partner in the other list. */
type Partners = (number | undefined)[];

const textOf = (entry: unknown) => (typeof entry === "string" ? entry : (JSON.stringify(entry) ?? ""));

/** The steps that turn one list into another. */
const diff = {
  /** Linear. Entries with the same symbol count as equal; by default that is their (JSON) text. */
  arraySymbolDiff<One>(
    oldList: readonly One[],
    newList: readonly One[],
    symbolOf?: ((entry: One) => unknown) | null,
  ): DiffStep[] {
    if (equal(oldList, newList)) return [];
    const oldSymbols = Array.from(oldList, (entry) => (symbolOf ?? textOf)(entry));
    const newSymbols = Array.from(newList, (entry) => (symbolOf ?? textOf)(entry));
    const inOld = uniquePositions(oldSymbols);
    const pairs = new Pairs(oldList.length, newList.length);
    for (const [symbol, newIndex] of uniquePositions(newSymbols)) {
      const oldIndex = inOld.get(symbol);
      if (oldIndex !== undefined && newIndex !== undefined) pairs.add(oldIndex, newIndex);
    }
    pairs.extend((oldIndex, newIndex) => oldSymbols[oldIndex] === newSymbols[newIndex]);
    return shortestSteps(pairs);
  },

  /** Quadratic, for entries that only a comparison can tell apart. `unique` promises that no entry occurs twice. */
  arrayDiff<One>(
    oldList: readonly One[],
    newList: readonly One[],
    compare?: ((oldEntry: One, newEntry: One) => boolean) | null,
    unique = false,
  ): DiffStep[] {
    const isSame = (oldIndex: number, newIndex: number) => (compare ?? equal)(oldList[oldIndex], newList[newIndex]);
    const onlyMatch = (newIndex: number) => {
      if (unique && newIndex < oldList.length && isSame(newIndex, newIndex)) return newIndex;
      let found: number | undefined;
      for (let oldIndex = 0; oldIndex < oldList.length; oldIndex++) {
        if (!isSame(oldIndex, newIndex)) continue;
        if (unique) return oldIndex;
        if (found !== undefined) return undefined;
        found = oldIndex;
      }
      return found;
    };

    const pairs = new Pairs(oldList.length, newList.length);
    const claimed = new Set<number>();
    for (let newIndex = 0; newIndex < newList.length; newIndex++) {
      const oldIndex = onlyMatch(newIndex);
      if (oldIndex === undefined) continue;
      if (claimed.has(oldIndex)) pairs.undo(oldIndex);
      else pairs.add(oldIndex, newIndex);
      claimed.add(oldIndex);
    }
    pairs.extend(isSame);
    return stepsInNewOrder(pairs);
  },
};

/** Where each symbol stands; nothing for one that occurs more than once. */
function uniquePositions(symbols: unknown[]) {
  const positions = new Map<unknown, number | undefined>();
  for (const [index, symbol] of symbols.entries()) positions.set(symbol, positions.has(symbol) ? undefined : index);
  return positions;
}

class Pairs {
  readonly ofOld: Partners;
  readonly ofNew: Partners;

  constructor(oldLength: number, newLength: number) {
    this.ofOld = new Array(oldLength);
    this.ofNew = new Array(newLength);
  }

  add(oldIndex: number, newIndex: number): void {
    this.ofOld[oldIndex] = newIndex;
    this.ofNew[newIndex] = oldIndex;
  }

  undo(oldIndex: number): void {
    const newIndex = this.ofOld[oldIndex];
    if (newIndex !== undefined) this.ofNew[newIndex] = undefined;
    this.ofOld[oldIndex] = undefined;
  }

  /** Pairs the equal neighbours of pairs, first forward, then backward. */
  extend(isSame: (oldIndex: number, newIndex: number) => boolean): void {
    const isFree = (partners: Partners, index: number) =>
      index >= 0 && index < partners.length && partners[index] === undefined;
    const pairNeighbour = (newIndex: number, step: number) => {
      const oldIndex = this.ofNew[newIndex];
      if (oldIndex === undefined || !isFree(this.ofOld, oldIndex + step) || !isFree(this.ofNew, newIndex + step))
        return;
      if (isSame(oldIndex + step, newIndex + step)) this.add(oldIndex + step, newIndex + step);
    };
    for (let index = 0; index < this.ofNew.length; index++) pairNeighbour(index, 1);
    for (let index = this.ofNew.length - 1; index > 0; index--) pairNeighbour(index, -1);
  }
}

/** Of two entries that changed places, the one that went further is moved. */
function shortestSteps({ ofOld, ofNew }: Pairs): DiffStep[] {
  const steps: DiffStep[] = [];
  let oldIndex = 0;
  let index = 0;
  const remove = () => {
    steps.push({ index, type: "delete" });
    oldIndex++;
  };
  const insert = () => steps.push({ index: index++, type: "insert" });
  while (oldIndex < ofOld.length || index < ofNew.length) {
    const goesTo = ofOld[oldIndex] ?? -1;
    const comesFrom = ofNew[index] ?? -1;
    if (oldIndex < ofOld.length && goesTo < index) remove();
    else if (index < ofNew.length && comesFrom < oldIndex) insert();
    else if (goesTo === index) {
      oldIndex++;
      index++;
    } else if (goesTo - index <= comesFrom - oldIndex) insert();
    else remove();
  }
  return steps;
}

/** An entry that comes earlier than before is inserted, and deleted when its old place is reached. */
function stepsInNewOrder({ ofOld, ofNew }: Pairs): DiffStep[] {
  const steps: DiffStep[] = [];
  let expected = 0;
  const removeOutdated = (index: number) => {
    for (; expected < ofOld.length && (ofOld[expected] ?? -1) < index; expected++)
      steps.push({ index, type: "delete" });
  };
  removeOutdated(0);
  for (let index = 0; index < ofNew.length; index++) {
    if (ofNew[index] === expected) {
      expected++;
      removeOutdated(index + 1);
    } else {
      steps.push({ index, type: "insert" });
    }
  }
  return steps;
}

export default diff;
