// Shows the pages of one other origin in the in-app window. A mirror has a port, and so an origin, of its own: the
// addresses in its pages work unchanged, and their scripts cannot reach the app.
import { buffer } from "node:stream/consumers";
import { pipeline } from "node:stream/promises";
import { Exchange, HttpError, listen } from "../Exchange.js";
import { escapeMarkup, insertAtTop, messagePage } from "../pages.js";
import { contentOf, describeFailure, isRedirect, sendUpstream, without } from "./upstream.js";

/** Headers that would keep the page out of the frame, the agent out of the page, or open the mirror to others. */
const DROPPED = [
  "access-control-allow-credentials",
  "access-control-allow-origin",
  "clear-site-data",
  "connection",
  "content-encoding",
  "content-length",
  "content-security-policy",
  "set-cookie",
  "strict-transport-security",
  "transfer-encoding",
  "x-frame-options",
];

/** `jarOf` gives the cookie jar of the device that a request comes from, and nothing for a stranger. */
export function openMirror(origin, appOrigin, jarOf) {
  return listen(0, async (request, response) => {
    const exchange = new Exchange(request, response);
    const jar = jarOf(exchange);
    if (!jar) throw new HttpError(403, "Only for the app");
    const url = new URL(origin + exchange.url.pathname + exchange.url.search);
    const headers = headersFor(exchange, origin);
    const agent = (more = "") =>
      `<script src="${appOrigin}/container/agent.js" data-origin="${escapeMarkup(origin)}"${more}></script>`;

    let answer;
    try {
      answer = await sendUpstream({ method: exchange.method, url, headers, body: await exchange.body() }, jar);
    } catch (error) {
      const { message } = describeFailure(error);
      const page = messagePage(`${url.host} cannot be reached`, message, appOrigin);
      return exchange.html(502, insertAtTop(page, agent(` data-failure="${escapeMarkup(message)}"`)));
    }

    if (isRedirect(answer)) {
      answer.resume();
      const next = new URL(answer.headers.location, url);
      if (next.origin !== origin) return exchange.redirect(next.href, appOrigin);
      return exchange.send(answer.statusCode, "", { location: exchange.origin + next.href.slice(origin.length) });
    }
    const passed = { ...without(answer.headers, DROPPED), "cache-control": "no-store" };
    passed["content-security-policy"] = `frame-ancestors 'self' ${appOrigin}`;
    const content = contentOf(answer, exchange.method);
    // A login often ends at an empty answer or a bare text, whose address the app must hear of as well.
    if (exchange.isFramed && isBareText(answer)) {
      const shown = `<!doctype html>${agent()}<pre>${escapeMarkup((await buffer(content)).toString("latin1"))}</pre>`;
      const charset = passed["content-type"]?.match(/charset=[\w-]+/i) ?? "charset=utf-8";
      passed["content-type"] = `text/html; ${charset}`;
      return exchange.send(answer.statusCode, Buffer.from(shown, "latin1"), passed);
    }
    if (!exchange.isFramed || !passed["content-type"]?.includes("html")) {
      return pipeline(content, response.writeHead(answer.statusCode, passed));
    }
    // Read byte for byte, so that the page keeps whatever encoding it has.
    const page = (await buffer(content)).toString("latin1").replace(/<meta[^>]+content-security-policy[^>]*>/gi, "");
    exchange.send(answer.statusCode, Buffer.from(insertAtTop(page, agent()), "latin1"), passed);
  });
}

function isBareText({ headers }) {
  if (/^attachment/i.test(headers["content-disposition"])) return false;
  return headers["content-length"] === "0" || /^(text\/plain|application\/json)/i.test(headers["content-type"]);
}

function headersFor(exchange, origin) {
  const headers = { ...without(exchange.headers, ["cookie", "accept-encoding"]), "accept-encoding": "gzip, br" };
  for (const name of ["origin", "referer"]) {
    if (headers[name]?.startsWith(exchange.origin)) headers[name] = headers[name].replace(exchange.origin, origin);
  }
  return headers;
}
