/** A change of a record, as far as ETags are concerned. */
export interface Versioned {
  key: string;
  /** Those that the record belongs to, as an item to its order. */
  owners: readonly string[];
  /** With which the service compares; with `*` it doesn't. New records have none. */
  eTag?: string;
  /** An action decides upon what its user has seen. */
  isAction?: boolean;
  isDeletion?: boolean;
}

type Pair = readonly [earlier: Versioned, later: Versioned];

/**
 * Which records get new ETags by the change of another one. An item's change gives its order a new total and ETag, and some
 * services give all items new ones, too. The conflicts tell in which nobody else had a part.
 */
export default class Renewals {
  /** Pairs of entity sets: where a change of the one gives what belongs to it, or with it, new ETags. */
  private readonly pairs = new Set<string>();
  /** Where nobody knows what belongs to what: the pairs in each refused change set, one of which is in the wrong order. */
  private refusals: string[][] = [];
  /** By key: records of which nobody knows that they belong together, but that can't be saved in any order. */
  private readonly families = new Map<string, Set<string>>();
  /** The records that were refused last, and how often in a row. */
  private latest = { keys: [] as string[], times: 0 };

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
    const sets = isFree && this.refusals.length ? this.orderSets(changes.map(setOf)) : [];
    const ranks = changes.map((change) => Math.max(0, sets.indexOf(setOf(change))) / (sets.length || 1));
    // With an order go its items, and then the service would refuse what the user has done to them.
    const awaited = changes.map(() => 0);
    for (const [i, change] of changes.entries()) {
      for (const at of change.owners.flatMap((owner) => places.get(owner) ?? [])) {
        if (changes[at].isDeletion) awaited[at]++;
        // Where the order changes its items, too, theirs go first. New ones have no ETag yet.
        else ranks[change.eTag && this.renews(changes[at], change) ? at : i]++;
      }
    }
    // Nothing is compared for them, so nothing could cover those that they give new ETags.
    const isNew = ({ eTag, isAction }: Versioned) => !eTag && !isAction;
    const isRenewing = (one: Versioned) => changes.some((other) => this.mayRenew(pairOf(one, other)));
    const isInTheWay = changes.some((one) => isNew(one) && isRenewing(one));
    const last = Math.max(...ranks) + 1;
    const rankOf = (one: Versioned, i: number) =>
      ranks[i] + (isInTheWay && isNew(one) ? last : 0) + awaited[i] * 2 * last;
    return new Map(all.map((change, i) => [change, rankOf(changes[i], i)]));
  }

  /** The sets of which that can be told, so that none of the refusals happens again. */
  private orderSets(all: readonly string[]): string[] {
    const isHere = ([one, other]: string[]) => one !== other && all.includes(one) && all.includes(other);
    const refusals = this.refusals.map((pairs) => pairs.map((pair) => pair.split(",")));
    const known = refusals.filter((pairs) => pairs.every(isHere));
    // An order has several items.
    const countOf = (set: string) => all.filter((other) => other === set).length;
    const sets = [...new Set(known.flat(2))].sort((one, other) => countOf(one) - countOf(other));
    // The oldest ones may have had another reason.
    for (const i of known.keys()) {
      const order = findOrder(sets, known.slice(i));
      if (order) return order;
    }
    return [];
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
    const refusedPairs = pairs.filter(([, { key }]) => !refused || key === refused);
    // Nothing before it has given it a new ETag, so the service has had another reason.
    if (!refusedPairs.length) return;
    const keys = changeSet.map(({ key }) => key).sort();
    this.latest = { keys, times: this.latest.keys.join() === keys.join() ? this.latest.times + 1 : 1 };
    const related = pairs.filter((pair) => areRelated(...pair));
    const news = related.filter((pair) => !this.pairs.has(pairOf(...pair)));
    // The order went first already, so it has changed its items. That items change each other is less likely.
    const likely = news.filter(areOfTwoSets);
    for (const pair of likely.length ? likely : news) this.pairs.add(pairOf(...pair));
    if (news.length || this.learnOrder(refusedPairs)) return;
    // No order helps, so they give each other new ETags.
    for (const pair of related) this.pairs.add(pairOf(...pair.toReversed()));
    const unknown = refusedPairs.filter(areUnknown).flat();
    const family = new Set(unknown.flatMap(({ key }) => [key, ...(this.families.get(key) ?? [])]));
    for (const member of family) this.families.set(member, family);
  }

  /** Where nobody knows what belongs to what, the later one may have to go first. Gives whether that may help. */
  private learnOrder(pairs: Pair[]): boolean {
    const unknown = pairs.filter(areUnknown);
    const likely = unknown.filter(areOfTwoSets);
    const found = new Set((likely.length ? likely : unknown).map((pair) => pairOf(...pair)));
    const others = this.refusals.filter((known) => known.join() !== [...found].join());
    const isNews = found.size > 0 && others.length === this.refusals.length;
    if (found.size) this.refusals = [...others, [...found]];
    // A single one may have had a reason of its own, such as a colleague's lock.
    return isNews && (others.length === 0 || (this.isWorthTrying() && this.canOrderAll()));
  }

  /** Three kinds of records have six orders, five have 120. */
  private isWorthTrying(): boolean {
    const { keys, times } = this.latest;
    return times < 3 || new Set(keys.map((key) => setOf({ key }))).size < 4;
  }

  private canOrderAll(): boolean {
    const refusals = this.refusals.map((pairs) =>
      pairs.map((pair) => pair.split(",")).filter(([one, other]) => one !== other),
    );
    return refusals.every((pairs) => pairs.length) && !!findOrder([...new Set(refusals.flat(2))], refusals);
  }

  private mayRenew(pair: string): boolean {
    return this.pairs.has(pair) || this.refusals.some((pairs) => pairs.includes(pair));
  }

  /** Whether the one's change is known to give the other one a new ETag. */
  private renews(one: Versioned, other: Versioned): boolean {
    return areRelated(one, other) ? this.pairs.has(pairOf(one, other)) : !!this.families.get(one.key)?.has(other.key);
  }

  /** Those of the records that may have new ETags by the one's change. */
  renewedBy(one: Versioned, keys: () => string[], ownersOf: (key: string) => readonly string[]): string[] {
    const isMeant = (key: string) => key !== one.key && this.mayRenew(pairOf(one, { key }));
    return this.pairs.size + this.refusals.length
      ? keys().filter((key) => isMeant(key) && !areStrangers(one, { key, owners: ownersOf(key) }))
      : [];
  }

  /** Whether changes of others may have given the record a new ETag. Where an order's change renews its items, theirs renew it. */
  isRenewed(key: string): boolean {
    return [...this.pairs, ...this.refusals.flat()].some((pair) => pair.split(",").includes(setOf({ key })));
  }

  /**
   * Where an order and its items give each other new ETags, none fits the changes behind the first, and none is needed: somebody
   * else's change would have the first one refused.
   */
  coveredIn<Change>(changeSet: readonly Change[], versionOf: (change: Change) => Versioned): Change[] {
    if (!this.pairs.size && !this.families.size) return [];
    const versions = changeSet.map(versionOf);
    const checked: Versioned[] = [];
    return changeSet.filter((_, i) => {
      const change = versions[i];
      if (!isCompared(change)) return false;
      const isRenewed = () =>
        versions.slice(0, i).some((other) => other.owners.includes(change.key) || this.renews(other, change));
      const isChecked = () => checked.some((other) => this.renews(change, other)) && isRenewed();
      // An order's deletion can't go before its items' changes instead.
      const isLast = () =>
        change.isDeletion &&
        versions.slice(0, i).some((other) => other.owners.includes(change.key) && this.renews(other, change));
      const isCovered = !change.isAction && (isChecked() || isLast());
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

/** Two items with orders, but no common one, and an order beside another one's item. */
function areStrangers(one: Versioned, other: Versioned): boolean {
  const isOfAnother = (item: Versioned, order: Versioned) =>
    item.owners.some((key) => order.owners.length || setOf({ key }) === setOf(order));
  return !areRelated(one, other) && (isOfAnother(one, other) || isOfAnother(other, one));
}

const areUnknown = (pair: Pair): boolean => !areRelated(...pair) && !areStrangers(...pair);

/** An order in which each of the refusals has one of its pairs the other way round. */
function findOrder(sets: string[], refusals: string[][][]): string[] | undefined {
  for (const first of sets) {
    const open = refusals
      .filter((pairs) => !pairs.some(([, later]) => later === first))
      .map((pairs) => pairs.filter(([earlier]) => earlier !== first));
    const isPossible = open.every((pairs) => pairs.length);
    const rest =
      isPossible &&
      findOrder(
        sets.filter((set) => set !== first),
        open,
      );
    if (rest) return [first, ...rest];
  }
  return sets.length ? undefined : [];
}
