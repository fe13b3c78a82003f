import { readFile, stat } from "node:fs/promises";
import path from "node:path";

const TYPES = {
  ".css": "text/css; charset=utf-8",
  ".html": "text/html; charset=utf-8",
  ".ico": "image/x-icon",
  ".jpg": "image/jpeg",
  ".js": "text/javascript; charset=utf-8",
  ".json": "application/json; charset=utf-8",
  ".png": "image/png",
  ".svg": "image/svg+xml; charset=utf-8",
  ".wasm": "application/wasm",
  ".woff2": "font/woff2",
  ".xml": "text/xml; charset=utf-8",
};

/** Answers with the file of that name below a folder, if there is one. `editPage` may change the text of a page. */
export async function sendFile(/** @type {Exchange} */ exchange, folder, name, editPage = undefined) {
  if (!["GET", "HEAD"].includes(exchange.method) || /[\\\0]/.test(name)) return false;
  const file = path.join(folder, path.posix.normalize(`/${name}`).replace(/\/$/, "/index.html"));
  const facts = await stat(file).catch(() => undefined);
  if (!facts?.isFile()) return false;
  const ending = path.extname(file);
  // Framed by a mirrored page, the app would run with its own data and take that page's clicks.
  const headers = { "content-type": TYPES[ending] ?? "text/plain; charset=utf-8", "x-frame-options": "SAMEORIGIN" };
  if (editPage && ending === ".html") {
    exchange.send(200, editPage(await readFile(file, "utf8")), headers);
    return true;
  }
  Object.assign(headers, { etag: `"${facts.size}-${facts.mtimeMs}"`, "cache-control": "no-cache" });
  if (exchange.headers["if-none-match"] === headers.etag) exchange.send(304, undefined, headers);
  else exchange.send(200, await readFile(file), headers);
  return true;
}
