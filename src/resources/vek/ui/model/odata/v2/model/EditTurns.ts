import type { Request } from "./records";

/**
 * Of two edits of an entity that carry the same ETag the service would refuse the second. So that one waits for the
 * first, and goes with the ETag of its answer. An ETag that a read brings meanwhile may be of another user's change,
 * and is not taken.
 */
export default class EditTurns {
  /** The requests for pending changes that have left their queue, each with the promise of its end. */
  private readonly unanswered = new Map<Request, Promise<void>>();

  /** @param queuedFor Gives an entity's requests that are about to leave. */
  constructor(private readonly queuedFor: (key: string) => Request[]) {}

  /** Notes the edits in a request or `$batch` until it has ended, and gives the ends of those that it must wait for. */
  lineUp(request: Request, ended: Promise<void>): Promise<void>[] {
    const parts: { __changeRequests?: Request[] }[] | undefined = request.data?.__batchRequests;
    const changes = parts?.flatMap((part) => part.__changeRequests ?? []) ?? [request];
    const edits = changes.filter(({ key, headers }) => key && headers["If-Match"]);
    const earlier = [...this.unanswered].filter(([other]) => edits.some((edit) => isRival(edit, other)));
    for (const edit of edits) {
      this.unanswered.set(edit, ended);
      ended.then(() => this.unanswered.delete(edit));
    }
    return earlier.map(([, end]) => end);
  }

  passOn(answered: Request, eTag: string): void {
    const { key } = answered;
    if (!key || !answered.headers["If-Match"]) return;
    for (const later of [...this.unanswered.keys(), ...this.queuedFor(key)]) {
      if (!isRival(later, answered)) continue;
      later.headers["If-Match"] = eTag;
      if (later.data?.__metadata?.etag) later.data.__metadata.etag = eTag;
    }
  }
}

const isRival = (one: Request, other: Request) =>
  one !== other && one.key === other.key && one.headers["If-Match"] === other.headers["If-Match"];
