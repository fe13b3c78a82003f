import type Endpoint from "./Endpoint";
import type EntityStore from "./EntityStore";
import type FreshRecords from "./FreshRecords";
import type { Ask } from "./FreshRecords";
import type KnownRecords from "./KnownRecords";
import type { Request } from "./records";
import seenETagOf from "./seenETagOf";

interface BatchPart {
  __changeRequests?: Request[];
}

interface Called {
  key: string;
  /** How many changes had ended when the application made the call. */
  ended: number;
}

/**
 * An application gives a function call the ETag that the entity has at that moment. Until the call leaves, the user's own
 * changes may have renewed it, and the call goes with the one that the entity has then. Without such changes a new ETag is
 * that of somebody else's change, which has been read meanwhile: the user hasn't decided by that, and the service must refuse
 * the call.
 */
export default class CallETags {
  /** By call: the entity that it is about. */
  private readonly called = new WeakMap<Request, Called>();
  private ended = 0;
  /** By key: the number of the user's last change of the entity, or of what belongs to it. */
  private readonly lastChanges = new Map<string, number>();
  /** By call or deletion: the ETag that its entity has got by changes of what belongs to it. */
  private readonly found = new WeakMap<Request, string>();
  /** The changes that go without their ETags, since those before them are checked for both. */
  private readonly released = new WeakSet<Request>();

  /** @param isOutdated Whether the user's own changes have given the entity an ETag that the store doesn't know. */
  constructor(
    private readonly endpoint: Endpoint,
    private readonly store: EntityStore,
    private readonly freshRecords: FreshRecords,
    private readonly knownRecords: KnownRecords,
    private readonly isOutdated: (key: string) => boolean,
  ) {}

  note(call: Request): void {
    const eTag = call.headers["If-Match"];
    const key = eTag && this.endpoint.calledBy(call);
    if (!key || this.eTagOf(key) !== eTag) return;
    // The one that an earlier change has given the entity may have yet to be read.
    this.called.set(call, { key, ended: this.isOutdated(key) ? -1 : this.ended });
  }

  /** A request or `$batch` has ended. The service may have carried it out, whatever it has answered. */
  noteEnd(request: Request): void {
    const changes = changeSetsIn(request)
      .flat()
      .filter(({ method }) => method !== "GET");
    if (changes.length) this.ended++;
    for (const key of changes.flatMap((change) => this.endpoint.changedBy(change)))
      this.lastChanges.set(key, this.ended);
  }

  /** The calls and deletions in a request or `$batch` that would be refused, be it for their user's own changes alone. */
  outdatedIn(request: Request): Request[] {
    const changes = changeSetsIn(request).flat();
    return changes.filter((change) => this.isOutdated(this.subjectOf(change) ?? ""));
  }

  /** If somebody else has changed something as well, the ETag stays, and the service refuses it. */
  async findFor(change: Request, ask: Ask): Promise<void> {
    const key = this.subjectOf(change) as string;
    const fresh = await this.freshRecords.read(key, ask, this.knownRecords.listsBelow(key));
    if (fresh?.__metadata.etag && this.knownRecords.isKnown(key, fresh)) this.found.set(change, fresh.__metadata.etag);
  }

  /**
   * The changes of orders behind those of their items, where each gives the other one a new ETag. No ETag fits them, and none
   * is needed: somebody else's change of the order would have the item's change refused.
   */
  coveredIn(request: Request): Request[] {
    const versionOf = (change: Request) => ({ ...this.endpoint.versionOf(change), eTag: seenETagOf(change) });
    const { renewals } = this.store.owners;
    return changeSetsIn(request).flatMap((changeSet) => renewals.coveredIn(changeSet, versionOf));
  }

  /** If somebody else has changed it before, it keeps its ETag, and the service refuses it. */
  async release(change: Request, ask: Ask): Promise<void> {
    const fresh = await this.freshRecords.read(this.endpoint.changedBy(change)[0], ask);
    if (fresh && fresh.__metadata.etag === seenETagOf(change)) this.released.add(change);
    else this.released.delete(change);
  }

  /**
   * Right before a request or `$batch` leaves. Within a change set, the first change of an entity checks its ETag for all that
   * follow, and makes it an old one.
   */
  renew(request: Request): void {
    for (const changeSet of changeSetsIn(request)) {
      if (!changeSet.some((change) => [this.called, this.found, this.released].some((known) => known.has(change))))
        continue;
      const changed = new Set<string>();
      const checked = new Map<string, string | undefined>();
      for (const change of changeSet) {
        const call = this.called.get(change)?.key;
        const keys = this.endpoint.changedBy(change);
        const eTag = this.found.get(change) ?? this.ownETagFor(change) ?? seenETagOf(change);
        const isCovered = call ? changed.has(call) : checked.has(keys[0]) && checked.get(keys[0]) === eTag;
        const isChecked = isCovered || this.released.has(change);
        if (eTag) change.headers["If-Match"] = isChecked ? "*" : eTag;
        change._eTag = isChecked ? eTag : undefined;
        if (!isChecked) checked.set(keys[0], eTag);
        for (const key of keys) changed.add(key);
      }
    }
  }

  /** The one that the user's own changes have given the entity since the call was made. */
  private ownETagFor(call: Request): string | undefined {
    const { key = "", ended = 0 } = this.called.get(call) ?? {};
    return ended < (this.lastChanges.get(key) ?? 0) ? this.eTagOf(key) : undefined;
  }

  /** The key of the entity that the call is about, or that is to be deleted. */
  private subjectOf(change: Request): string | undefined {
    if (change.method !== "DELETE") return this.called.get(change)?.key;
    const [, key, ...below] = this.endpoint.pathOf(change).split("/");
    return !below.length && this.eTagOf(key) === change.headers["If-Match"] ? key : undefined;
  }

  private eTagOf(key: string): string | undefined {
    return this.store.get(key)?.__metadata?.etag;
  }
}

function changeSetsIn(request: Request): Request[][] {
  const parts: BatchPart[] | undefined = request.data?.__batchRequests;
  return parts ? parts.flatMap(({ __changeRequests: changes }) => (changes ? [changes] : [])) : [[request]];
}
