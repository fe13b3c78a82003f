import { buffer } from "node:stream/consumers";
import { pipeline } from "node:stream/promises";
import { CookieJar } from "./CookieJar.js";
import { contentOf, describeFailure, isRedirect, sendUpstream, without } from "./upstream.js";

const MOST_REDIRECTS = 10;

/**
 * Makes the request that the header X-Relay describes, and describes the answer in the same header. The bodies pass
 * as they are. `browser` has the cookies: its `jar`, those of its `webView`, and `share` to put the first into the second.
 * The time-out limits each silence of the server. Only a body that comes whole can be reported as broken off, so it is
 * passed on piece by piece only where the order says `streams`.
 */
export async function relay(/** @type {Exchange} */ exchange, browser) {
  const order = JSON.parse(decodeURIComponent(String(exchange.headers["x-relay"])));
  const { method, url, headers, timeout, shareCookies, streams, withoutSession } = order;
  const device = withoutSession ? { ...browser, jar: new CookieJar(), webView: [], share() {} } : browser;
  const body = await exchange.body();
  const ended = new AbortController();
  const timer = timeout > 0 ? setTimeout(() => ended.abort(), timeout * 1000) : undefined;
  exchange.response.on("close", () => {
    clearTimeout(timer);
    ended.abort();
  });
  async function* watched(pieces) {
    timer?.refresh();
    for await (const piece of pieces) {
      timer?.refresh();
      yield piece;
    }
  }
  const tell = (facts) => ({
    "x-relay": encodeURIComponent(JSON.stringify(facts)),
    "content-type": "application/octet-stream",
  });

  let result;
  let content;
  try {
    result = await follow({ method, url: new URL(url), headers: headers ?? {}, body, signal: ended.signal }, device);
    content = watched(contentOf(result.answer, result.request.method));
    if (!streams) content = [await buffer(content)];
  } catch (error) {
    return exchange.send(200, "", tell(describeFailure(ended.signal.aborted ? { code: "ETIMEDOUT" } : error)));
  }
  const { answer, request } = result;
  if (shareCookies || (request.url.origin === exchange.origin && device.webView.length)) {
    device.share(request.url, shareCookies ? undefined : device.webView.map(([name]) => name));
  }
  exchange.response.writeHead(
    200,
    tell({ status: answer.statusCode, headers: headersOf(answer), url: request.url.href }),
  );
  await pipeline(content, exchange.response);
}

async function follow(first, device) {
  let request = first;
  for (let count = 0; count <= MOST_REDIRECTS; count++) {
    const { url } = request;
    if (!["http:", "https:"].includes(url.protocol)) throw new Error(`Cannot request ${url.protocol} addresses`);
    // A sign-on page of the app's own origin has left its session in the browser, not in the jar.
    const answer = await sendUpstream(request, device.jar, url.origin === device.appOrigin ? device.webView : []);
    if (!isRedirect(answer)) return { answer, request };
    answer.resume();
    request = redirected(request, answer);
  }
  throw new Error("Too many redirects");
}

function redirected(request, { statusCode, headers }) {
  const next = { ...request, url: new URL(headers.location, request.url) };
  if (next.url.origin !== request.url.origin)
    next.headers = without(next.headers, ["authorization", "cookie", "x-korv-appcid"]);
  const becomesGet = statusCode === 303 ? request.method !== "HEAD" : statusCode < 303 && request.method === "POST";
  return becomesGet
    ? { ...next, method: "GET", body: undefined, headers: without(next.headers, ["content-type"]) }
    : next;
}

/** In the server's letter case. Cookies stay in the jar. */
function headersOf({ rawHeaders, headers }) {
  const names = rawHeaders.filter((name, index) => index % 2 === 0 && name.toLowerCase() !== "set-cookie");
  return Object.fromEntries(names.map((name) => [name, headers[name.toLowerCase()]]));
}
