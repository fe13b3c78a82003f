import script from "vek.util.script";
import type { ChangedKeys } from "../../../Model";
import sentChanges from "../../../sentChanges";
import type { Handle } from "../../client/records";
import type { Change } from "../../sync/types";
import type { Begin, Terms } from "./Departure";
import Helper from "./Helper";
import type { GroupQueue, OnError, OnSuccess, QueuedRequest, Queues, Request } from "./records";

/** Requests wait here, by group, until the running script ends or the application submits their group. */
export default class RequestQueue extends Helper {
  readonly automatic: Queues = Object.create(null);
  readonly deferred: Queues = Object.create(null);
  private timer?: number;
  /** The group that is just leaving. New reads join its `$batch`. */
  boarding?: Queues;

  queuesOf(groupId: string | undefined, method: string): Queues {
    if (method === "GET" && this.boarding?.[String(groupId)]) return this.boarding;
    return this.helpers.groups.isDeferred(groupId) ? this.deferred : this.automatic;
  }

  /** Has a request built and queued once the metadata is there. The handle can abort it at every stage. */
  _processRequest(build: (handle: Handle) => Request | undefined): Handle {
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
      this._processRequestQueueAsync(this.automatic);
    };

    if (this.boarding) enqueue();
    else {
      const enqueued = this.model.oMetadata.loaded().then(enqueue);
      if (this.model.oMetadata.isLoaded()) sentChanges.follow(enqueued, this.model);
    }
    return handle;
  }

  _pushToRequestQueue(
    queues: Queues,
    groupId: string | undefined,
    changeSetId: string | null | undefined,
    request: Request,
    fnSuccess?: OnSuccess,
    fnError?: OnError,
    requestHandle?: Handle,
  ): void {
    const isRead = request.method === "GET";
    const queued = queues[String(groupId)]?.map[entryKeyOf(request)];
    const caller = { request, fnSuccess, fnError, requestHandle };
    if (queued && isRead) {
      queued.parts.push(caller);
      // A save may wait for this answer, and then it can't leave behind that.
      queued.request._isForSave ||= request._isForSave;
    } else {
      const changes = isRead ? undefined : [this.follow(request)];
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
    const left = all.filter((entry) => !isMeant(entry));
    this.fill(this.deferred, left);
    return all.filter((entry) => !left.includes(entry));
  }

  private fill(queues: Queues, entries: readonly QueuedRequest[]): void {
    for (const id in queues) delete queues[id];
    this.add(queues, entries);
  }

  /** What an application asks for by itself needs its turn, and the ETag that its entity has by then. */
  private follow(request: Request): Change {
    const [key] = this.endpoint.changedBy(request);
    const eTag = this.helpers.records.eTagOf(key);
    // Nobody else has to do with what is new, or with a call that is about no entity. A draft leaves with its save alone.
    if ((request.entityTypes && !key.includes("/")) || key === request.key || this.store.creationOf(key))
      return this.heart.act(`${key}#${request.requestID}`, undefined, false);
    const given: string | undefined = request.headers["If-Match"];
    return this.heart.act(key, undefined, !!eTag && !!given && this.heart.readings.isOwn(key, given));
  }

  listDeferred(): QueuedRequest[] {
    return listAll(this.deferred);
  }

  /** Takes back the change of an entity that has not left yet. */
  abortInternalRequest(key: string, groupId?: string): void {
    for (const queues of [this.automatic, this.deferred]) {
      const entry = queues[String(groupId)]?.map[key];
      if (entry) entry.request._aborted = true;
    }
  }

  _processRequestQueueAsync(queues: Queues): void {
    if (this.model.bDestroyed) this.flush();
    else
      this.timer ||= setTimeout(() => {
        this.timer = undefined;
        this._processRequestQueue(queues);
      });
  }

  /** For what waits for no save. */
  sendLone(): void {
    sentChanges.follow(
      this.model.oMetadata.loaded().then(() => this._processRequestQueueAsync(this.automatic)),
      this.model,
    );
  }

  /** For a model that ends: sends the changes that wait for nobody. */
  flush(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    this._processRequestQueue(this.automatic);
  }

  /** Sends one group, or all. The callbacks are for each `$batch`, or for all requests together. */
  _processRequestQueue(queues: Queues, groupId?: string, success?: OnSuccess, error?: OnError): Handle | Handle[] {
    if (queues === this.automatic) this.addLone();
    const ids = Object.keys(queues).filter((id) => !groupId || id === groupId);
    const handles = this.leave(queues, ids, { success, error });
    return handles.length === 1 ? handles[0] : handles;
  }

  /** What waits for no save leaves behind the calls, which are in the queue already. */
  private addLone(): void {
    const lone = this.heart.saves.listLone().flat();
    const all = listAll(this.automatic);
    for (const entry of this.helpers.changes.listEntries(lone.filter(({ what }) => what !== "call"))) {
      const [{ what, madeAt }] = entry.changes as Change[];
      // Who deletes a record may create one with its key at once.
      const next = what === "deletion" ? all.findIndex(({ request }) => Number(request._createdAt) > madeAt) : -1;
      all.splice(next < 0 ? all.length : next, 0, entry);
    }
    this.fill(this.automatic, all);
  }

  leave(queues: Queues, ids: string[], terms: Terms): Handle[] {
    const handles = ids.flatMap((id) => {
      const group = queues[id];
      delete queues[id];
      return this.depart(id, group, terms);
    });
    this.model.checkDataState();
    return handles;
  }

  /** The reads leave behind the first changes. */
  private depart(id: string, { changes, requests, map }: GroupQueue, terms: Terms): Handle[] {
    const { delivery, model, sending } = this.helpers;
    const sets = Object.values(changes);
    const begin: Begin = (own, tell) => {
      if (model.bUseBatch && model.bRefreshAfterChange) this.refreshAfter(own.flat(), id, { map, requests, changes });
      return delivery.send([...own, ...requests.splice(0)], tell);
    };
    const apart = model.bUseBatch ? sets : sets.flat().map((entry) => [entry]);
    const departure = sending.depart(apart, begin, terms);
    // The changes may wait for what an earlier save has to read.
    const awaited = requests.filter(({ request }) => request._isForSave);
    for (const read of awaited) requests.splice(requests.indexOf(read), 1);
    return [departure, ...delivery.send(awaited)];
  }

  /**
   * Has the bindings that the changes concern read again.
   * @param boarding The group with which the changes leave. So what is read travels in the same `$batch`, after them.
   */
  private refreshAfter(all: QueuedRequest[], groupId: string, boarding: GroupQueue): void {
    const [keys, types] = [{}, {}];
    this._collectChangedEntities({ changes: { all } }, keys, types);
    if (script.isEmptyObject(keys)) return;
    this.boarding = { [groupId]: boarding };
    try {
      this.model._refresh(false, groupId, keys, types);
    } finally {
      this.boarding = undefined;
    }
  }

  _collectChangedEntities({ changes }: Pick<GroupQueue, "changes">, keys: ChangedKeys, types: ChangedKeys): void {
    for (const { request } of Object.values(changes).flat()) {
      if (request._aborted) continue;
      const [key, ...owners] = this.endpoint.changedBy(request);
      keys[key] = request;
      for (const owner of owners) keys[owner] ??= true;
      Object.assign(types, request.entityTypes);
    }
  }

  /** Abandons all requests without telling their callers. */
  destroy(): void {
    for (const queues of [this.automatic, this.deferred]) for (const id in queues) delete queues[id];
  }
}

const listAll = (queues: Queues): QueuedRequest[] =>
  Object.values(queues).flatMap(({ changes, requests }) => [...Object.values(changes).flat(), ...requests]);

/** Reads of the same address share an answer. */
const entryKeyOf = ({ key, method, requestUri }: Request): string => key ?? `${method}:${requestUri}`;
