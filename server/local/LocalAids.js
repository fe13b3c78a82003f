import { randomUUID } from "node:crypto";
import { HttpError } from "../Exchange.js";
import { CookieJar } from "./CookieJar.js";
import { openMirror } from "./mirror.js";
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
  #jars = new Map();
  #mirrors = new Map();
  #push;

  constructor(push) {
    this.#push = push;
  }

  async answer(exchange) {
    const name = exchange.path.slice("/local/".length);
    if (name === "leave") return exchange.html(200, LEAVING_PAGE);
    // The in-app window sends the forms of foreign pages, which then bear the app's origin.
    if (exchange.method !== "POST" || exchange.headers.origin !== exchange.origin || exchange.isFramed)
      throw new HttpError(403, "Only for the app");
    const device = this.#deviceOf(exchange);
    if (name === "relay") return relay(exchange, device);
    const aids = {
      mirror: ({ origin }) => this.#mirrorOf(new URL(origin), exchange.origin),
      push: ({ token }) => this.#push.take(token),
      "cookies/share": ({ url }) => device.share(new URL(url)),
      "cookies/clear": () => device.clear(),
    };
    if (!Object.hasOwn(aids, name)) throw new HttpError(404, "No such aid");
    exchange.json(200, (await aids[name](await exchange.readJson())) ?? null);
  }

  /** Gives a browser its name when it fetches the app, so that requests which start together share a jar. */
  identify(exchange) {
    const name = deviceCookie(exchange.origin);
    const known = exchange.cookies.get(name);
    if (known) return known;
    const id = randomUUID();
    exchange.setCookie(name, id, "SameSite=Strict");
    return id;
  }

  close() {
    for (const mirror of this.#mirrors.values()) mirror.then(({ close }) => close());
  }

  #deviceOf(exchange) {
    const id = this.identify(exchange);
    if (!this.#jars.has(id)) this.#jars.set(id, new CookieJar());
    const jar = this.#jars.get(id);
    const webView = [...exchange.cookies].filter(([name]) => !OWN_COOKIE.test(name));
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
        for (const [name] of webView) exchange.setCookie(name, "", "Max-Age=0");
      },
    };
  }

  async #mirrorOf({ origin, protocol }, appOrigin) {
    if (!["http:", "https:"].includes(protocol)) throw new HttpError(400, "No web address");
    const key = `${appOrigin} ${origin}`;
    const jarOf = (exchange) => this.#jars.get(exchange.cookies.get(deviceCookie(appOrigin)));
    const mirror = this.#mirrors.get(key) ?? openMirror(origin, appOrigin, jarOf);
    // The map's order is that of the last use.
    this.#mirrors.delete(key);
    this.#mirrors.set(key, mirror);
    if (this.#mirrors.size > MOST_MIRRORS) {
      const [[oldestKey, oldest]] = this.#mirrors;
      this.#mirrors.delete(oldestKey);
      (await oldest).close();
    }
    // Under the app's host name, or the browser would keep the device's cookie back.
    return `http://${new URL(appOrigin).hostname}:${new URL((await mirror).url).port}`;
  }
}
