import type Owners from "./Owners";
import type { Request } from "./records";

interface Verdict {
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
  suspect(request: Request): void {
    const changeSet = request._changeSet;
    if (!changeSet) return;
    const verdict = this.verdicts.get(changeSet) ?? { open: new Set(), unchanged: [], isOfOthers: false };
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
    for (const one of verdict.unchanged) {
      const earlier = changeSet.slice(0, changeSet.indexOf(one)).flatMap(({ key }) => key ?? []);
      // An order belongs to none of its items, whatever an action between them has done.
      const above = this.owners.of(one.key as string);
      const below = earlier.filter((key) => !above.includes(key));
      this.owners.note(below, one.key as string);
    }
  }
}
