// The names under which the model answers for its helpers.
import type { Value } from "../../../types";
import type Helpers from "./Helpers";

const methods = {
  ...methodsOf("endpoint", {
    _createRequestUrl: "createUrl",
    _normalizePath: "normalizePath",
    _getHeaders: "headersWith",
    _setSessionContextIdHeader: "takeSessionId",
    _createRequest: "createRequest",
    _createBatchRequest: "createBatchRequest",
  }),
  ...methodsOf("description", {
    getServiceMetadata: "document",
    refreshMetadata: "refresh",
    getMetaModel: "provideMetaModel",
    addAnnotationUrl: "add",
    _initializeMetadata: "announce",
  }),
  ...methodsOf("token", {
    securityTokenAvailable: "available",
    refreshSecurityToken: "fetch",
    resetSecurityToken: "reset",
  }),
  ...methodsOf("store", {
    _importData: "import",
  }),
  ...methodsOf("selection", {
    getObject: "copyAt",
    createBindingContext: "contextFor",
    createCustomParams: "queryOf",
    _isReloadNeeded: "lacksData",
    _restoreReferences: "restoreLinks",
  }),
  ...methodsOf("operations", {
    read: "read",
    create: "create",
    update: "update",
    remove: "remove",
    callFunction: "callFunction",
    _createFunctionImportParameters: "literalsOf",
    _createPropertyValue: "defaultValueOf",
  }),
  ...methodsOf("changes", {
    hasPendingChanges: "exist",
    setProperty: "edit",
    createEntry: "draft",
    submitChanges: "submit",
    resetChanges: "reset",
    _updateChangedEntities: "confirm",
  }),
  ...methodsOf("groups", {
    setDeferredGroups: "defer",
    setDeferredBatchGroups: "defer",
    setChangeGroups: "assign",
    _resolveGroup: "of",
  }),
  ...methodsOf("laundering", {
    increaseLaundering: "increase",
    decreaseLaundering: "decrease",
  }),
  ...methodsOf("queue", {
    abortInternalRequest: "takeBack",
    _processRequest: "schedule",
    _pushToRequestQueue: "push",
    _processRequestQueue: "send",
    _processRequestQueueAsync: "sendSoon",
    _collectChangedEntities: "collectChanges",
  }),
  ...methodsOf("delivery", {
    _submitSingleRequest: "alone",
    _submitBatchRequest: "asBatch",
  }),
  ...methodsOf("transport", {
    _submitRequest: "submit",
    _request: "start",
    _getODataHandler: "handlerFor",
  }),
  ...methodsOf("outcomes", {
    _processSuccess: "succeeded",
    _processError: "failed",
    _processAborted: "aborted",
    _handleError: "report",
    _parseResponse: "parseMessages",
    _updateETag: "takeETag",
  }),
};

/** These can be read on the model; only their helpers change them. */
const fields = {
  oServiceData: (helpers: Helpers) => helpers.shared,
  sServiceUrl: ({ endpoint }: Helpers) => endpoint.url,
  aUrlParams: ({ endpoint }: Helpers) => endpoint.urlParameters,
  oHeaders: ({ endpoint }: Helpers) => endpoint.defaultHeaders,
  mCustomHeaders: ({ endpoint }: Helpers) => endpoint.customHeaders,
  oMetadata: ({ description }: Helpers) => description.metadata,
  oAnnotations: ({ description }: Helpers) => description.annotations,
  pAnnotationsLoaded: ({ description }: Helpers) => description.annotationsLoaded,
  oMetaModel: ({ description }: Helpers) => description.metaModel,
  bMetaModelLoaded: ({ description }: Helpers) => description.isMetaModelLoaded,
  pSecurityToken: ({ token }: Helpers) => token.promise,
  pReadyForRequest: ({ token }: Helpers) => token.ready,
  mChangedEntities: ({ changes }: Helpers) => changes.records,
  mChangeGroups: ({ groups }: Helpers) => groups.changeGroups,
  mDeferredGroups: ({ groups }: Helpers) => groups.deferred,
  mLaunderingState: ({ laundering }: Helpers) => laundering.counts,
  mRequests: ({ queue }: Helpers) => queue.automatic,
  mDeferredRequests: ({ queue }: Helpers) => queue.deferred,
  bIncludeInCurrentBatch: ({ queue }: Helpers) => queue.isBoarding,
  aPendingRequestHandles: ({ transport }: Helpers) => transport.handles,
  pSequentialRequestCompleted: ({ transport }: Helpers) => transport.lineEnded,
};

export type ForwardedFields = { readonly [Name in keyof typeof fields]: ReturnType<(typeof fields)[Name]> };

interface Owner {
  _oHelpers: Helpers;
}

/** @param names For each method of the model, the helper's. */
function methodsOf<Helper extends keyof Helpers, const Names extends Record<string, keyof Helpers[Helper]>>(
  helper: Helper,
  names: Names,
) {
  const forward = (target: PropertyKey) =>
    function (this: Owner, ...args: unknown[]) {
      return (this._oHelpers[helper] as Value)[target](...args);
    };
  const entries = Object.entries(names).map(([name, target]) => [name, forward(target)]);
  return Object.fromEntries(entries) as { -readonly [Name in keyof Names]: Helpers[Helper][Names[Name]] };
}

function defineFields(prototype: object): void {
  for (const [name, read] of Object.entries(fields)) {
    Object.defineProperty(prototype, name, {
      get(this: Owner) {
        return this._oHelpers && read(this._oHelpers);
      },
    });
  }
}

export default { methods, defineFields };
