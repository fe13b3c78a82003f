import failures from "./failures";
import loneRequests from "./loneRequests";
import type { Failure, Handle, HttpClient, ODataRequest, ODataResponse } from "./records";
import tellSilence from "./tellSilence";

type Ends = [success: (response: ODataResponse) => void, error: (failure: Failure) => void];

/** Sends with the browser's own means. */
const httpClient: HttpClient = {
  request(request, success, error) {
    const { method, requestUri, async, user } = request;
    if (loneRequests.isChange(method || "GET", requestUri) && async !== false && !user)
      return requestChange(request, success, error);
    const xhr = new XMLHttpRequest();
    let isOver = false;

    const fail = (message: string, response?: ODataResponse) => {
      if (isOver) return;
      isOver = true;
      const failure: Failure = response ? { message, request, response } : { message, request };
      error(failure);
    };
    const finish = () => {
      if (isOver) return;
      const response = readResponse(xhr, request);
      tellSilence({ method, url: requestUri, body: request.body }, xhr.status, response.headers);
      // Without a status nobody answered; a status of 0 would pass for an abort.
      if (!failures.isSuccess(response)) return fail(failures.REFUSED, xhr.status ? response : undefined);
      isOver = true;
      success(response);
    };

    try {
      if (request.async !== false) xhr.onloadend = finish;
      xhr.ontimeout = () => fail("Request timed out");
      send(xhr, request);
    } catch (refusal) {
      fail((refusal as DOMException).message);
    }
    if (request.async === false) finish();

    return {
      abort() {
        fail(failures.ABORTED);
        xhr.abort();
      },
    };
  },
};

function requestChange(request: ODataRequest, ...[success, error]: Ends): Handle {
  const { requestUri, method, headers, body, withCredentials } = request;
  const controller = new AbortController();
  const { signal } = controller;
  const change = { url: requestUri, method, headers, body, withCredentials, signal };
  loneRequests.sendChange(change).then(({ status, ...reply }) => {
    if (signal.aborted) return;
    tellSilence(change, status, reply.headers);
    const response = { requestUri, statusCode: status, ...reply };
    if (failures.isSuccess(response)) success(response);
    else error({ message: failures.REFUSED, request, ...(status && { response }) });
  });
  return {
    abort() {
      if (signal.aborted) return;
      controller.abort();
      error({ message: failures.ABORTED, request });
    },
  };
}

function send(xhr: XMLHttpRequest, request: ODataRequest): void {
  const { method, requestUri, headers, body, async = true, user, password } = request;
  xhr.open(method || "GET", requestUri, async, user, password);
  for (const name in headers) xhr.setRequestHeader(name, headers[name]);
  if (request.withCredentials) xhr.withCredentials = true;
  if (request.mimeType) xhr.overrideMimeType(request.mimeType);
  if (request.timeoutMS && async) xhr.timeout = request.timeoutMS;
  xhr.send(body);
}

function readResponse(xhr: XMLHttpRequest, { requestUri }: ODataRequest): ODataResponse {
  const lines = [...xhr.getAllResponseHeaders().matchAll(/^([^:\r\n]+): ?(.*)$/gm)];
  const headers = Object.fromEntries(lines.map(([, name, value]) => [name, value]));
  return { requestUri, statusCode: xhr.status, statusText: xhr.statusText, headers, body: xhr.responseText };
}

export default httpClient;
