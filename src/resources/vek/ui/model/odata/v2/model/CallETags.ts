import type Endpoint from "./Endpoint";
import type EntityStore from "./EntityStore";
import type { Request } from "./records";

interface BatchPart {
  __changeRequests?: Request[];
}

/**
 * An application gives a function call the ETag that the entity has at that moment. Until the call leaves, the user's own
 * changes may have renewed it. So the call goes with the one that the entity has then.
 */
export default class CallETags {
  /** By call: the key of the entity that it is about. */
  private readonly called = new WeakMap<Request, string>();

  constructor(
    private readonly endpoint: Endpoint,
    private readonly store: EntityStore,
  ) {}

  note(call: Request): void {
    const eTag = call.headers["If-Match"];
    const key = eTag && this.endpoint.calledBy(call);
    if (key && this.eTagOf(key) === eTag) this.called.set(call, key);
  }

  /**
   * Right before a request or `$batch` leaves. Within a change set, the first change of an entity checks its ETag for all that
   * follow, and makes it an old one.
   */
  renew(request: Request): void {
    for (const changeSet of changeSetsIn(request)) {
      if (!changeSet.some((change) => this.called.has(change))) continue;
      const changed = new Set<string>();
      const checked = new Map<string, string | undefined>();
      for (const change of changeSet) {
        const call = this.called.get(change);
        const keys = this.endpoint.changedBy(change);
        const eTag = call ? this.eTagOf(call) : change.headers["If-Match"];
        const isChecked = call ? changed.has(call) : checked.has(keys[0]) && checked.get(keys[0]) === eTag;
        if (eTag) change.headers["If-Match"] = isChecked ? "*" : eTag;
        if (!isChecked) checked.set(keys[0], eTag);
        for (const key of keys) changed.add(key);
      }
    }
  }

  private eTagOf(key: string): string | undefined {
    return this.store.get(key)?.__metadata?.etag;
  }
}

function changeSetsIn(request: Request): Request[][] {
  const parts: BatchPart[] | undefined = request.data?.__batchRequests;
  return parts ? parts.flatMap(({ __changeRequests: changes }) => (changes ? [changes] : [])) : [[request]];
}
