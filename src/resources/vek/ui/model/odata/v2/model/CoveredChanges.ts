import type Endpoint from "./Endpoint";
import type EntityStore from "./EntityStore";
import type FreshRecords from "./FreshRecords";
import type { Ask } from "./FreshRecords";
import type { Request } from "./records";
import seenETagOf from "./seenETagOf";

/**
 * The changes of a change set that go without their ETags: the first change of a record checks it for all that follow, and makes
 * it an old one. So do those of an order and its items for each other, where the service gives them new ETags together.
 */
export default class CoveredChanges {
  private readonly released = new WeakSet<Request>();

  constructor(
    private readonly endpoint: Endpoint,
    private readonly store: EntityStore,
    private readonly freshRecords: FreshRecords,
  ) {}

  /** Those of a request or `$batch` whose records have to be read once more. */
  listIn(request: Request): Request[] {
    const versionOf = (change: Request) => this.endpoint.versionOf(change);
    const { renewals } = this.store.owners;
    return changeSetsIn(request).flatMap((changeSet) => renewals.coveredIn(changeSet, versionOf));
  }

  /** If somebody else has changed it before, it keeps its ETag, and the service refuses it. */
  async release(change: Request, ask: Ask): Promise<void> {
    const fresh = await this.freshRecords.read(this.endpoint.changedBy(change)[0], ask);
    if (fresh && fresh.__metadata.etag === seenETagOf(change)) this.released.add(change);
    else this.released.delete(change);
  }

  /** Right before a request or `$batch` leaves. */
  renew(request: Request): void {
    for (const changeSet of changeSetsIn(request)) {
      const changed = new Set<string>();
      for (const change of changeSet) {
        const keys = this.endpoint.changedBy(change);
        const eTag = seenETagOf(change);
        const isChecked = changed.has(keys[0]) || this.released.has(change);
        if (eTag) change.headers["If-Match"] = isChecked ? "*" : eTag;
        change._eTag = isChecked ? eTag : undefined;
        changed.add(keys[0]);
      }
    }
  }
}

function changeSetsIn(request: Request): Request[][] {
  const parts: { __changeRequests?: Request[] }[] | undefined = request.data?.__batchRequests;
  return parts ? parts.flatMap(({ __changeRequests: changes }) => (changes ? [changes] : [])) : [[request]];
}
