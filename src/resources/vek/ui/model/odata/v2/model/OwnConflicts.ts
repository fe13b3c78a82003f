import type Owners from "./Owners";
import type { Request } from "./records";

interface Verdict {
  /** By request: the key of its entity. A deletion doesn't tell it. */
  keys: Map<Request, string>;
  /** Whose entities have yet to be read. */
  open: Set<Request>;
  unchanged: Request[];
  isOfOthers: boolean;
}

/**
 * Change sets that were refused for an old ETag, though nobody else has changed any of their entities: what stood before one
 * in the change set has given it another ETag, as an item does to its order. The next save sends the order first.
 */
export default class OwnConflicts {
  private readonly verdicts = new WeakMap<readonly Request[], Verdict>();

  constructor(private readonly owners: Owners) {}

  /** The request's entity is about to be read. */
  suspect(key: string, request: Request): void {
    const changeSet = request._changeSet;
    if (!changeSet) return;
    const verdict = this.verdicts.get(changeSet) ?? {
      keys: new Map(),
      open: new Set(),
      unchanged: [],
      isOfOthers: false,
    };
    verdict.keys.set(request, key);
    verdict.open.add(request);
    this.verdicts.set(changeSet, verdict);
  }

  /** It has been read, or is gone. */
  judge(request: Request, isUnchanged: boolean): void {
    const changeSet = request._changeSet ?? [];
    const verdict = this.verdicts.get(changeSet);
    if (!verdict?.open.delete(request)) return;
    if (isUnchanged) verdict.unchanged.push(request);
    else verdict.isOfOthers = true;
    if (verdict.open.size || verdict.isOfOthers) return;
    const keyOf = (one: Request) => one.key ?? verdict.keys.get(one);
    const keys = changeSet.flatMap((one) => keyOf(one) ?? []);
    // What went without its ETag can't have been refused.
    const suspects = verdict.unchanged.filter(({ headers }) => headers["If-Match"] !== "*").map(keyOf);
    const reached: [string, string][] = [];
    let isExplained = false;
    for (const one of keys.filter((key) => suspects.includes(key))) {
      const earlier = keys.slice(0, keys.indexOf(one));
      // If an item before the order has done it, so would those behind it.
      const sets = earlier.map(setOf).filter((set) => set !== setOf(one));
      // An order belongs to none of its items, whatever an action between them has done.
      const above = [one, ...this.owners.of(one)];
      const suspected = keys.filter((key) => earlier.includes(key) || sets.includes(setOf(key)));
      const below = suspected.filter((key) => !above.includes(key));
      isExplained ||= below.some((key) => areOfTwoSets(key, one) && !this.owners.of(key).includes(one));
      this.owners.note(below, one);
      for (const owner of earlier) if (above.includes(owner)) reached.push([owner, one]);
    }
    // Otherwise it may have been refused for an action, or a deletion that is given up, of which nobody has judged here.
    const isSure = changeSet.every((change) => verdict.unchanged.includes(change));
    if (isExplained || !isSure) return;
    // The order went first already, so it has changed its items. That items change each other is less likely.
    const news = reached.filter(([owner, key]) => areOfTwoSets(owner, key) && !this.owners.reaches(owner, key));
    for (const [owner, key] of news.length ? news : reached) this.owners.noteReach(owner, key);
  }
}

const setOf = (key: string): string => key.split("(")[0];

const areOfTwoSets = (one: string, other: string): boolean => setOf(one) !== setOf(other);
