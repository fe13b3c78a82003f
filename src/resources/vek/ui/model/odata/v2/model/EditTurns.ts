import script from "vek.util.script";
import type ODataModel from "../ODataModel";
import type Endpoint from "./Endpoint";
import type Laundering from "./Laundering";
import type { Journey, QueuedRequest, Request } from "./records";
import seenETagOf from "./seenETagOf";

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
    const changes = (parts?.flatMap((part) => part.__changeRequests ?? []) ?? [request]).filter(isNoRead);
    const others = [...this.unanswered.keys()];
    for (const change of changes) {
      const earlier = others.filter((other) => isSameChange(other, change));
      if (earlier.length) this.earlier.set(change, earlier);
      this.unanswered.set(change, ended);
      ended.then(() => this.unanswered.delete(change));
    }
    const rivals = others.filter((other) => changes.some((change) => this.areActionAndChange(change, other)));
    const owners = this.ownersChangedIn(others, changes);
    const awaited = new Set([...owners, ...rivals, ...changes.flatMap((change) => this.earlier.get(change) ?? [])]);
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

  /** An order's change that is on its way goes with an ETag that one of its items would make an old one. */
  private ownersChangedIn(others: Request[], changes: Request[]): Request[] {
    const owners = new Set(others.length ? changes.flatMap((change) => this.endpoint.changedBy(change).slice(1)) : []);
    const isOwner = (other: Request) => owners.has(other.key ?? this.endpoint.changedBy(other)[0]);
    return owners.size ? others.filter((other) => other.headers["If-Match"] && isOwner(other)) : [];
  }

  /** Whether one of them is an action, and the other one changes its entity, or what belongs to that. */
  private areActionAndChange(one: Request, other: Request): boolean {
    // A function that creates an entity names none that we know.
    if (![one, other].some((request) => this.model.oData[this.endpoint.calledBy(request) ?? ""])) return false;
    const [keys, otherKeys] = [one, other].map((request) => this.endpoint.changedBy(request));
    return keys.includes(otherKeys[0]) || otherKeys.includes(keys[0]);
  }

  /**
   * For saves of these entities: the ends of their deletions and actions, and of all changes of what belongs to them. An order
   * gets another ETag by those of its items.
   */
  rivalsOf(keys: string[]): Promise<void>[] {
    return [...this.unanswered].flatMap(([request, end]) => {
      const [key, ...owners] = this.endpoint.changedBy(request);
      const isOther = request.method === "DELETE" || this.endpoint.calledBy(request) !== undefined;
      return (isOther && keys.includes(key)) || owners.some((owner) => keys.includes(owner)) ? end : [];
    });
  }

  /** The entities whose changes are under way. */
  get changedKeys(): string[] {
    return [...this.unanswered.keys()].flatMap((request) => this.endpoint.changedBy(request));
  }

  /** The unanswered deletion of an entity that had left before. */
  deletionBefore({ left }: Journey, key: string): Request | undefined {
    const deletions = [...this.unanswered.keys()].filter(({ method }) => method === "DELETE");
    return deletions.find(
      (request) => (request._journey?.left ?? left) < left && this.endpoint.pathOf(request) === `/${key}`,
    );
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

const isNoRead = ({ method }: Request) => method !== "GET";

/** What an application creates by itself has an ETag only if it is none. */
const isNew = (request: Request) => isCreation(request) && !request.headers["If-Match"];

const isSameChange = (one: Request, other: Request) =>
  !isNew(one) && !isNew(other) && addressOf(one) === addressOf(other);

const isRival = (one: Request, other: Request) =>
  one !== other && seenETagOf(one) === seenETagOf(other) && addressOf(one) === addressOf(other);
