import failures from "../../client/failures";
import headerOf from "../../client/headerOf";
import type { OnFailure } from "../../client/OData";
import type { Failure, Handle } from "../../client/records";
import Helper from "./Helper";
import type Helpers from "./Helpers";
import type { OnSuccess, Request } from "./records";

const HEADER = "x-csrf-token";

type Promised = Promise<string | undefined>;

/** The token with which a request that changes data proves that it comes from this page. A service's models share it. */
export default class SecurityToken extends Helper {
  /** What every request waits for before it leaves. */
  ready: Promised = Promise.resolve(undefined);
  private fetching?: Promised;
  /** A service may seem to use none while a logon page stands in for it. Its next refusal tells. */
  private readonly isWanted = this.model.bTokenHandling;

  constructor(helpers: Helpers) {
    super(helpers);
    const { endpoint, model, shared } = helpers;
    if (model.bTokenHandling && shared.securityToken) endpoint.defaultHeaders[HEADER] = shared.securityToken;
  }

  /** Nothing while no token is known or being fetched. */
  get promise(): Promised | undefined {
    const { securityToken: known } = this.helpers.shared;
    return known ? Promise.resolve(known) : this.fetching;
  }

  /** Rejected if the token cannot be fetched; fulfilled with nothing if the service uses none. */
  securityTokenAvailable(): Promised {
    if (this.promise) return this.promise;
    let fetchToken = () => {};
    const token: Promised = new Promise((resolve, reject) => {
      const deliver = () => resolve(this.helpers.shared.securityToken);
      fetchToken = () => this.model.refreshSecurityToken(deliver, () => reject(), true);
    });
    // It must be in place first: a fetch that ends at once takes it away.
    this.fetching = token;
    fetchToken();
    return token;
  }

  /** Fetches a token now. Unless `async` is set, the call returns only when the answer is in. */
  refreshSecurityToken(success?: OnSuccess, error?: OnFailure, async = false): Handle {
    const { model, endpoint } = this.helpers;
    const attempts: Handle[] = [];

    const succeed: OnSuccess = (data, response) => {
      endpoint._setSessionContextIdHeader(headerOf("vek-contextid", response.headers));
      this.take(headerOf(HEADER, response.headers));
      success?.(data, response);
    };

    const attempt = (method: string) => {
      const headers = endpoint._getHeaders({ ...endpoint.defaultHeaders, [HEADER]: "Fetch" });
      const url = endpoint._createRequestUrl("/");
      const request = {
        ...endpoint._createRequest(url, method, headers, undefined, undefined, async),
        _isForSave: true,
      };
      const fail = (failure: Failure) => {
        if (method === "HEAD" && failure.message !== failures.ABORTED) return attempt("GET");
        // The next change asks again: the service may only have been out of reach.
        this.resetSecurityToken();
        model._handleError(failure, request);
        error?.(failure);
      };
      attempts.push(model._request(request, succeed, fail, undefined, undefined, model.getServiceMetadata()));
    };

    attempt(model.bDisableHeadRequestForToken ? "GET" : "HEAD");
    return { abort: () => attempts.at(-1)?.abort() };
  }

  private take(token?: string): void {
    this.resetSecurityToken();
    if (token) this.helpers.shared.securityToken = this.endpoint.defaultHeaders[HEADER] = token;
    else this.model.bTokenHandling = false;
  }

  resetSecurityToken(): void {
    this.helpers.shared.securityToken = this.fetching = undefined;
    delete this.endpoint.defaultHeaders[HEADER];
  }

  /** Reads wait too, so that they do not overtake a change that waits for its token. */
  async attachTo(request: Request): Promise<void> {
    const needsToken = () => this.model.bTokenHandling && request.method !== "GET";
    if (needsToken()) this.ready = this.model.securityTokenAvailable();
    const token = await this.ready.catch(() => undefined);
    if (token && needsToken()) request.headers[HEADER] = token;
  }

  isRefusedBy({ response }: Failure): boolean {
    if (!this.isWanted || Number(response?.statusCode) !== 403) return false;
    return headerOf(HEADER, response?.headers)?.toLowerCase() === "required";
  }

  /** Of several requests that were refused together, only the first has a new token fetched. */
  discardTokenOf(refused: Request): void {
    this.model.bTokenHandling = true;
    const { securityToken: known } = this.helpers.shared;
    if (known && known === refused.headers[HEADER]) this.resetSecurityToken();
  }
}
