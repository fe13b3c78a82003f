import type { Value } from "../../../types";
import Helper, { type ODataError } from "./_Helper";
import type { OutgoingRequest } from "./_Requestor";

/**
 * The changes of an entity leave one after the other: the service could carry them out in another order, and each makes
 * the ETag of those behind it old.
 */
export default class Turns {
  /** The changes that have left or are about to, each with the promise that its answer is there. */
  private readonly unanswered = new Map<OutgoingRequest, Promise<unknown>>();
  /**
   * The ETags that our own changes have replaced, by entity. Another data object of the same entity, such as a form's
   * beside a list's, still has the old one.
   */
  private readonly renewed = new Map<string, Map<string, string>>();

  /** Calls `send` at once, unless one of the changes has to wait. */
  take<T>(changes: OutgoingRequest[], send: () => Promise<T>): Promise<T> {
    const earlier = [...this.unanswered].filter(([other]) => changes.some((change) => follows(change, other)));
    const leave = () => {
      for (const change of changes) this.stamp(change);
      return send();
    };
    return earlier.length ? Promise.all(earlier.map(([, end]) => end)).then(leave) : leave();
  }

  watch(change: OutgoingRequest, answer: Promise<Value>): void {
    const end = answer
      .then(
        (entity) => this.noteETag(change, entity?.["@odata.etag"]),
        (error: ODataError) => {
          // The failure is the business of whoever asked for the change. What we knew of the ETags doesn't hold any more.
          if (error.isConcurrentModification) this.renewed.delete(entityOf(change));
        },
      )
      .then(() => this.unanswered.delete(change));
    this.unanswered.set(change, end);
  }

  private noteETag(change: OutgoingRequest, after?: string): void {
    const before = change.headers?.["If-Match"];
    if (change.method !== "PATCH" || typeof before !== "string" || !after || before === after) return;
    const eTags = this.renewed.get(entityOf(change)) ?? new Map<string, string>();
    this.renewed.set(entityOf(change), eTags.set(before, after));
    // One that is made from the content can come back.
    eTags.delete(after);
  }

  private stamp(change: OutgoingRequest): void {
    const given = change.headers?.["If-Match"];
    let eTag = typeof given === "function" ? given() : given;
    const eTags = this.renewed.get(entityOf(change));
    while (eTag && eTags?.has(eTag)) eTag = eTags.get(eTag);
    change.headers = { ...change.headers, "If-Match": eTag };
  }
}

/** An action's address begins with that of the entity that it is bound to. */
const entityOf = ({ method, url }: OutgoingRequest) =>
  method === "POST" ? url.slice(0, Math.max(url.lastIndexOf("/"), 0)) : Helper.dropQuery(url);

const follows = (later: OutgoingRequest, earlier: OutgoingRequest) =>
  earlier.method === "PATCH" && entityOf(later) === entityOf(earlier);
