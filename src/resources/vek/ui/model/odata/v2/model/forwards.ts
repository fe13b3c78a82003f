// The names under which the model answers for its helpers.
import forwardsTo from "vek/ui/base/forwardsTo";
import type Helpers from "./Helpers";

const to = <Name extends keyof Helpers>(name: Name) => forwardsTo<Helpers[Name]>("_oHelpers", name);
const toEndpoint = to("endpoint");
const toDescription = to("description");
const toToken = to("token");
const toStore = to("store");
const toAssembled = to("assembled");
const toOperations = to("operations");
const toDeletions = to("deletions");
const toChanges = to("changes");
const toDrafts = to("drafts");
const toSubmissions = to("submissions");
const toGroups = to("groups");
const toLaundering = to("laundering");
const toQueue = to("queue");
const toDelivery = to("delivery");
const toTransport = to("transport");
const toOutcomes = to("outcomes");

const methods = {
  _createRequestUrl: toEndpoint("createUrl"),
  _normalizePath: toEndpoint("normalizePath"),
  _getHeaders: toEndpoint("headersWith"),
  _setSessionContextIdHeader: toEndpoint("takeSessionId"),
  _createRequest: toEndpoint("createRequest"),
  _createBatchRequest: toEndpoint("createBatchRequest"),

  getServiceMetadata: toDescription("document"),
  refreshMetadata: toDescription("refresh"),
  getMetaModel: toDescription("provideMetaModel"),
  addAnnotationUrl: toDescription("add"),
  _initializeMetadata: toDescription("announce"),

  securityTokenAvailable: toToken("available"),
  refreshSecurityToken: toToken("fetch"),
  resetSecurityToken: toToken("reset"),

  _importData: toStore("import"),

  getObject: toAssembled("copyAt"),
  createBindingContext: toAssembled("contextFor"),
  createCustomParams: toAssembled("queryOf"),
  _isReloadNeeded: toAssembled("lacksData"),
  _restoreReferences: toAssembled("restoreLinks"),

  read: toOperations("read"),
  create: toOperations("create"),
  update: toOperations("update"),
  remove: toDeletions("remove"),
  callFunction: toOperations("callFunction"),
  _createFunctionImportParameters: toOperations("literalsOf"),
  _createPropertyValue: toOperations("defaultValueOf"),

  _goOnWithEdits: toChanges("goOn"),
  _keepETag: toChanges("keepETag"),
  _releaseETag: toChanges("releaseETag"),
  hasPendingChanges: toChanges("exist"),
  _hasUnsentChanges: toSubmissions("hasUnsent"),
  setProperty: toChanges("edit"),
  createEntry: toDrafts("create"),
  submitChanges: toSubmissions("submit"),
  resetChanges: toChanges("reset"),
  _editLater: to("withoutValue")("add"),
  _updateChangedEntities: toChanges("confirm"),

  setDeferredGroups: toGroups("defer"),
  setDeferredBatchGroups: toGroups("defer"),
  setChangeGroups: toGroups("assign"),
  _reserveGroup: toGroups("reserve"),
  _resolveGroup: toGroups("of"),

  increaseLaundering: toLaundering("increase"),
  decreaseLaundering: toLaundering("decrease"),

  abortInternalRequest: toQueue("takeBack"),
  _processRequest: toQueue("schedule"),
  _pushToRequestQueue: toQueue("push"),
  _processRequestQueue: toQueue("send"),
  _processRequestQueueAsync: toQueue("sendSoon"),
  _collectChangedEntities: toQueue("collectChanges"),

  _submitSingleRequest: toDelivery("alone"),
  _submitBatchRequest: toDelivery("asBatch"),

  _submitRequest: toTransport("submit"),
  _request: toTransport("start"),
  _getODataHandler: toTransport("handlerFor"),

  _processSuccess: toOutcomes("succeeded"),
  _processError: toOutcomes("failed"),
  _processAborted: toOutcomes("aborted"),
  _handleError: toOutcomes("report"),
  _parseResponse: toOutcomes("parseMessages"),
  _updateETag: toOutcomes("takeETag"),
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
