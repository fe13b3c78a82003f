import log from "vek.util.log";
import script from "vek.util.script";
import type Context from "../../../Context";
import type { ChangedKeys } from "../../../Model";
import type { Value } from "../../../types";
import failures from "../../client/failures";
import headerOf from "../../client/headerOf";
import type { Answer, Failure, RequestError } from "../../client/records";
import type ODataModel from "../ODataModel";
import type { OnError, OnSuccess, Request, Response, Travelling } from "./records";

/** What follows from the end of a request: for the store, for the caller, for the listeners. */
const outcomes = {
  /** Notes in the three maps what was read, changed and created. False if the answer lacks the data that it promises. */
  _processSuccess(
    this: ODataModel,
    request: Request,
    response: Response,
    success: OnSuccess | undefined,
    read: ChangedKeys,
    changed: ChangedKeys,
    createdTypes: ChangedKeys,
    isBatch?: boolean,
    elements?: Travelling[],
  ): boolean {
    let { data } = response;
    if (!isBatch) {
      const hasContent = Number(response.statusCode) !== 204;
      this._endLaundering(request);
      if (hasContent && data === undefined) {
        reportNoData(this, request, response);
        return false;
      }
      if (data?.results && !Array.isArray(data.results) && !data.__metadata?.uri) data = data.results;
      const [ownRead, ownChanged]: ChangedKeys[] = [{}, {}];
      if (data && typeof data === "object" && !response._imported) {
        response._imported = true;
        response._iTurn = request._iTurn;
        linkResult(this, request, this._importData(data, ownRead, response));
      }
      if (!hasContent || request.method === "DELETE") confirmChange(this, request, ownChanged);
      if (hasContent && request.method === "POST" && !request.headers["x-http-method"]) {
        const type = this.oMetadata._getEntityTypeByPath(this._getRequestPath(request));
        if (type) createdTypes[type.entityType] = true;
      }
      confirmCreation(this, request, this._getKey(data));
      this._parseResponse(response, request, ownRead, ownChanged);
      Object.assign(read, ownRead);
      Object.assign(changed, ownChanged);
      this._updateETag(request, response);
    }
    success?.(data, response);
    this._fireCompleted(this._createEventInfo(request, response, elements), isBatch);
    return true;
  },

  _processError(
    this: ODataModel,
    request: Request,
    failure: Failure,
    error?: OnError,
    isBatch?: boolean,
    elements?: Travelling[],
  ): void {
    this._endLaundering(request);
    const parameters = this._handleError(failure, request);
    error?.(parameters);
    const info = this._createEventInfo(request, failure, elements);
    this._fireCompleted(info, isBatch);
    if (!isBatch) this.fireRequestFailed(info);
  },

  /** Without an answer the request was never sent, and no event tells of its end. */
  _processAborted(
    this: ODataModel,
    request: Request,
    answer?: Answer | null,
    error?: OnError,
    isBatch?: boolean,
    elements?: Travelling[],
  ): void {
    this._endLaundering(request);
    error?.(failures.abortError());
    if (answer) this._fireCompleted(this._createEventInfo(request, failures.abortError(), elements), isBatch);
  },

  _handleError(this: ODataModel, failure: Failure, request: Request): RequestError {
    const { message, response } = failure;
    if (response) this._parseResponse(response, request);
    if (this._isTokenRefused(failure)) this.resetSecurityToken();
    const details = response ? `${response.statusCode},${response.statusText},${response.body}` : "";
    log.fatal(`The following problem occurred: ${message}${details}`);
    return failures.toError(failure);
  },

  _parseResponse(
    this: ODataModel,
    response: Response,
    request: Request,
    read?: ChangedKeys,
    changed?: ChangedKeys,
  ): void {
    this.oMessageParser?.parse(response, request, read, changed);
  },

  _updateETag(this: ODataModel, request: Request, response: Response): void {
    const etag = headerOf("ETag", response.headers);
    const key = etag && (this._getKey(response.data) ?? this._getRequestPath(request).split("/")[1]);
    if (!key) return;
    this._passOnETag(request, etag);
    for (const record of [this.oData[key], this.mChangedEntities[key]]) {
      if (record?.__metadata) record.__metadata.etag = etag;
    }
  },

  /** The path that a request addresses, canonical as far as the store knows the way. */
  _getRequestPath(this: ODataModel, { requestUri }: Request): string {
    const isAbsolute = requestUri.startsWith(`${this.sServiceUrl}/`);
    const path = this._normalizePath(isAbsolute ? requestUri.slice(this.sServiceUrl.length) : requestUri);
    return this.resolve(path, undefined, true) ?? path;
  },
};

function reportNoData(model: ODataModel, request: Request, response: Response): void {
  const url = response.requestUri ?? request.requestUri;
  const acceptHeaders = model.oHeaders.Accept;
  model._parseResponse(response, request);
  log.fatal(`${model} - No data was retrieved by service: '${url}'`);
  model.fireRequestCompleted({
    url,
    type: "GET",
    async: response.async,
    info: `Accept headers:${acceptHeaders}`,
    infoObject: { acceptHeaders },
    success: false,
  });
}

/** Lets the record of a function call point at what the function gave. */
function linkResult(model: ODataModel, { key }: Request, imported: Value): void {
  const call = key && model.oData[key];
  if (!call?.$result || !call.__metadata.created?.functionImport) return;
  const keys = [imported ?? []].flat();
  call.$result = call.$result.__list ? { __list: keys } : { __ref: keys.at(-1) ?? null };
}

/** The service has taken a change as it was sent. */
function confirmChange(model: ODataModel, request: Request, changed: ChangedKeys): void {
  const [, key, ...below] = model._getRequestPath(request).split("/");
  changed[key] = request;
  // A request for a link or a single property neither deletes the entity nor carries its members.
  if (below.length) return;
  model.mChangeTurns.set(key, request._iTurn ?? 0);
  if (request.method === "DELETE") {
    forget(model, key);
    for (const link of Object.values<Value>(model.oData).flatMap(Object.values)) {
      if (link?.__list?.includes(key)) link.__list.splice(link.__list.indexOf(key), 1);
    }
  } else if (request.data) {
    const { __metadata: _, ...members } = request.data;
    model._updateChangedEntities({ [key]: members });
  }
}

/** A new entity, or a function call, gives up its temporary key; its context moves on to the entity in the answer. */
function confirmCreation(model: ODataModel, { key, method, data: sent }: Request, newKey?: string): void {
  if (!key || !model._isCreatedEntity(model.oData[key])) return;
  const isCall = model.oData[key].__metadata.created.functionImport;
  const edits = isCall ? [] : Object.entries(model.mChangedEntities[key] ?? {});
  delete model.mChangedEntities[key];
  if (method !== "POST" || !newKey) return;

  const context = model.getContext(`/${key}`);
  forget(model, key);
  Object.assign(context, { sPath: `/${newKey}`, bCreated: false });
  model.mContexts[context.sPath] ??= context;
  delete model.oData[newKey].__metadata.created;
  for (const [name, value] of edits) {
    const isRelated = model.oData[newKey][name]?.__deferred || Array.isArray(value);
    if (name === "__metadata" || isRelated || script.equal(value, sent?.[name])) continue;
    model.setProperty(name, value, context, true);
  }
  if (!isCall) moveBindings(model, `/${key}`, context);
}

/** Bindings that name a saved draft by its former path follow it, and those below it can now read. */
function moveBindings(model: ODataModel, formerPath: string, context: Context): void {
  for (const binding of model.aBindings) {
    if (`${binding.sPath}/`.startsWith(`${formerPath}/`)) {
      binding.sPath = context.getPath() + binding.sPath.slice(formerPath.length);
    } else if (binding.oContext === context && binding.isRelative() && "bInitial" in binding) {
      if (binding.bInitial) binding.initialize();
      else binding.refresh();
    }
  }
}

function forget(model: ODataModel, key: string): void {
  delete model.oData[key];
  delete model.mChangedEntities[key];
  delete model.mContexts[`/${key}`];
}

export default outcomes;
