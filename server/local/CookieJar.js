import { isIP } from "node:net";

const IN_FRAMES = "SameSite=None; Secure; Partitioned";

/** The cookies of one device's native requests and of the pages in its in-app window. */
export class CookieJar {
  #cookies = new Map();

  /** Keeps the Set-Cookie lines of an answer from that URL. */
  store(url, lines = []) {
    for (const line of lines) {
      const [pair, ...rest] = line.split(";").map(splitAtEquals);
      const attributes = new Map(rest.map(([name, value]) => [name.toLowerCase(), value]));
      const domain = attributes.get("domain")?.replace(/^\./, "").toLowerCase();
      if (domain && domain !== url.hostname && !(domain.includes(".") && isBelow(url.hostname, domain))) continue;
      const folder = url.pathname.replace(/\/[^/]*$/, "") || "/";
      const cookie = {
        name: pair[0],
        value: pair[1],
        domain: domain || url.hostname,
        forSubdomains: Boolean(domain),
        path: attributes.get("path")?.startsWith("/") ? attributes.get("path") : folder,
        secure: attributes.has("secure"),
        isHidden: attributes.has("httponly"),
        expires: expiryOf(attributes),
      };
      this.#cookies.set(`${cookie.domain} ${cookie.path} ${cookie.name}`, cookie);
    }
  }

  /** The living cookies of a host, whatever their path. */
  ofHost({ hostname, protocol }) {
    return [...this.#cookies.values()].filter(
      ({ domain, forSubdomains, secure, expires }) =>
        (domain === hostname || (forSubdomains && isBelow(hostname, domain))) &&
        (!secure || protocol === "https:") &&
        expires > Date.now(),
    );
  }

  /** The names and values to send to that URL. */
  for(url) {
    return this.ofHost(url)
      .filter(({ path }) => url.pathname === path || url.pathname.startsWith(path.replace(/\/?$/, "/")))
      .sort((one, other) => other.path.length - one.path.length)
      .map(({ name, value }) => [name, value]);
  }

  /** Lines that let a page's scripts read what they could read at that URL, also in the frame of another site. */
  linesForScripts(url) {
    const readable = this.ofHost(url).filter(({ isHidden }) => !isHidden);
    return readable.map(({ name, value, path }) => `${name}=${value}; Path=${path}; ${IN_FRAMES}`);
  }

  clear() {
    this.#cookies.clear();
  }
}

function splitAtEquals(text) {
  const [name, ...value] = text.split("=");
  return [name.trim(), value.join("=").trim()];
}

const isBelow = (host, domain) => !isIP(host) && host.endsWith(`.${domain}`);

function expiryOf(attributes) {
  const seconds = Number.parseInt(attributes.get("max-age"), 10);
  const time = Number.isNaN(seconds) ? Date.parse(attributes.get("expires")) : Date.now() + seconds * 1000;
  return Number.isNaN(time) ? Number.POSITIVE_INFINITY : time;
}
