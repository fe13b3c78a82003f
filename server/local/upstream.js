// Requests to other servers, made in a device's name.
import http from "node:http";
import https from "node:https";
import { pipeline } from "node:stream";
import zlib from "node:zlib";

const CONNECTION_HEADERS = ["host", "connection", "keep-alive", "content-length", "transfer-encoding", "upgrade"];
const DECODERS = { gzip: zlib.createGunzip, deflate: zlib.createInflate, br: zlib.createBrotliDecompress };

/** @type {[code: RegExp, failure: string, message?: string][]} */
const FAILURES = [
  [/^(ABORT_ERR|ETIMEDOUT)$/, "timeout", "The server did not answer in time"],
  [/^(ENOTFOUND|EAI_AGAIN)$/, "unknownHost", "There is no server of this name"],
  [/^ECONNRESET$/, "refused", "The connection to the server broke off"],
  [/^(ECONNREFUSED|EHOSTUNREACH|ENETUNREACH)$/, "refused", "The server cannot be reached"],
  [/ALTNAME/, "certificateName"],
  [/CERT|UNABLE_TO_VERIFY/, "certificate"],
];

/** Says why no answer came, in words that users may get to see. */
export function describeFailure(error) {
  const [, failure = "other", message = error.message || error.code] =
    FAILURES.find(([code]) => code.test(error.code)) ?? [];
  return { failure, message };
}

/** A copy of a header record without the named ones, which are given in lower case. */
export const without = (headers, names) =>
  Object.fromEntries(Object.entries(headers).filter(([name]) => !names.includes(name.toLowerCase())));

/** One request, with the jar's cookies and any further ones. Redirects are the caller's matter. */
export function sendUpstream({ method, url, headers, body, signal = undefined }, jar, moreCookies = []) {
  const given = Object.entries(headers).find(([name]) => name.toLowerCase() === "cookie")?.[1];
  const kept = jar.for(url).filter(([name]) => !moreCookies.some(([other]) => other === name));
  const cookie = [...[...kept, ...moreCookies].map((pair) => pair.join("=")), given].filter(Boolean).join("; ");
  const sent = { ...without(headers, [...CONNECTION_HEADERS, "cookie"]), ...(cookie && { Cookie: cookie }) };
  if (body?.length) sent["Content-Length"] = body.length;
  return new Promise((resolve, reject) => {
    const client = url.protocol === "https:" ? https : http;
    const request = client.request(url, { method, headers: sent, signal, agent: false }, (answer) => {
      jar.store(url, answer.headers["set-cookie"]);
      if (answer.statusCode === 101) request.destroy();
      else resolve(answer);
    });
    // A server that switches to another protocol ends the request with neither answer nor error.
    request.on("close", () => reject(new Error("The server gave no HTTP answer")));
    request.on("error", reject).end(body);
  });
}

/** The body of an answer, unpacked. */
export function contentOf(answer, method) {
  const encoding = answer.headers["content-encoding"];
  const isEmpty = method === "HEAD" || [204, 304].includes(answer.statusCode);
  return Object.hasOwn(DECODERS, encoding) && !isEmpty ? pipeline(answer, DECODERS[encoding](), () => {}) : answer;
}

export const isRedirect = ({ statusCode, headers }) =>
  [301, 302, 303, 307, 308].includes(statusCode) && headers.location;
