import type { RequestError } from "../../../container/calls";
import type { Abort, AuthConfig, CertificateSource, HeaderSet, OnRequestError, OnResult } from "./records";

export interface ODataRequest {
  requestUri: string;
  method?: string;
  headers?: HeaderSet | null;
  body?: string | null;
  timeoutMS?: number;
  user?: string;
  password?: string;
  certificateSource?: CertificateSource;
  authConfig?: AuthConfig;
}

export interface ODataResponse {
  requestUri: string;
  statusCode: number;
  statusText: number | string;
  headers: HeaderSet;
  body?: string;
}

export interface ODataError {
  message: string | RequestError;
  request?: ODataRequest;
  response?: ODataResponse;
}

/** What an OData library sends its requests with. */
export interface ODataHttpClient {
  request(
    request: ODataRequest,
    success?: ((response: ODataResponse) => void) | null,
    error?: ((error: ODataError) => void) | null,
  ): { abort(): void };
}

type Send = (
  request: ODataRequest & { method: string },
  success: OnResult,
  error: OnRequestError,
  timeout: number | undefined,
) => Abort | undefined;

/** An OData client that sends through the request proxy, and so passes its challenges. */
export default function proxyHttpClient(send: Send): ODataHttpClient {
  return {
    request(request, success, error) {
      const answered: OnResult = ({ status, headers, responseText, responseBase64 }) => {
        const body = responseText || responseBase64;
        const response = { requestUri: request.requestUri, statusCode: status, statusText: status, headers, body };
        if (status >= 200 && status <= 299) success?.(response);
        else error?.({ message: "HTTP request failed", request, response });
      };
      const timeout = request.timeoutMS ? request.timeoutMS / 1000 : undefined;
      const method = request.method || "GET";
      const abort = send({ ...request, method }, answered, (message) => error?.({ message }), timeout);
      return {
        abort() {
          abort?.();
          error?.({ message: "Request aborted" });
        },
      };
    },
  };
}
