/** A change of a record, as far as ETags are concerned. */
export interface Versioned {
  key: string;
  /** Those that the record belongs to, as an item to its order. */
  owners: readonly string[];
  /** With which the service compares; with `*` it doesn't. New records have none. */
  eTag?: string;
  /** An action decides upon what its user has seen. */
  isAction?: boolean;
}

type Pair = readonly [earlier: Versioned, later: Versioned];

/**
 * Which records get new ETags by the change of another one. An item's change gives its order a new total and ETag, and some
 * services give all items new ones, too. Where nobody can know, since the items were read by themselves, the conflicts tell in
 * which nobody else had a part.
 */
export default class Renewals {
  /** Pairs of entity sets: where a change of the one gives what belongs to it, or with it, new ETags. */
  private readonly pairs = new Set<string>();
  /** Those of the pairs that may turn out to be the other way round. */
  private readonly guesses = new Set<string>();
  /** By key: those that have turned out to belong together. */
  private readonly families = new Map<string, Set<string>>();

  /**
   * An order's change would be refused behind that of its item, so the order has a lower rank. Where nobody knows what belongs to
   * what, that goes by their sets.
   */
  rank<Change>(all: readonly Change[], versionOf: (change: Change) => Versioned): Map<Change, number> {
    const changes = all.map(versionOf);
    const places = new Map<string, number[]>();
    for (const [i, { key, isAction }] of changes.entries())
      if (!isAction) places.set(key, [...(places.get(key) ?? []), i]);
    // An action works with the edits before it, and with none behind it.
    const isFree = !changes.some(({ isAction }) => isAction);
    const sets = isFree ? [...new Set(changes.map(setOf))] : [];
    const setRanks = new Map(sets.map((set) => [set, this.rankSet(set, sets) / sets.length]));
    const ranks = changes.map((change) => setRanks.get(setOf(change)) ?? 0);
    for (const [i, change] of changes.entries()) {
      for (const at of change.owners.flatMap((owner) => places.get(owner) ?? [])) {
        // Where the order changes its items, too, theirs go first. New ones have no ETag yet.
        ranks[change.eTag && this.renews(changes[at], change) ? at : i]++;
      }
    }
    // Nothing is compared for them, so nothing could cover those that they give new ETags.
    const isNew = ({ eTag, isAction }: Versioned) => !eTag && !isAction;
    const isRenewing = (one: Versioned) => changes.some((other) => this.pairs.has(pairOf(one, other)));
    const isInTheWay = this.pairs.size > 0 && changes.some((one) => isNew(one) && isRenewing(one));
    const last = isInTheWay ? Math.max(...ranks) + 1 : 0;
    return new Map(all.map((change, i) => [change, ranks[i] + (isNew(changes[i]) ? last : 0)]));
  }

  private rankSet(set: string, sets: string[]): number {
    const others = sets.filter((other) => other !== set);
    const isBehind = (other: string) => this.pairs.has(`${set},${other}`) && !this.pairs.has(`${other},${set}`);
    return Math.max(0, ...others.filter(isBehind).map((other) => 1 + this.rankSet(other, others)));
  }

  /**
   * A change set has been refused for an old ETag, though nobody else had changed any of its records.
   * @param refused The key of the record that the service has named.
   */
  learn(changeSet: readonly Versioned[], refused?: string): void {
    // The others can't have been refused.
    const pairs = changeSet.flatMap((later, i) =>
      isCompared(later) ? changeSet.slice(0, i).map((earlier): Pair => [earlier, later]) : [],
    );
    const news = pairs.filter((pair) => areRelated(...pair) && !this.pairs.has(pairOf(...pair)));
    // The order went first already, so it has changed its items. That items change each other is less likely.
    const likely = news.filter(areOfTwoSets);
    for (const pair of likely.length ? likely : news) this.pairs.add(pairOf(...pair));
    if (!news.length && !this.learnOrder(pairs.filter(([, { key }]) => !refused || key === refused))) this.join(pairs);
  }

  /** Where nobody knows what belongs to what, the later one may have to go first. Gives whether that is news. */
  private learnOrder(pairs: Pair[]): boolean {
    const found = new Set(pairs.filter(areOfTwoSets).map((pair) => pairOf(...pair)));
    let isNews = false;
    for (const pair of found) {
      const reverse = pair.split(",").reverse().join();
      const isTurned = !found.has(reverse) && this.guesses.delete(reverse);
      if (this.pairs.has(pair) || (this.pairs.has(reverse) && !isTurned)) continue;
      this.pairs.delete(reverse);
      this.pairs.add(pair);
      // It may have been the fault of another one.
      if (found.size > 1 && !isTurned) this.guesses.add(pair);
      isNews = true;
    }
    return isNews;
  }

  /** No order helps, so they give each other new ETags. */
  private join(pairs: Pair[]): void {
    const related = pairs.filter((pair) => areRelated(...pair));
    // Of two items with orders it is known that these differ.
    const unknown = pairs.filter((pair) => !areRelated(...pair) && !pair.every(({ owners }) => owners.length));
    for (const pair of [...related, ...unknown])
      for (const each of [pair, pair.toReversed()]) this.pairs.add(pairOf(...each));
    const family = new Set(unknown.flat().flatMap(({ key }) => [key, ...(this.families.get(key) ?? [])]));
    for (const member of family) this.families.set(member, family);
  }

  /** Whether the one's change is known to give the other one a new ETag. */
  private renews(one: Versioned, other: Versioned): boolean {
    return this.pairs.has(pairOf(one, other)) && (areRelated(one, other) || this.areOfOneFamily(one, other));
  }

  private areOfOneFamily({ key }: Versioned, other: Versioned): boolean {
    return !!this.families.get(key)?.has(other.key);
  }

  /** Those of the records that may have new ETags by the one's change. */
  renewedBy(one: Versioned, keys: () => string[], ownersOf: (key: string) => readonly string[]): string[] {
    const isStrange = (other: Versioned) => one.owners.length && other.owners.length && !areRelated(one, other);
    const isMeant = (key: string) => key !== one.key && this.pairs.has(pairOf(one, { key }));
    return this.pairs.size ? keys().filter((key) => isMeant(key) && !isStrange({ key, owners: ownersOf(key) })) : [];
  }

  /** Whether changes of others may have given the record a new ETag. */
  isRenewed(key: string): boolean {
    return [...this.pairs].some((pair) => pair.endsWith(`,${setOf({ key })}`));
  }

  /**
   * Where an order and its items give each other new ETags, none fits the changes behind the first, and none is needed: somebody
   * else's change would have the first one refused.
   */
  coveredIn<Change>(changeSet: readonly Change[], versionOf: (change: Change) => Versioned): Change[] {
    if (!this.pairs.size) return [];
    const versions = changeSet.map(versionOf);
    const checked: Versioned[] = [];
    return changeSet.filter((_, i) => {
      const change = versions[i];
      if (!isCompared(change)) return false;
      const isRenewed = () =>
        versions.slice(0, i).some((other) => other.owners.includes(change.key) || this.renews(other, change));
      const isCovered = !change.isAction && checked.some((other) => this.renews(change, other)) && isRenewed();
      if (!isCovered) checked.push(change);
      return isCovered;
    });
  }
}

const isCompared = ({ eTag }: Versioned): boolean => !!eTag && eTag !== "*";

const setOf = ({ key }: Pick<Versioned, "key">): string => key.split("(")[0];

const pairOf = (...pair: Pick<Versioned, "key">[]): string => pair.map(setOf).join();

const areOfTwoSets = ([one, other]: Pair): boolean => setOf(one) !== setOf(other);

/** Whether one of them belongs to the other, or both to the same. */
function areRelated(one: Versioned, other: Versioned): boolean {
  const all = [other.key, ...other.owners];
  return [one.key, ...one.owners].some((key) => all.includes(key));
}
