import type Endpoint from "./Endpoint";
import type { Request } from "./records";

/**
 * Of two changes of an entity that carry the same ETag the service would refuse the second. So that one waits for the
 * first, and goes with the ETag of its answer. An ETag that a read brings meanwhile may be of another user's change,
 * and is not taken.
 */
export default class EditTurns {
  /** The changes that have left their queue, each with the promise of its end. */
  private readonly unanswered = new Map<Request, Promise<void>>();

  /** @param listQueued Gives the changes that still wait in their groups. */
  constructor(
    private readonly endpoint: Endpoint,
    private readonly listQueued: () => Request[],
  ) {}

  /** Notes the changes in a request or `$batch` until it has ended, and gives the ends of those that it must wait for. */
  lineUp(request: Request, ended: Promise<void>): Promise<void>[] {
    const parts: { __changeRequests?: Request[] }[] | undefined = request.data?.__batchRequests;
    const all = parts?.flatMap((part) => part.__changeRequests ?? []) ?? [request];
    const changes = all.filter(({ headers, method }) => headers["If-Match"] || method === "DELETE");
    const earlier = [...this.unanswered].filter(([other]) => changes.some((change) => isRival(change, other)));
    for (const change of changes) {
      this.unanswered.set(change, ended);
      ended.then(() => this.unanswered.delete(change));
    }
    return earlier.map(([, end]) => end);
  }

  /** The ends of the deletions of these entities that are under way. */
  deletionsOf(keys: string[]): Promise<void>[] {
    const isMeant = ([request]: [Request, unknown]) =>
      request.method === "DELETE" && keys.includes(this.endpoint.pathOf(request).slice(1));
    return [...this.unanswered].filter(isMeant).map(([, end]) => end);
  }

  passOn(answered: Request, eTag: string): void {
    if (!answered.headers["If-Match"]) return;
    for (const later of [...this.unanswered.keys(), ...this.listQueued()]) {
      if (!isRival(later, answered)) continue;
      later.headers["If-Match"] = eTag;
      if (later.data?.__metadata?.etag) later.data.__metadata.etag = eTag;
    }
  }
}

const addressOf = ({ requestUri }: Request) => requestUri.split("?")[0];

const isRival = (one: Request, other: Request) =>
  one !== other && one.headers["If-Match"] === other.headers["If-Match"] && addressOf(one) === addressOf(other);
