import script from "vek.util.script";
import type { ChangedKeys } from "../../../Model";
import type { Value } from "../../../types";
import headerOf from "../../client/headerOf";
import type { BatchElement, Handle, HeaderMap } from "../../client/records";
import type ODataModel from "../ODataModel";
import type { Entry, GroupQueue, OnError, OnSuccess, Queues, Request, SharedHandle, Travelling } from "./records";

/** Requests wait here, by group, until the running script ends or the application submits their group. */
const queue = {
  _createRequest(
    this: ODataModel,
    url: string,
    method: string,
    given: HeaderMap,
    data?: Value,
    eTag?: string,
    async = true,
  ): Request {
    const headers = { ...given };
    if (eTag && method !== "GET") headers["If-Match"] = eTag;
    if (method !== "GET" && method !== "DELETE" && !headerOf("Content-Type", headers)) {
      headers["Content-Type"] = this.bJSON ? "application/json" : "application/atom+xml";
    }
    if (url.includes("$count")) headers.Accept = "text/plain, */*;q=0.5";
    const isTunnelled = method === "MERGE" && !this.bUseBatch;
    if (isTunnelled) headers["x-http-method"] = method;
    return {
      headers,
      requestUri: url,
      method: isTunnelled ? "POST" : method,
      user: this.sUser,
      password: this.sPassword,
      async,
      ...(data !== undefined && { data }),
      ...(this.bWithCredentials && { withCredentials: true }),
      requestID: this._createRequestID(),
    };
  },

  _createRequestID: (): string => script.uid(),

  _createBatchRequest(this: ODataModel, elements: BatchElement[]): Request {
    const headers = Object.entries(this._getHeaders()).filter(([name]) => name.toLowerCase() !== "content-type");
    return {
      headers: Object.fromEntries(headers),
      requestUri: this._createRequestUrl("/$batch"),
      method: "POST",
      data: { __batchRequests: elements },
      user: this.sUser,
      password: this.sPassword,
      async: true,
      withCredentials: this.bWithCredentials,
    };
  },

  _getQueues(this: ODataModel, groupId?: string): Queues {
    return Object.hasOwn(this.mDeferredGroups, String(groupId)) ? this.mDeferredRequests : this.mRequests;
  },

  /** Has a request built and queued once the metadata is there. The handle can abort it at every stage. */
  _processRequest(this: ODataModel, build: (handle: Handle) => Request | undefined): Handle {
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
      this._processRequestQueueAsync(this.mRequests);
    };

    if (this.bIncludeInCurrentBatch) enqueue();
    else this.oMetadata.loaded().then(enqueue);
    return handle;
  },

  _pushToRequestQueue(
    this: ODataModel,
    queues: Queues,
    groupId: string | undefined,
    changeSetId: string | null | undefined,
    request: Request,
    fnSuccess?: OnSuccess,
    fnError?: OnError,
    requestHandle?: Handle,
  ): void {
    queues[String(groupId)] ??= { map: Object.create(null), requests: [], changes: {} };
    const group = queues[String(groupId)];
    const { key, method, headers, data, requestUri } = request;
    const entryKey = key ?? `${method}:${requestUri}`;
    const queued = group.map[entryKey];
    const caller = { request, fnSuccess, fnError, requestHandle };

    if (queued && key) {
      if (method !== "GET") Object.assign(queued.request, { method, headers, data, requestUri, _aborted: false });
    } else if (queued && method === "GET") {
      queued.parts.push(caller);
    } else {
      const entry: Entry = { request, parts: [caller] };
      group.map[entryKey] = entry;
      if (method === "GET") {
        group.requests.push(entry);
      } else {
        entry.changeSetId = changeSetId ?? undefined;
        group.changes[String(entry.changeSetId)] ??= [];
        group.changes[String(entry.changeSetId)].push(entry);
      }
    }
  },

  /** Takes back the change of an entity that has not left yet. */
  abortInternalRequest(this: ODataModel, key: string, groupId?: string): void {
    for (const queues of [this.mRequests, this.mDeferredRequests]) {
      const entry = queues[String(groupId)]?.map[key];
      if (entry) entry.request._aborted = true;
    }
  },

  _processRequestQueueAsync(this: ODataModel, queues: Queues): void {
    if (this.oRequestTimer || this.bDestroyed) return;
    this.oRequestTimer = setTimeout(() => {
      this.oRequestTimer = undefined;
      this._processRequestQueue(queues);
    });
  },

  /** Sends one group, or all. The callbacks are for each `$batch`; without `$batch` only the callers hear anything. */
  _processRequestQueue(
    this: ODataModel,
    queues: Queues,
    groupId?: string,
    success?: OnSuccess,
    error?: OnError,
  ): Handle | Handle[] {
    const ids = Object.keys(queues).filter((id) => !groupId || id === groupId);
    if (this.bUseBatch && this.bRefreshAfterChange) for (const id of ids) queueRefresh(this, id, queues[id]);

    const handles = ids.flatMap((id) => {
      const { changes, requests } = queues[id];
      delete queues[id];
      const elements = [...Object.values(changes), ...requests];
      return this.bUseBatch ? sendBatch(this, elements, success, error) : elements.flat().flatMap(sendAlone, this);
    });
    this.checkDataState();
    return handles.length === 1 ? handles[0] : handles;
  },

  _collectChangedEntities(this: ODataModel, group: GroupQueue, keys: ChangedKeys, types: ChangedKeys): void {
    for (const { request } of Object.values(group.changes).flat()) {
      if (request._aborted) continue;
      keys[request.key ?? this._getRequestPath(request).split("/")[1]] = true;
      Object.assign(types, request.entityTypes);
    }
  },

  /** Abandons all requests without telling their callers. */
  _dropRequests(this: ODataModel): void {
    clearTimeout(this.oRequestTimer);
    this.mRequests = {};
    this.mDeferredRequests = {};
    for (const handle of this.aPendingRequestHandles.splice(0)) {
      handle.bSuppressErrorHandlerCall = true;
      handle.abort();
    }
  },
};

/** The bindings that a group's changes concern read again in the same `$batch`, after the changes. */
function queueRefresh(model: ODataModel, groupId: string, group: GroupQueue): void {
  const [keys, types] = [{}, {}];
  model._collectChangedEntities(group, keys, types);
  if (script.isEmptyObject(keys)) return;
  model.bIncludeInCurrentBatch = true;
  try {
    model._refresh(false, groupId, keys, types);
  } finally {
    model.bIncludeInCurrentBatch = false;
  }
}

function sendBatch(model: ODataModel, elements: Travelling[], success?: OnSuccess, error?: OnError): Handle[] {
  const shared = createSharedHandle();
  const travelling = elements.flatMap((element): Travelling[] => {
    const entries = [element].flat().filter((entry) => board(model, entry, shared));
    return Array.isArray(element) && entries.length ? [entries] : entries;
  });
  if (!travelling.length) return [];
  const request = model._createBatchRequest(
    travelling.map((element) =>
      Array.isArray(element) ? { __changeRequests: element.map((entry) => entry.request) } : element.request,
    ),
  );
  shared.oRequestHandle = model._submitBatchRequest(request, travelling, success, error);
  return [shared.oRequestHandle];
}

function sendAlone(this: ODataModel, entry: Entry): Handle[] {
  const shared = createSharedHandle();
  if (!board(this, entry, shared)) return [];
  shared.oRequestHandle = this._submitSingleRequest(entry);
  return [shared.oRequestHandle];
}

function createSharedHandle(): SharedHandle {
  return {
    iRelevantRequests: 0,
    abort() {
      if (--this.iRelevantRequests === 0) this.oRequestHandle?.abort();
    },
  };
}

/** Readies an entry for sending; false if all its callers have given up. */
function board(model: ODataModel, entry: Entry, shared: SharedHandle): boolean {
  const { request, parts } = entry;
  entry.parts = parts.filter((caller) => !caller.request._aborted);
  request._iTurn = ++model.iTurn;
  for (const caller of entry.parts) Object.assign(caller.request, { _handle: shared, _iTurn: request._iTurn });
  shared.iRelevantRequests += entry.parts.length;
  for (const caller of parts) if (!entry.parts.includes(caller)) model._processAborted(request, null, caller.fnError);
  if (!entry.parts.length) return false;

  if (request.data?.__metadata?.created) {
    // On a copy: should the request fail, the pending change must still know that it is a creation.
    const { created: _, ...__metadata } = request.data.__metadata;
    request.data = { ...script.deepCopy(request.data), __metadata };
  }
  model._startLaundering(request);
  return true;
}

export default queue;
