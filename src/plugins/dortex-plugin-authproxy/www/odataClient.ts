// Makes the OData library's own HTTP client pass OAuth2 and SAML2 challenges, whenever that library is loaded.
import oauth2, { withBearer } from "./oauth2";
import type { ODataError, ODataHttpClient, ODataResponse } from "./proxyHttpClient";
import saml2 from "./saml2";

interface ODataLibrary {
  defaultHttpClient?: ODataHttpClient;
}

/** Wraps the library's first default client. One that an app assigns later is stored as it comes. */
function adopt(library: ODataLibrary): void {
  if (library.defaultHttpClient) {
    library.defaultHttpClient = withChallengeHandling(library.defaultHttpClient);
    return;
  }
  let isWrapped = false;
  intercept<ODataHttpClient>(library, "defaultHttpClient", (client) => {
    if (isWrapped) return client;
    isWrapped = true;
    return withChallengeHandling(client);
  });
}

/** Sends a request at most twice. Where a flow fails, the caller gets the first answer. */
function withChallengeHandling(inner: ODataHttpClient): ODataHttpClient {
  return {
    request(request, success, error) {
      const isProtected = oauth2.isProtectedEndpoint(request.requestUri);
      const reportAbort = () => error?.({ message: "Request aborted" });
      const handle = { abort: reportAbort };
      let isAborted = false;

      const send = (answered: typeof success, failed: typeof error) => {
        handle.abort = reportAbort;
        const sent = inner.request(request, answered, failed);
        if (sent && handle.abort === reportAbort) handle.abort = () => sent.abort();
      };
      // The inner request is over while a flow runs, so its handle could stop nothing.
      const awaitFlow = () => {
        handle.abort = () => {
          isAborted = true;
          reportAbort();
        };
      };

      const answered = (response: ODataResponse) => {
        if (!saml2.isChallenge(response)) return success?.(response);
        awaitFlow();
        saml2.passChallenge(
          () => isAborted || send(success, error),
          () => isAborted || success?.(response),
        );
      };
      const failed = (failure: ODataError) => {
        if (!isProtected || !oauth2.isChallenge(failure?.response)) return error?.(failure);
        const deliver = () => isAborted || error?.(failure);
        awaitFlow();
        oauth2.passChallenge((token) => {
          if (isAborted || !token?.access_token) return deliver();
          request.headers = withBearer(request.headers, token);
          send(success, error);
        }, deliver);
      };

      if (isProtected) {
        oauth2.getToken((token) => {
          request.headers = withBearer(request.headers, token);
        });
      }
      send(answered, failed);
      return handle;
    },
  };
}

/** Passes each value that is assigned to a property through `convert`, unless it is empty. */
function intercept<T>(owner: object, name: string, convert: (value: T) => T): void {
  let stored: T | undefined = Reflect.get(owner, name);
  Reflect.defineProperty(owner, name, {
    configurable: true,
    enumerable: true,
    get: () => stored,
    set(value) {
      // Libraries assign their global to itself, as in `OData = OData || {}`.
      if (value !== stored) stored = value && convert(value);
    },
  });
}

const present: ODataLibrary | undefined = Reflect.get(globalThis, "OData");
if (!present?.defaultHttpClient) {
  intercept<ODataLibrary>(globalThis, "OData", (library) => {
    adopt(library);
    return library;
  });
}
if (present) adopt(present);
