import headerOf from "../../client/headerOf";
import httpClient from "../../client/httpClient";
import type { ODataResponse } from "../../client/records";
import type { Answer } from "./_Helper";

export type HeaderMap = Record<string, string | undefined>;

/** Sends one HTTP request. Fulfilled with the answer whatever its status, which is 0 if there is none. */
export default function send(method: string, url: string, headers: HeaderMap, body?: string): Promise<Answer> {
  const given = Object.entries(headers).filter((entry): entry is [string, string] => entry[1] !== undefined);
  return new Promise((resolve) => {
    const take = ({ statusCode, statusText = "", headers, body = "" }: Partial<ODataResponse> = {}) =>
      resolve({
        status: Number(statusCode ?? 0),
        statusText,
        responseText: body,
        getResponseHeader: (name) => headerOf(name, headers),
      });
    const request = { method, requestUri: url, headers: Object.fromEntries(given), body };
    httpClient.request(request, take, ({ response }) => take(response));
  });
}
