import headerOf from "../../client/headerOf";
import loneRequests from "../../client/loneRequests";
import tellSilence from "../../client/tellSilence";
import type { Answer } from "./_Helper";

export type HeaderMap = Record<string, string | undefined>;

/** Sends one HTTP request. Fulfilled with the answer whatever its status, which is 0 if there is none. */
export default async function send(method: string, url: string, headers: HeaderMap, body?: string): Promise<Answer> {
  const given = Object.entries(headers).filter((entry): entry is [string, string] => entry[1] !== undefined);
  if (loneRequests.isChange(method, url)) {
    const reply = await loneRequests.sendChange({ method, url, headers: Object.fromEntries(given), body });
    tellSilence({ method, url }, reply.status, reply.headers);
    return { ...reply, responseText: reply.body, getResponseHeader: (name) => headerOf(name, reply.headers) ?? null };
  }
  return new Promise((resolve) => {
    const request = new XMLHttpRequest();
    request.open(method, url);
    for (const [name, value] of given) request.setRequestHeader(name, value);
    request.onloadend = () => {
      const type = request.getResponseHeader("Content-Type") ?? "";
      tellSilence({ method, url, body }, request.status, { "Content-Type": type });
      resolve(request);
    };
    request.send(body);
  });
}
