import { existsSync, readFileSync } from "node:fs";
import { readFrom } from "./readFrom.js";
import { V2Service } from "./V2Service.js";

const ADDRESS = /^(\/odata\/(\w+)\/[\w-]+\/)(.*)$/;

/** The root of the service that an address belongs to, its kind, and the rest of the address. */
export function splitAddress(address) {
  const [, root, kind, url] = ADDRESS.exec(address) ?? [];
  return { root, kind, url };
}

/** A service with fresh data, if the folder `services` has one of that kind. */
export async function createSampleService(kind, root) {
  const folder = new URL(`services/${kind}/`, import.meta.url);
  if (!existsSync(folder)) return undefined;
  const { default: Store } = await import(new URL("index.js", folder).href);
  return new V2Service(new Store(root, readFileSync(new URL("metadata.xml", folder), "utf8")), readFrom(folder));
}

/** The company's OData services. Each root, /odata/KIND/NAME/, has data of its own, made on first use. */
export class SampleServices {
  #services = new Map();

  /** False when the address is none of theirs. */
  async answer(/** @type {Exchange} */ exchange) {
    const { root, kind, url } = splitAddress(exchange.request.url);
    if (root && !this.#services.has(root)) this.#services.set(root, createSampleService(kind, root));
    const service = await this.#services.get(root);
    if (!service) return false;
    const { method, headers } = exchange;
    const answer = service.handle({ method, url, headers, body: (await exchange.body()).toString() });
    exchange.send(answer.status, answer.body, answer.headers);
    return true;
  }
}
