import type { Value } from "../../../types";
import type { BatchRequest } from "./_Batch";
import Helper from "./_Helper";

/**
 * A change that carries the same ETag as a PATCH under way would be refused. So it waits for that PATCH, and goes with
 * the ETag of its answer.
 */
export default class ETagRelay {
  /** The changes that have left or are about to, each with the promise that its answer has been dealt with. */
  private readonly unanswered = new Map<BatchRequest, Promise<unknown>>();

  /** @param listQueued Gives the changes that still wait in their groups. */
  constructor(private readonly listQueued: () => BatchRequest[]) {}

  /** Sends at once, unless one of the changes has to wait. */
  sendInTurn<T>(changes: BatchRequest[], send: () => Promise<T>): Promise<T> {
    const earlier = [...this.unanswered].filter(([other]) => changes.some((change) => follows(change, other)));
    return earlier.length ? Promise.all(earlier.map(([, end]) => end)).then(send) : send();
  }

  watch(change: BatchRequest, answer: Promise<Value>): void {
    // A failure is the business of whoever asked for the change.
    const end = answer
      .catch(() => undefined)
      .then((entity) => {
        this.unanswered.delete(change);
        const eTag = entity?.["@odata.etag"];
        if (!eTag) return;
        for (const later of [...this.unanswered.keys(), ...this.listQueued()]) {
          if (follows(later, change)) later.headers = { ...later.headers, "If-Match": eTag };
        }
      });
    this.unanswered.set(change, end);
  }
}

/** Whether the later request changes or deletes the patched entity, or is an action on it, with the same ETag. */
function follows(later: BatchRequest, earlier: BatchRequest): boolean {
  const eTag = earlier.headers?.["If-Match"];
  if (earlier.method !== "PATCH" || !eTag || eTag !== later.headers?.["If-Match"]) return false;
  const entity = Helper.dropQuery(earlier.url);
  return later.method === "POST" ? later.url.startsWith(`${entity}/`) : Helper.dropQuery(later.url) === entity;
}
