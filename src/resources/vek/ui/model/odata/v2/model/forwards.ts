// The names under which the model answers for its helpers.
import forwardsTo from "vek/ui/base/forwardsTo";
import type Helpers from "./Helpers";

const to = <Name extends keyof Helpers>(name: Name) => forwardsTo<Helpers[Name]>("_oHelpers", name);

const methods = {
  _createRequestUrl: to("endpoint")("createUrl"),
  _normalizePath: to("endpoint")("normalizePath"),
  _getHeaders: to("endpoint")("headersWith"),
  _setSessionContextIdHeader: to("endpoint")("takeSessionId"),
  _createRequest: to("endpoint")("createRequest"),
  _createBatchRequest: to("endpoint")("createBatchRequest"),

  getServiceMetadata: to("metadata")("getServiceMetadata"),
  refreshMetadata: to("metadata")("refresh"),
  getMetaModel: to("description")("provideMetaModel"),
  addAnnotationUrl: to("description")("add"),
  _initializeMetadata: to("description")("announce"),

  securityTokenAvailable: to("token")("available"),
  refreshSecurityToken: to("token")("fetch"),
  resetSecurityToken: to("token")("reset"),

  _importData: to("store")("import"),

  getObject: to("assembled")("copyAt"),
  createBindingContext: to("assembled")("contextFor"),
  createCustomParams: to("assembled")("queryOf"),
  _isReloadNeeded: to("assembled")("lacksData"),
  _restoreReferences: to("assembled")("restoreLinks"),

  read: to("operations")("read"),
  create: to("operations")("create"),
  update: to("operations")("update"),
  remove: to("deletions")("remove"),
  callFunction: to("operations")("callFunction"),
  _createFunctionImportParameters: to("operations")("literalsOf"),
  _createPropertyValue: to("operations")("defaultValueOf"),

  hasPendingChanges: to("changes")("exist"),
  _hasUnsentChanges: to("submissions")("hasUnsent"),
  setProperty: to("changes")("edit"),
  createEntry: to("drafts")("create"),
  submitChanges: to("submissions")("submit"),
  resetChanges: to("changes")("reset"),
  _editLater: to("withoutValue")("add"),
  _updateChangedEntities: to("changes")("confirm"),

  setDeferredGroups: to("groups")("defer"),
  setDeferredBatchGroups: to("groups")("defer"),
  setChangeGroups: to("groups")("assign"),
  _resolveGroup: to("groups")("of"),

  increaseLaundering: to("laundering")("increase"),
  decreaseLaundering: to("laundering")("decrease"),

  abortInternalRequest: to("queue")("takeBack"),
  _processRequest: to("queue")("schedule"),
  _pushToRequestQueue: to("queue")("push"),
  _processRequestQueue: to("queue")("send"),
  _processRequestQueueAsync: to("queue")("sendSoon"),
  _collectChangedEntities: to("queue")("collectChanges"),

  _submitSingleRequest: to("delivery")("alone"),
  _submitBatchRequest: to("delivery")("asBatch"),

  _submitRequest: to("transport")("submit"),
  _request: to("transport")("start"),
  _getODataHandler: to("transport")("handlerFor"),

  _processSuccess: to("outcomes")("succeeded"),
  _processError: to("outcomes")("failed"),
  _processAborted: to("outcomes")("aborted"),
  _handleError: to("outcomes")("report"),
  _parseResponse: to("outcomes")("parseMessages"),
  _updateETag: to("outcomes")("takeETag"),
};

interface Owner {
  _oHelpers: Helpers;
}

/** These can be read on the model; only their helpers change them. */
const fields = {
  oServiceData: ({ _oHelpers: { shared } }: Owner) => shared,
  sServiceUrl: ({ _oHelpers: { endpoint } }: Owner) => endpoint.url,
  aUrlParams: ({ _oHelpers: { endpoint } }: Owner) => endpoint.urlParameters,
  oHeaders: ({ _oHelpers: { endpoint } }: Owner) => endpoint.defaultHeaders,
  mCustomHeaders: ({ _oHelpers: { endpoint } }: Owner) => endpoint.customHeaders,
  oMetadata: ({ _oHelpers: { metadata } }: Owner) => metadata,
  oAnnotations: ({ _oHelpers: { description } }: Owner) => description.annotations,
  pAnnotationsLoaded: ({ _oHelpers: { description } }: Owner) => description.annotations.loaded(),
  oMetaModel: ({ _oHelpers: { description } }: Owner) => description.metaModel,
  bMetaModelLoaded: ({ _oHelpers: { description } }: Owner) => description.isMetaModelLoaded,
  pSecurityToken: ({ _oHelpers: { token } }: Owner) => token.promise,
  pReadyForRequest: ({ _oHelpers: { token } }: Owner) => token.ready,
  mChangedEntities: ({ _oHelpers: { changes } }: Owner) => changes.records,
  mChangeGroups: ({ _oHelpers: { groups } }: Owner) => groups.changeGroups,
  mDeferredGroups: ({ _oHelpers: { groups } }: Owner) => groups.deferred,
  mLaunderingState: ({ _oHelpers: { laundering } }: Owner) => laundering.counts,
  mRequests: ({ _oHelpers: { queue } }: Owner) => queue.automatic,
  mDeferredRequests: ({ _oHelpers: { queue } }: Owner) => queue.deferred,
  bIncludeInCurrentBatch: ({ _oHelpers: { queue } }: Owner) => queue.isBoarding,
  aPendingRequestHandles: ({ _oHelpers: { transport } }: Owner) => transport.handles,
  pSequentialRequestCompleted: ({ _oHelpers: { transport } }: Owner) => transport.lineEnded,
};

export type ForwardedFields = { readonly [Name in keyof typeof fields]: ReturnType<(typeof fields)[Name]> };

export default { methods, fields };
