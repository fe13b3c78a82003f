import type Endpoint from "./Endpoint";
import isAction from "./isAction";
import type Owners from "./Owners";
import type { Request } from "./records";

interface Verdict {
  /** Whose entities have yet to be read. */
  open: Set<Request>;
  unchanged: Request[];
  isOfOthers: boolean;
}

/** Change sets that were refused for an old ETag, though nobody else has changed any of their entities. */
export default class OwnConflicts {
  private readonly verdicts = new WeakMap<readonly Request[], Verdict>();

  constructor(
    private readonly owners: Owners,
    private readonly endpoint: Endpoint,
  ) {}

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
    // Otherwise it may have been refused for an action, or a deletion that is given up, of which nobody has judged here.
    const isSure = changeSet.every(
      (change) => verdict.unchanged.includes(change) || !(change.headers["If-Match"] || isAction(change)),
    );
    if (isSure && !verdict.isOfOthers)
      this.owners.renewals.learn(changeSet.map((change) => this.endpoint.versionOf(change)));
  }
}
