import { createServer } from "node:http";
import { isViewable } from "../src/container/browser/isViewable.js";

export const LOOPBACK = ["127.0.0.1", "localhost"];
const LARGEST_BODY = 64 * 1024 * 1024;

/** A request that cannot be served, with the status that says why. */
export class HttpError extends Error {
  constructor(status, message) {
    super(message);
    this.status = status;
  }
}

/** Listens on this machine only, and refuses the pages of sites whose name has been pointed at it. */
export async function listen(port, answer, hostNames = LOOPBACK) {
  const server = createServer({ maxHeaderSize: 256 * 1024 }, async (request, response) => {
    try {
      if (!hostNames.includes(request.headers.host?.replace(/:\d+$/, ""))) throw new HttpError(403, "Unknown host");
      await answer(request, response);
    } catch (error) {
      const isMalformed = error instanceof SyntaxError || error instanceof URIError || error.code === "ERR_INVALID_URL";
      const status = error.status ?? (isMalformed ? 400 : 500);
      if (response.headersSent) return response.destroy();
      if (status === 500) console.error(error);
      response.writeHead(status, { "content-type": "text/plain" }).end(error.message);
    }
  });
  await new Promise((resolve, reject) =>
    server.once("error", reject).listen(port, "127.0.0.1", () => resolve(undefined)),
  );
  const address = /** @type {import("node:net").AddressInfo} */ (server.address());
  return {
    url: `http://127.0.0.1:${address.port}`,
    close() {
      server.close();
      server.closeAllConnections();
    },
  };
}

/** One request and its answer. */
export class Exchange {
  /** Whether a frame was answered with a file, which the browser saves instead of showing it. */
  isDownload = false;

  /**
   * @param {import("node:http").IncomingMessage} request
   * @param {import("node:http").ServerResponse} response
   */
  constructor(request, response) {
    this.request = request;
    this.response = response;
    this.method = request.method;
    this.headers = request.headers;
    this.origin = `http://${request.headers.host}`;
    this.url = new URL(this.origin + request.url);
    this.query = this.url.searchParams;
  }

  get path() {
    return decodeURIComponent(this.url.pathname);
  }

  get isFramed() {
    return this.headers["sec-fetch-dest"] === "iframe";
  }

  /** The browser's cookies by name. */
  get cookies() {
    const pairs = (this.headers.cookie ?? "").split(/;\s*/).filter((pair) => pair.includes("="));
    return new Map(pairs.map((pair) => [pair.slice(0, pair.indexOf("=")), pair.slice(pair.indexOf("=") + 1)]));
  }

  async body() {
    const chunks = [];
    let size = 0;
    for await (const chunk of this.request) {
      size += chunk.length;
      if (size > LARGEST_BODY) throw new HttpError(413, "Too large");
      chunks.push(chunk);
    }
    return Buffer.concat(chunks);
  }

  async readJson() {
    return JSON.parse((await this.body()).toString() || "{}") ?? {};
  }

  async readForm() {
    return new URLSearchParams((await this.body()).toString());
  }

  /** What is sent shares no origin with the app, whoever shows it as a page, and in whatever window. */
  isolate() {
    const policy = "sandbox allow-downloads allow-forms allow-modals allow-popups allow-scripts";
    this.response.setHeader("content-security-policy", policy);
  }

  setCookie(name, value, attributes = "SameSite=Lax") {
    this.response.appendHeader("set-cookie", `${name}=${value}; Path=/; HttpOnly; ${attributes}`);
  }

  /** Gives the stream for the body. Header names are in lower case. */
  begin(status, headers) {
    const all = { "cache-control": "no-store", ...headers };
    const { "content-type": type = "", "content-disposition": disposition = "inline" } = all;
    this.isDownload = this.isFramed && status === 200 && (/^attachment/i.test(disposition) || !isViewable(type));
    if (this.isDownload) all["content-disposition"] = disposition.replace(/^inline/i, "attachment");
    return this.response.writeHead(status, all);
  }

  send(status, body, headers) {
    this.begin(status, headers).end(body);
  }

  json(status, value, headers) {
    this.send(status, JSON.stringify(value), { "content-type": "application/json", ...headers });
  }

  html(status, page, headers) {
    this.send(status, page, { "content-type": "text/html; charset=utf-8", ...headers });
  }

  /** The in-app window would lose sight of a frame that leaves the origin, so it is handed the address instead. */
  redirect(location, appOrigin = this.origin) {
    const { origin, href } = new URL(location, this.url);
    const leaves = this.isFramed && origin !== this.origin;
    this.send(302, "", { location: leaves ? `${appOrigin}/local/leave?to=${encodeURIComponent(href)}` : href });
  }
}
