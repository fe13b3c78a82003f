// What the model's helpers do for it, by the names that apps know.
import forwardsTo from "vek/ui/base/forwardsTo";
import type Helpers from "./Helpers";

const to = <Name extends keyof Helpers>(helper: Name) => forwardsTo<Helpers[Name]>("_oHelpers", helper);

const all = <Name extends keyof Helpers, Method extends keyof Helpers[Name]>(
  helper: Name,
  ...names: Method[]
): Pick<Helpers[Name], Method> => {
  const forward = to(helper) as (name: unknown) => unknown;
  return Object.fromEntries(names.map((name) => [name, forward(name)])) as Pick<Helpers[Name], Method>;
};

const methods = {
  ...all("endpoint", "_createRequestUrl", "_normalizePath", "_getHeaders", "_setSessionContextIdHeader"),
  ...all("endpoint", "_createRequest", "_createBatchRequest"),
  ...all("description", "getMetaModel", "addAnnotationUrl", "_initializeMetadata"),
  ...all("metadata", "getServiceMetadata"),
  refreshMetadata: to("metadata")("refresh"),
  ...all("token", "securityTokenAvailable", "refreshSecurityToken", "resetSecurityToken"),
  ...all("store", "_importData"),
  ...all("assembled", "getObject", "_restoreReferences", "createCustomParams"),
  ...all("assembled", "createBindingContext", "_isReloadNeeded"),
  ...all("operations", "read", "create", "createEntry", "update", "callFunction"),
  ...all("operations", "_createFunctionImportParameters", "_createPropertyValue"),
  ...all("deletions", "remove"),
  ...all("changes", "hasPendingChanges", "setProperty", "resetChanges", "_updateChangedEntities"),
  ...all("submissions", "submitChanges", "_hasUnsentChanges"),
  ...all("withoutValue", "_editLater"),
  ...all("groups", "setDeferredGroups", "setChangeGroups", "_resolveGroup"),
  // Older names.
  setDeferredBatchGroups: to("groups")("setDeferredGroups"),
  setChangeBatchGroups: to("groups")("setChangeGroups"),
  ...all("laundering", "increaseLaundering", "decreaseLaundering"),
  ...all("queue", "_processRequest", "_pushToRequestQueue", "_processRequestQueue", "_processRequestQueueAsync"),
  ...all("queue", "_collectChangedEntities", "abortInternalRequest"),
  ...all("delivery", "_submitSingleRequest", "_submitBatchRequest"),
  ...all("transport", "_submitRequest", "_request", "_getODataHandler"),
  _processSuccess: to("outcomes")("succeeded"),
  _processError: to("outcomes")("failed"),
  _processAborted: to("outcomes")("aborted"),
  ...all("outcomes", "_handleError", "_parseResponse", "_updateETag"),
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
  bIncludeInCurrentBatch: ({ _oHelpers: { queue } }: Owner) => !!queue.boarding,
  aPendingRequestHandles: ({ _oHelpers: { transport } }: Owner) => transport.handles,
  pSequentialRequestCompleted: ({ _oHelpers: { transport } }: Owner) => transport.lineEnded,
};

export type ForwardedFields = { readonly [Name in keyof typeof fields]: ReturnType<(typeof fields)[Name]> };

export default { methods, fields };
