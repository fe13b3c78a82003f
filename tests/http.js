// Node's own HTTP for the tests. It is plain JavaScript because the type check knows only the browser.
import { request } from "node:http";
import { onTestFinished } from "vitest";
import { listen } from "../server/Exchange.js";

export { Buffer } from "node:buffer";
export { gzipSync } from "node:zlib";

/**
 * Starts a server of another origin and another host name, for the length of a test.
 * @param {(request: any, response: any) => void} answer
 */
export async function otherServer(answer) {
  const { url, close } = await listen(0, answer);
  onTestFinished(close);
  return url.replace("127.0.0.1", "localhost");
}

/** Unlike `fetch`, this sends any header and any path as it is. */
export function statusOf(url, options) {
  return new Promise((resolve) => request(url, options, (answer) => resolve(answer.resume().statusCode)).end());
}
