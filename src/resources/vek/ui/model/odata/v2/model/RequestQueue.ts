import script from "vek.util.script";
import type { ChangedKeys } from "../../../Model";
import failures from "../../client/failures";
import type { Answer, Handle } from "../../client/records";
import type Heart from "../../sync/Heart";
import type { Change, Moment } from "../../sync/types";
import type ODataModel from "../ODataModel";
import type Chronicle from "./Chronicle";
import type { Begin } from "./Departure";
import type Endpoint from "./Endpoint";
import type Groups from "./Groups";
import joinAnswers, { type Callbacks } from "./joinAnswers";
import type Laundering from "./Laundering";
import type {
  GroupQueue,
  OnError,
  OnSuccess,
  QueuedRequest,
  Queues,
  Request,
  SharedHandle,
  Travelling,
} from "./records";
import type Saves from "./Saves";

/** Requests wait here, by group, until the running script ends or the application submits their group. */
export default class RequestQueue {
  readonly automatic: Queues = Object.create(null);
  readonly deferred: Queues = Object.create(null);
  private timer?: number;
  private isRefreshing = false;

  constructor(
    private readonly model: ODataModel,
    private readonly endpoint: Endpoint,
    private readonly groups: Groups,
    private readonly laundering: Laundering,
    private readonly saves: Saves,
    private readonly chronicle: Chronicle,
    private readonly heart: Heart,
  ) {}

  private get changes() {
    return this.model._oHelpers.changes;
  }

  /** Whether new requests join the `$batch` that is just leaving. */
  get isBoarding(): boolean {
    return this.isRefreshing;
  }

  queuesOf(groupId?: string): Queues {
    return this.groups.isDeferred(groupId) ? this.deferred : this.automatic;
  }

  /** Has a request built and queued once the metadata is there. The handle can abort it at every stage. */
  schedule(build: (handle: Handle) => Request | undefined): Handle {
    let request: Request | undefined;
    let isAborted = false;
    const handle = {
      abort() {
        isAborted = true;
        if (!request || request._aborted) return;
        request._aborted = true;
        request._handle?.abort();
      },
    };
    const enqueue = () => {
      request = build(handle);
      if (isAborted) handle.abort();
      this.sendSoon(this.automatic);
    };

    if (this.isRefreshing) enqueue();
    else {
      const enqueued = this.model.oMetadata.loaded().then(enqueue);
      if (this.model.oMetadata.isLoaded()) this.saves.follow(enqueued);
    }
    return handle;
  }

  push(
    queues: Queues,
    groupId: string | undefined,
    changeSetId: string | null | undefined,
    request: Request,
    fnSuccess?: OnSuccess,
    fnError?: OnError,
    requestHandle?: Handle,
  ): void {
    const { key, method, headers, data, requestUri } = request;
    const queued = queues[String(groupId)]?.map[entryKeyOf(request)];
    const caller = { request, fnSuccess, fnError, requestHandle };
    if (queued && key) {
      if (method !== "GET") Object.assign(queued.request, { method, headers, data, requestUri, _aborted: false });
    } else if (queued && method === "GET") {
      queued.parts.push(caller);
    } else {
      const changes = method === "GET" ? undefined : [this.follow(request)];
      this.add(queues, [{ request, parts: [caller], groupId, changeSetId: changeSetId ?? undefined, changes }]);
    }
  }

  /** Takes requests into their groups. */
  add(queues: Queues, entries: readonly QueuedRequest[]): void {
    for (const entry of entries) {
      const { request, groupId, changeSetId } = entry;
      queues[String(groupId)] ??= { map: Object.create(null), requests: [], changes: {} };
      const { map, requests, changes } = queues[String(groupId)];
      map[entryKeyOf(request)] = entry;
      if (request.method === "GET") requests.push(entry);
      else {
        changes[String(changeSetId)] ??= [];
        changes[String(changeSetId)].push(entry);
      }
    }
  }

  /** Gives those of the deferred requests, which leave their groups. */
  take(isMeant: (entry: QueuedRequest) => boolean): QueuedRequest[] {
    const all = this.listDeferred();
    const taken = new Set(all.filter(isMeant));
    for (const id in this.deferred) delete this.deferred[id];
    this.add(
      this.deferred,
      all.filter((entry) => !taken.has(entry)),
    );
    return [...taken];
  }

  /** What an application asks for by itself needs its turn, and the ETag that its entity has by then. */
  private follow(request: Request): Change {
    const [key] = this.endpoint.changedBy(request);
    const eTag = this.model._oHelpers.records.eTagOf(key);
    // Nobody else has to do with what is new, or with a call that is about no entity.
    if ((request.entityTypes && !key.includes("/")) || key === request.key)
      return this.heart.call(`${key}#${request.requestID}`);
    return eTag && request.headers["If-Match"] === eTag ? this.heart.act(key) : this.heart.call(key);
  }

  listChanges(): Request[] {
    const groups = [this.automatic, this.deferred].flatMap((queues) => Object.values(queues));
    return groups.flatMap((group) => Object.values(group.changes).flat()).map((entry) => entry.request);
  }

  listDeferred(): QueuedRequest[] {
    return Object.values(this.deferred).flatMap(({ changes, requests }) => [
      ...Object.values(changes).flat(),
      ...requests,
    ]);
  }

  /** Takes back the change of an entity that has not left yet. */
  takeBack(key: string, groupId?: string): void {
    for (const queues of [this.automatic, this.deferred]) {
      const entry = queues[String(groupId)]?.map[key];
      if (entry) entry.request._aborted = true;
    }
  }

  sendSoon(queues: Queues): void {
    if (this.model.bDestroyed) this.flush();
    else
      this.timer ||= setTimeout(() => {
        this.timer = undefined;
        this.send(queues);
      });
  }

  /** For what waits for no save. */
  sendLone(): void {
    this.saves.follow(this.model.oMetadata.loaded().then(() => this.sendSoon(this.automatic)));
  }

  /** For a model that ends: gives up the reads, and sends the changes that wait for nobody. */
  flush(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    for (const { request } of Object.values(this.automatic).flatMap(({ requests }) => requests.flatMap(partsOf))) {
      request._aborted ||= !request._isForSave;
    }
    this.send(this.automatic);
  }

  /** Sends one group, or all. The callbacks are for each `$batch`, or for all requests together. */
  send(queues: Queues, groupId?: string, success?: OnSuccess, error?: OnError): Handle | Handle[] {
    if (queues === this.automatic) this.add(queues, this.changes.listEntries(this.changes.listLone()));
    const ids = Object.keys(queues).filter((id) => (groupId ? id === groupId : !this.groups.isReserved(id)));
    const handles = this.leave(queues, ids, success, error);
    return handles.length === 1 ? handles[0] : handles;
  }

  /** @param askedAt When the user has decided on it. */
  leave(queues: Queues, ids: string[], success?: OnSuccess, error?: OnError, askedAt?: Moment): Handle[] {
    const handles = ids.flatMap((id) => {
      const group = queues[id];
      delete queues[id];
      const callbacks = { success, error };
      return this.model.bUseBatch
        ? this.leaveTogether(id, group, callbacks, askedAt)
        : this.leaveAlone(group, callbacks, askedAt);
    });
    this.model.checkDataState();
    return handles;
  }

  private leaveTogether(id: string, group: GroupQueue, callbacks: Callbacks, askedAt?: Moment): Handle[] {
    const { requests } = group;
    const sets = Object.values(group.changes);
    const begin: Begin = (own, { success, error }) => {
      if (this.model.bRefreshAfterChange)
        this.addRefresh(id, { ...group, changes: Object.fromEntries(Object.entries(own)) });
      return this.sendBatch([...own, ...requests.splice(0)], success, error);
    };
    if (!sets.length) return begin([], callbacks);
    const departure = this.model._oHelpers.sending.depart(sets, begin, callbacks, askedAt);
    // The changes may wait for what an earlier save has to read.
    const awaited = requests.filter(({ request }) => request._isForSave);
    for (const read of awaited) requests.splice(requests.indexOf(read), 1);
    return [departure, ...(awaited.length ? this.sendBatch(awaited) : [])];
  }

  private leaveAlone(group: GroupQueue, callbacks: Callbacks, askedAt?: Moment): Handle[] {
    const changes = Object.values(group.changes).flat();
    const begin: Begin = (own, tell) => own.flat().flatMap((entry) => this.sendAlone(entry, tell));
    const apart = changes.map((entry) => [entry]);
    const departures = apart.length ? [this.model._oHelpers.sending.depart(apart, begin, callbacks, askedAt)] : [];
    const answers = joinAnswers(callbacks);
    const reads = group.requests.flatMap((entry) => this.sendAlone(entry, answers));
    if (!apart.length && reads.length)
      Promise.all(reads.map(({ completed }) => completed)).then(() => answers.tell(answers.refusals[0]));
    return [...departures, ...reads];
  }

  /** The bindings that a group's changes concern read again in the same `$batch`, after the changes. */
  private addRefresh(groupId: string, group: GroupQueue): void {
    const [keys, types] = [{}, {}];
    this.collectChanges(group, keys, types);
    if (script.isEmptyObject(keys)) return;
    const queues = this.queuesOf(groupId);
    const { [groupId]: later } = queues;
    queues[groupId] = group;
    this.isRefreshing = true;
    try {
      this.model._refresh(false, groupId, keys, types);
    } finally {
      this.isRefreshing = false;
      if (later) queues[groupId] = later;
      else delete queues[groupId];
    }
  }

  collectChanges(group: GroupQueue, keys: ChangedKeys, types: ChangedKeys): void {
    for (const { request } of Object.values(group.changes).flat()) {
      if (request._aborted) continue;
      const [key, ...owners] = this.endpoint.changedBy(request);
      keys[key] = request;
      for (const owner of owners) keys[owner] ??= true;
      Object.assign(types, request.entityTypes);
    }
  }

  keyOf(request: Request): string {
    return request.key ?? this.endpoint.pathOf(request).split("/")[1];
  }

  private sendBatch(elements: Travelling[], success?: OnSuccess, error?: OnError): Handle[] {
    const shared = this.createSharedHandle();
    const travelling = elements.flatMap((element): Travelling[] => {
      const entries = [element].flat().filter((entry) => this.board(entry, shared));
      return Array.isArray(element) && entries.length ? [entries] : entries;
    });
    if (!travelling.length) return [];
    for (const element of travelling) if (Array.isArray(element)) nameEach(element.map((entry) => entry.request));
    const request = this.endpoint.createBatchRequest(
      travelling.map((element) =>
        Array.isArray(element) ? { __changeRequests: element.map((entry) => entry.request) } : element.request,
      ),
    );
    shared.oRequestHandle = this.model._submitBatchRequest(request, travelling, success, error);
    return [shared.oRequestHandle];
  }

  private sendAlone(entry: QueuedRequest, { success, error }: Callbacks = {}): Handle[] {
    const shared = this.createSharedHandle();
    if (!this.board(entry, shared)) return [];
    const handle: Handle = this.model._submitSingleRequest(entry);
    shared.oRequestHandle = handle;
    handle.completed?.then(() => {
      const answer = entry.response as Answer;
      if (failures.isFailure(answer)) error?.(failures.toError(answer));
      else success?.({ __batchResponses: [answer] }, answer);
    });
    return [handle];
  }

  private createSharedHandle(): SharedHandle {
    return {
      journey: this.chronicle.depart(),
      iRelevantRequests: 0,
      abort() {
        if (--this.iRelevantRequests === 0) this.oRequestHandle?.abort();
      },
    };
  }

  /** Readies an entry for sending; false if all its callers have given up. */
  private board(entry: QueuedRequest, shared: SharedHandle): boolean {
    const { request, parts } = entry;
    entry.parts = parts.filter((caller) => !caller.request._aborted);
    const { journey } = shared;
    request._journey = journey;
    for (const caller of entry.parts) Object.assign(caller.request, { _handle: shared, _journey: journey });
    shared.iRelevantRequests += entry.parts.length;
    for (const caller of parts) {
      if (!entry.parts.includes(caller)) this.model._processAborted(request, null, caller.fnError);
    }
    if (!entry.parts.length) return false;

    if (request.data?.__metadata?.created) {
      // On a copy: should the request fail, the pending change must still know that it is a creation.
      const { created: _, ...__metadata } = request.data.__metadata;
      request.data = { ...script.deepCopy(request.data), __metadata };
    }
    this.laundering.start(request);
    return true;
  }

  /** Abandons all requests without telling their callers. */
  destroy(): void {
    for (const queues of [this.automatic, this.deferred]) for (const id in queues) delete queues[id];
  }
}

/**
 * The requests of a change set have names: by these the service tells which one it has refused, and what is created below a
 * new entity, such as an order's first item, tells where it belongs.
 */
function nameEach(requests: Request[]): void {
  for (const request of requests) Object.assign(request, { contentId: undefined, referringUri: undefined });
  if (requests.length < 2) return;
  for (const [index, request] of requests.entries()) {
    request._changeSet = requests;
    request.contentId = String(index + 1);
    if (!request.key || request.method !== "POST") continue;
    const start = `${request.key}/`;
    for (const below of requests.slice(index + 1)) {
      if (below.requestUri.startsWith(start))
        below.referringUri = `$${request.contentId}/${below.requestUri.slice(start.length)}`;
    }
  }
}

const partsOf = ({ parts }: QueuedRequest) => parts;

/** Reads of the same address share an answer. */
const entryKeyOf = ({ key, method, requestUri }: Request): string => key ?? `${method}:${requestUri}`;
