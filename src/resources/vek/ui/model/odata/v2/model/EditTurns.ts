import script from "vek.util.script";
import type ODataModel from "../ODataModel";
import type Endpoint from "./Endpoint";
import type Laundering from "./Laundering";
import type { QueuedRequest, Request } from "./records";

interface BatchPart {
  __changeRequests?: Request[];
}

/**
 * The changes of an entity leave one after the other: the service could carry them out in another order. Each goes with
 * the ETag of the answer before. An ETag that a read brings meanwhile may be of another user's change, and is not taken.
 */
export default class EditTurns {
  /** The changes that have left their queue, each with the promise of its end. */
  private readonly unanswered = new Map<Request, Promise<void>>();
  /** By change: those of the same entity that it waits for, the oldest first. */
  private readonly earlier = new WeakMap<Request, Request[]>();

  /** @param listQueued Gives the changes that still wait in their groups. */
  constructor(
    private readonly model: ODataModel,
    private readonly endpoint: Endpoint,
    private readonly laundering: Laundering,
    private readonly listQueued: () => Request[],
  ) {}

  /** Notes the changes in a request or `$batch` until it has ended, and gives the ends of those that it must wait for. */
  lineUp(request: Request, ended: Promise<void>): Promise<void>[] {
    const parts: BatchPart[] | undefined = request.data?.__batchRequests;
    const changes = (parts?.flatMap((part) => part.__changeRequests ?? []) ?? [request]).filter(isChange);
    const others = [...this.unanswered.keys()];
    for (const change of changes) {
      const earlier = others.filter((other) => addressOf(other) === addressOf(change));
      if (earlier.length) this.earlier.set(change, earlier);
      this.unanswered.set(change, ended);
      ended.then(() => this.unanswered.delete(change));
    }
    const awaited = new Set(changes.flatMap((change) => this.earlier.get(change) ?? []));
    return [...awaited].flatMap((other) => this.unanswered.get(other) ?? []);
  }

  /** Takes out of a request that has waited what the service has stored meanwhile. False if nothing is left to send. */
  dropStored(request: Request): boolean {
    const parts: BatchPart[] | undefined = request.data?.__batchRequests;
    if (!parts) return this.hasNews(request);
    const elements = request.eventInfo?.requests ?? [];
    for (const [index, { __changeRequests: changes }] of [...parts.entries()].reverse()) {
      const vain = changes?.filter((change) => !this.hasNews(change));
      if (!changes || !vain?.length) continue;
      const isLeft = vain.length < changes.length;
      const left = changes.filter((change) => !vain.includes(change));
      const entries = (elements[index] as QueuedRequest[]).filter((entry) => !vain.includes(entry.request));
      parts.splice(index, 1, ...(isLeft ? [{ __changeRequests: left }] : []));
      elements.splice(index, 1, ...(isLeft ? [entries] : []));
    }
    return parts.length > 0;
  }

  /** The ends of the deletions that are under way, of these entities or of what belongs to them. */
  deletionsOf(keys: string[]): Promise<void>[] {
    const { owners } = this.model._oHelpers.store;
    const isMeant = ([request]: [Request, unknown]) => {
      const key = request.method === "DELETE" ? this.endpoint.pathOf(request).slice(1) : undefined;
      return key !== undefined && [key, ...owners.of(key)].some((one) => keys.includes(one));
    };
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

  /** An edit carries all that was unconfirmed when it was made. What an application sends by itself goes as it is. */
  private hasNews(change: Request): boolean {
    const { key, data } = change;
    const earlier = this.earlier.get(change);
    this.earlier.delete(change);
    if (!earlier || !key || !data || isCreation(change)) return true;

    const isNew = (name: string) => {
      const last = earlier.findLast((other) => other.data && name in other.data);
      return !last?._isStored || !script.equal(last.data[name], data[name]);
    };
    const names = Object.keys(data).filter((name) => name !== "__metadata");
    const news = names.filter(isNew);
    if (news.length === names.length || (news.length && change.method === "PUT")) return true;

    const units = news.map((name) => this.model.getProperty(`/${key}/${name}/#@vek:unit`));
    const sent = ["__metadata", ...news, ...units];
    this.laundering.end(change);
    change.data = Object.fromEntries(Object.entries(data).filter(([name]) => sent.includes(name)));
    if (news.length) this.laundering.start(change);
    // As it was sent: the service may write it in another way, such as 77 as 77.00, and have been read since.
    const stored = Object.entries(data).filter(([name]) => name !== "__metadata" && !news.includes(name));
    this.model._oHelpers.changes.settle(key, Object.fromEntries(stored));
    this.model.checkDataState();
    return news.length > 0;
  }
}

const addressOf = ({ requestUri }: Request) => requestUri.split("?")[0];

/** Without `$batch` a MERGE travels as a POST. */
const isCreation = ({ method, headers }: Request) => method === "POST" && !headers["x-http-method"];

const isChange = (request: Request) =>
  request.method !== "GET" && (!isCreation(request) || Boolean(request.headers["If-Match"]));

const isRival = (one: Request, other: Request) =>
  one !== other && one.headers["If-Match"] === other.headers["If-Match"] && addressOf(one) === addressOf(other);
