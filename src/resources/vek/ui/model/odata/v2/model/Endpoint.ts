import Configuration from "vek/ui/core/Configuration";
import type { MaybeContext, Value } from "../../../types";
import headerOf from "../../client/headerOf";
import loneRequests from "../../client/loneRequests";
import type { BatchElement, HeaderMap } from "../../client/records";
import findCalled from "../../metadata/findCalled";
import ODataUtils from "../../ODataUtils";
import type ODataModel from "../ODataModel";
import Helper from "./Helper";
import type Helpers from "./Helpers";
import type { ModelParameters, Request } from "./records";
import totals from "./totals";

/** The service's address and the headers that go with every request: all that it takes to write a request's record. */
export default class Endpoint extends Helper {
  /** Without a query and without a closing slash. */
  readonly url: string;
  readonly urlParameters: string[];
  readonly metadataUrl: string;
  /** The model's own headers, which win over the application's. */
  readonly defaultHeaders: HeaderMap;
  /** The application's own. */
  customHeaders: HeaderMap;
  private sessionId?: string;

  constructor(helpers: Helpers, parameters: ModelParameters) {
    super(helpers);
    const [root, query] = (parameters.serviceUrl ?? "").split(/\?(.*)/);
    this.url = root.replace(/\/$/, "");
    this.urlParameters = query ? [query] : [];
    if (Configuration.current.getStatistics()) this.urlParameters.push("vek-statistics=true");
    this.metadataUrl = this._createRequestUrl(
      "/$metadata",
      null,
      ODataUtils._createUrlParamsArray(parameters.metadataUrlParams),
    );
    this.urlParameters.push(...ODataUtils._createUrlParamsArray(parameters.serviceUrlParams));
    this.customHeaders = { ...parameters.headers };
    this.defaultHeaders = defaultHeadersOf(this.model);
  }

  _getHeaders(callHeaders?: HeaderMap): HeaderMap {
    const byName = new Map<string, [string, string]>();
    for (const headers of [this.customHeaders, this.defaultHeaders, callHeaders]) {
      for (const name in headers) byName.set(name.toLowerCase(), [name, headers[name]]);
    }
    return Object.fromEntries(byName.values());
  }

  /** An answer without an id does not end the session. */
  _setSessionContextIdHeader(id?: string): void {
    if (id) this.sessionId = id;
  }

  addSessionId(request: Request): void {
    if (this.sessionId) request.headers["vek-contextid"] = this.sessionId;
  }

  /** Inside a `$batch` the address is relative to the service root. */
  _createRequestUrl(
    path: string,
    context?: MaybeContext,
    parameters: (string | undefined)[] = [],
    inBatch?: boolean,
  ): string {
    const resource = totals.addressOf(this._normalizePath(path, context));
    const query = [...this.urlParameters, path.split(/\?(.*)/)[1], ...parameters].filter(Boolean).join("&");
    return (inBatch ? resource.slice(1) : this.url + resource) + (query && `?${query}`);
  }

  /** The absolute path without a query. A relative path that has no context starts at the root. */
  _normalizePath(path: string, context?: MaybeContext): string {
    const [plain] = path.split("?");
    return this.model.resolve(plain, context) ?? (this.model.resolve(`/${plain}`) as string);
  }

  /** The path that a request addresses, canonical as far as the store knows the way. */
  pathOf({ requestUri }: Request): string {
    const path = this._normalizePath(
      requestUri.startsWith(`${this.url}/`) ? requestUri.slice(this.url.length) : requestUri,
    );
    return this.model.resolve(path, undefined, true) ?? path;
  }

  /** The key of the entity that a change is about, and of those that this belongs to: they get another ETag, too. */
  changedBy(request: Request): string[] {
    const [, holder, ...below] = this.pathOf(request).split("/");
    // What an application creates below an entity has no key yet, and isn't that entity.
    const created = request.entityTypes && below.length ? `${holder}/${below.join("/")}` : undefined;
    const key = this.calledBy(request) ?? request.key ?? created ?? holder;
    return [key, ...this.store.owners.of(key)];
  }

  /** The key of the entity that a function call is about, as far as the metadata tell. */
  calledBy(request: Request): string | undefined {
    const { oMetadata: metadata } = this.model;
    const functionImport =
      request.method === "POST" && metadata._getFunctionImportMetadata(this.pathOf(request), request.method);
    if (!functionImport) return undefined;
    const query = request.requestUri.split("?")[1] ?? "";
    const parameters = Object.fromEntries(query.split("&").map((pair) => pair.split(/=(.*)/)));
    const { path } = findCalled(metadata, functionImport, parameters);
    // Without its key, it would be the whole collection.
    return path && !path.endsWith("()") ? (this.model.resolve(path, undefined, true) ?? path).slice(1) : undefined;
  }

  _createRequest(url: string, method: string, given: HeaderMap, data?: Value, eTag?: string, async = true): Request {
    const { model } = this;
    const headers = { ...given };
    if (eTag && method !== "GET") headers["If-Match"] = eTag;
    if (method !== "GET" && method !== "DELETE" && !headerOf("Content-Type", headers)) {
      headers["Content-Type"] = model.bJSON ? "application/json" : "application/atom+xml";
    }
    if (url.includes("$count")) headers.Accept = "text/plain, */*;q=0.5";
    if (method === "GET" && url.startsWith(this.url)) Object.assign(headers, loneRequests.freshness(url));
    const isTunnelled = method === "MERGE" && !model.bUseBatch;
    if (isTunnelled) headers["x-http-method"] = method;
    return {
      headers,
      requestUri: url,
      method: isTunnelled ? "POST" : method,
      user: model.sUser,
      password: model.sPassword,
      async,
      ...(data !== undefined && { data }),
      ...(model.bWithCredentials && { withCredentials: true }),
      requestID: model._createRequestID(),
    };
  }

  /** Its content type tells where its parts begin. And it goes by the id of its last part. */
  _createBatchRequest(elements: BatchElement[]): Request {
    const data = { __batchRequests: elements };
    const request = this._createRequest(this._createRequestUrl("/$batch"), "POST", this._getHeaders(), data);
    const headers = Object.entries(request.headers).filter(([name]) => name.toLowerCase() !== "content-type");
    return { ...request, headers: Object.fromEntries(headers), requestID: undefined };
  }
}

function defaultHeadersOf(model: ODataModel): HeaderMap {
  const json = model.sMaxDataServiceVersion === "3.0" ? "application/json;odata=fullmetadata" : "application/json";
  return {
    ...(!model.bDisableSoftStateHeader && { "vek-contextid-accept": "header" }),
    Accept: model.bJSON ? json : "application/atom+xml,application/atomsvc+xml,application/xml",
    "Accept-Language": Configuration.current.getLanguageTag(),
    DataServiceVersion: "2.0",
    MaxDataServiceVersion: model.sMaxDataServiceVersion ?? "2.0",
    "vek-cancel-on-close": "true",
  };
}
