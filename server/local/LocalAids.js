import { randomUUID } from "node:crypto";
import { HttpError } from "../Exchange.js";
import { CookieJar } from "./CookieJar.js";
import { Mirror } from "./Mirror.js";
import { relay } from "./relay.js";

const MOST_MIRRORS = 32;
/** Cookies ignore ports, so the name holds the port: another instance of this server has jars of its own. */
const deviceCookie = (appOrigin) => `localDevice${new URL(appOrigin).port}`;
const OWN_COOKIE = /^(localDevice|containerRun)/;

/** The in-app window reads the address and goes on by itself; any other frame follows it here. */
const LEAVING_PAGE = `<!doctype html><script>
const to = new URLSearchParams(location.search).get("to");
if (self !== top && !name.startsWith("vekInAppBrowser") && /^https?:/.test(to)) location.replace(to);
</script>`;

/** What the container's stand-ins cannot do in a page, under /local. Only the app's own pages may ask for it. */
export class LocalAids {
  /**
   * What is kept for each browser: its cookie `jar`, the cookies for this server that only its `webView` has, and the
   * names of those that in-app windows have since got from it.
   */
  #browsers = new Map();
  #mirrors = new Map();
  #push;

  constructor(/** @type {PushService} */ push) {
    this.#push = push;
  }

  async answer(/** @type {Exchange} */ exchange) {
    const name = exchange.path.slice("/local/".length);
    if (name === "leave") return exchange.html(200, LEAVING_PAGE);
    // The in-app window sends the forms of foreign pages, which then bear the app's origin.
    if (exchange.method !== "POST" || exchange.headers.origin !== exchange.origin || exchange.isFramed)
      throw new HttpError(403, "Only for the app");
    const device = this.#deviceOf(exchange);
    if (name === "relay") return relay(exchange, device);
    const aids = {
      mirror: async (order) => (await this.#mirrorOf(order, exchange)).addressFor(order),
      downloaded: ({ window, since }) => this.#hasDownloaded(exchange, window, since),
      push: ({ token }) => this.#push.take(token),
      "cookies/share": ({ url }) => device.share(new URL(url)),
      "cookies/fromWindows": () => device.share(exchange.url, this.#browserOf(exchange).fresh.splice(0)),
      "cookies/clear": () => device.clear(),
    };
    if (!Object.hasOwn(aids, name)) throw new HttpError(404, "No such aid");
    exchange.json(200, (await aids[name](await exchange.readJson())) ?? null);
  }

  /** Gives a browser its name when it fetches the app, so that requests which start together share a jar. */
  identify(/** @type {Exchange} */ exchange) {
    const name = deviceCookie(exchange.origin);
    const known = exchange.cookies.get(name);
    if (known) return known;
    const id = randomUUID();
    exchange.setCookie(name, id, "SameSite=Strict");
    return id;
  }

  close() {
    for (const opening of this.#mirrors.values()) opening.then((mirror) => mirror.close());
  }

  #browserOf(/** @type {Exchange} */ exchange) {
    const id = this.identify(exchange);
    if (!this.#browsers.has(id)) this.#browsers.set(id, { id, jar: new CookieJar(), webView: [], fresh: [] });
    return this.#browsers.get(id);
  }

  #deviceOf(/** @type {Exchange} */ exchange) {
    const browser = this.#browserOf(exchange);
    const { jar } = browser;
    const webView = [...exchange.cookies].filter(([name]) => !OWN_COOKIE.test(name));
    browser.webView = webView.filter(([name]) => !browser.fresh.includes(name));
    return {
      jar,
      webView,
      appOrigin: exchange.origin,
      /** The browser takes cookies only for this host. `names` narrows them down. */
      share(url, names) {
        if (url.hostname !== exchange.url.hostname) return;
        for (const { name, value } of jar.ofHost(url)) {
          if (!OWN_COOKIE.test(name) && (names?.includes(name) ?? true)) exchange.setCookie(name, value);
        }
      },
      clear() {
        jar.clear();
        browser.webView = [];
        for (const [name] of webView) exchange.setCookie(name, "", "Max-Age=0");
        // Services let the browser keep what they have answered one user, and the next would get it for the same address.
        exchange.response.setHeader("clear-site-data", '"cache"');
      },
    };
  }

  async #hasDownloaded(exchange, window, since) {
    const start = `${this.#browserOf(exchange).id} ${window} `;
    const mirrors = [...this.#mirrors].filter(([key]) => key.startsWith(start)).map(([, mirror]) => mirror);
    return (await Promise.all(mirrors)).some(({ downloadedAt }) => downloadedAt >= since);
  }

  async #mirrorOf({ origin, window }, exchange) {
    if (!["http:", "https:"].includes(new URL(origin).protocol)) throw new HttpError(400, "No web address");
    const browser = this.#browserOf(exchange);
    const key = `${browser.id} ${window} ${origin}`;
    const mirror = this.#mirrors.get(key) ?? new Mirror(origin, exchange.origin, browser).open();
    // The map's order is that of the last use.
    this.#mirrors.delete(key);
    this.#mirrors.set(key, mirror);
    if (this.#mirrors.size > MOST_MIRRORS) {
      const [[oldestKey, oldest]] = this.#mirrors;
      this.#mirrors.delete(oldestKey);
      (await oldest).close();
    }
    return mirror;
  }
}
