import failures from "../../client/failures";
import headerOf from "../../client/headerOf";
import type { OnFailure } from "../../client/OData";
import type { Failure, Handle } from "../../client/records";
import type ODataModel from "../ODataModel";
import type { OnSuccess, Request } from "./records";

const HEADER = "x-csrf-token";

/** The token with which a request that changes data proves that it comes from this page. */
const securityToken = {
  /** Rejected if the token cannot be fetched; fulfilled with nothing if the service uses none. */
  securityTokenAvailable(this: ODataModel): Promise<string | undefined> {
    if (this.pSecurityToken) return this.pSecurityToken;
    const shared = this.oServiceData;
    let fetchToken = () => {};
    const token = new Promise<string | undefined>((resolve, reject) => {
      const deliver = () => resolve(shared.securityToken);
      if (shared.securityToken) deliver();
      else fetchToken = () => this.refreshSecurityToken(deliver, () => reject(), true);
    });
    // The promise must be in place first: a fetch that ends at once replaces it.
    this.pSecurityToken = token;
    fetchToken();
    return token;
  },

  /** Fetches a token now. Unless `async` is set, the call returns only when the answer is in. */
  refreshSecurityToken(this: ODataModel, success?: OnSuccess, error?: OnFailure, async = false): Handle {
    const attempts: Handle[] = [];

    const take: OnSuccess = (data, response) => {
      const token = headerOf(HEADER, response.headers);
      this._setSessionContextIdHeader(headerOf("vek-contextid", response.headers));
      if (token) {
        this.oServiceData.securityToken = this.oHeaders[HEADER] = token;
        this.pSecurityToken = Promise.resolve(token);
      } else {
        this.resetSecurityToken();
        this.bTokenHandling = false;
      }
      success?.(data, response);
    };

    const attempt = (method: string) => {
      const headers = { ...this.oHeaders, [HEADER]: "Fetch" };
      const url = this._createRequestUrl("/");
      const request = this._createRequest(url, method, this._getHeaders(headers), undefined, undefined, async);
      const fail = (failure: Failure) => {
        if (method === "HEAD" && failure.message !== failures.ABORTED) return attempt("GET");
        // The next change asks again: the service may only have been out of reach.
        this.resetSecurityToken();
        this._handleError(failure, request);
        error?.(failure);
      };
      attempts.push(this._request(request, take, fail, undefined, undefined, this.getServiceMetadata()));
    };

    attempt(this.bDisableHeadRequestForToken ? "GET" : "HEAD");
    return { abort: () => attempts.at(-1)?.abort() };
  },

  resetSecurityToken(this: ODataModel): void {
    this.oServiceData.securityToken = this.pSecurityToken = undefined;
    delete this.oHeaders[HEADER];
  },

  /** Reads wait too, so that they do not overtake a change that waits for its token. */
  async _attachSecurityToken(this: ODataModel, request: Request): Promise<void> {
    const needsToken = () => this.bTokenHandling && request.method !== "GET";
    if (needsToken()) this.pReadyForRequest = this.securityTokenAvailable();
    const token = await this.pReadyForRequest.catch(() => undefined);
    if (token && needsToken()) request.headers[HEADER] = token;
  },

  _isTokenRefused(this: ODataModel, { response }: Failure): boolean {
    if (!this.bTokenHandling || Number(response?.statusCode) !== 403) return false;
    return headerOf(HEADER, response?.headers)?.toLowerCase() === "required";
  },
};

export default securityToken;
