import http from "node:http";
import https from "node:https";
import { pipeline } from "node:stream/promises";
import { urlToHttpOptions } from "node:url";
import { HttpError } from "./Exchange.js";

/**
 * Has a service elsewhere answer a request, which goes there as it is.
 * @param {Exchange} exchange
 * @param {URL} service
 */
export async function passOn({ request, response }, service) {
  const { request: send } = service.protocol === "https:" ? https : http;
  const { url: path, method, headers } = request;
  const answer = await new Promise((resolve, reject) => {
    const passed = send({ ...urlToHttpOptions(service), path, method, headers: { ...headers, host: service.host } });
    passed.on("response", resolve);
    passed.on("error", ({ message }) => reject(new HttpError(502, `${service.origin} doesn't answer: ${message}`)));
    request.pipe(passed);
  });
  response.writeHead(answer.statusCode, answer.headers);
  // Either side may have gone by now.
  await pipeline(answer, response).catch(() => response.destroy());
}
