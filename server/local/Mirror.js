import { randomUUID } from "node:crypto";
import { buffer } from "node:stream/consumers";
import { pipeline } from "node:stream/promises";
import { isPicture, picturePage } from "../../src/container/browser/picturePage.js";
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

/**
 * Shows the pages of one origin in one in-app window. It has an origin of its own: the addresses in its pages work
 * unchanged, and their scripts cannot reach the app, even if its own server has sent them.
 */
export class Mirror {
  /** When the window was last given a file to save. */
  downloadedAt = 0;
  /** Cookies ignore ports, so only a host name keeps the app's apart. Nobody can guess it, which keeps strangers out. */
  #hostName = `${randomUUID()}.localhost`;
  #origin;
  #appOrigin;
  #browser;
  #server;
  /** Who has led the window here. */
  #visit = { sender: undefined, isRedirected: false };

  constructor(origin, appOrigin, browser) {
    this.#origin = origin;
    this.#appOrigin = appOrigin;
    this.#browser = browser;
  }

  async open() {
    this.#server = await listen(0, (request, response) => this.#answer(new Exchange(request, response)), [
      this.#hostName,
    ]);
    return this;
  }

  /**
   * The app follows the links and sends the forms of other pages; `sender` is the origin that it now acts for, if any.
   * A server's redirect is nobody's request.
   */
  addressFor({ sender, isRedirected }) {
    this.#visit = { sender, isRedirected };
    return `http://${this.#hostName}:${new URL(this.#server.url).port}`;
  }

  close() {
    this.#server.close();
  }

  async #answer(/** @type {Exchange} */ exchange) {
    const [origin, appOrigin] = [this.#origin, this.#appOrigin];
    const isApps = origin === appOrigin;
    if (isApps && exchange.path.startsWith("/local/")) throw new HttpError(403, "Only for the app");
    const url = new URL(origin + exchange.url.pathname + exchange.url.search);
    const headers = this.#headersFor(exchange);
    const agent = (more = "") =>
      `<script src="${appOrigin}/container/agent.js" data-origin="${escapeMarkup(origin)}"${more}></script>`;

    let answer;
    try {
      answer = await sendUpstream(
        { method: exchange.method, url, headers, body: await exchange.body() },
        ...this.#cookiesFor(headers),
      );
      if (isApps) this.#noteCookies(answer);
    } catch (error) {
      const { message } = describeFailure(error);
      const page = messagePage(`${url.host} cannot be reached`, message, appOrigin);
      return exchange.html(502, insertAtTop(page, agent(` data-failure="${escapeMarkup(message)}"`)));
    }

    if (isRedirect(answer)) {
      answer.resume();
      const next = new URL(answer.headers.location, url);
      if (next.origin !== origin) return exchange.redirect(next.href, appOrigin);
      // The app's server has seen by itself that a frame was about to leave it.
      if (isApps && next.pathname === "/local/leave") return exchange.send(302, "", { location: next.href });
      // An identity provider's form ends so: what the app's server then asks the browser for is no foreign page's doing.
      if (exchange.isFramed) this.#visit.isRedirected = true;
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
    if (exchange.isFramed && isPicture(passed["content-type"] ?? "") && !isAttachment(answer)) {
      const shown = picturePage(passed["content-type"], (await buffer(content)).toString("base64"));
      return exchange.send(answer.statusCode, insertAtTop(shown, agent()), { ...passed, "content-type": "text/html" });
    }
    if (!exchange.isFramed || !passed["content-type"]?.includes("html") || isAttachment(answer)) {
      await pipeline(content, exchange.begin(answer.statusCode, passed));
      if (exchange.isDownload) this.downloadedAt = Date.now();
      return;
    }
    // Read byte for byte, so that the page keeps whatever encoding it has.
    const page = (await buffer(content)).toString("latin1").replace(/<meta[^>]+content-security-policy[^>]*>/gi, "");
    // Sign-on pages send one back with their forms. What the app's own server shows may be anyone's.
    if (!isApps) passed["set-cookie"] = this.#browser.jar.linesForScripts(url);
    exchange.send(answer.statusCode, Buffer.from(insertAtTop(page, agent()), "latin1"), passed);
  }

  #headersFor(/** @type {Exchange} */ exchange) {
    /** @type {Record<string, string>} */
    const headers = { ...without(exchange.headers, ["cookie", "accept-encoding"]), "accept-encoding": "gzip, br" };
    const originals = { [exchange.origin]: this.#origin, [this.#appOrigin]: this.#visit.sender };
    for (const name of ["origin", "referer"].filter((name) => headers[name])) {
      headers[name] = headers[name].replace(/^http:\/\/[^/]+/, (origin) => originals[origin] ?? origin);
    }
    // To the browser what the app asks for comes from another site.
    const { sender, isRedirected } = this.#visit;
    const isOwn = this.#origin === (sender ?? this.#appOrigin) && !isRedirected;
    if (isOwn || headers.origin === this.#origin) headers["sec-fetch-site"] = "same-origin";
    return headers;
  }

  /** The jar, and the cookies that are not in it. Another site's links and forms come to the app's server without any. */
  #cookiesFor(headers) {
    const { jar, webView } = this.#browser;
    if (this.#origin !== this.#appOrigin) return [jar];
    const isForeign = headers["sec-fetch-site"] === "cross-site" && !this.#visit.isRedirected;
    return isForeign ? [{ for: () => [], store: jar.store.bind(jar) }] : [jar, webView];
  }

  /** The web view gets them when the window closes. */
  #noteCookies({ headers }) {
    const names = (headers["set-cookie"] ?? []).map((line) => line.split("=")[0].trim());
    this.#browser.fresh.push(...names);
    this.#browser.webView = this.#browser.webView.filter(([name]) => !names.includes(name));
  }
}

const isAttachment = ({ headers }) => /^attachment/i.test(headers["content-disposition"]);

function isBareText({ headers }) {
  if (isAttachment({ headers })) return false;
  return headers["content-length"] === "0" || /^(text\/plain|application\/json)/i.test(headers["content-type"]);
}
