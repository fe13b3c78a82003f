// Serves OData services to the browser tests, from the origin of their page. See client.ts for the tests' side.
//
// /odata/KIND/NAME/ is the root of a service with data of its own, made on first use. A service has
// `handle({ method, url, headers, body })`, which gives `{ status, headers, body }` for an address relative to the
// root, and `requests`, the list of what it was asked. Its other methods are there for tests to call.
import { text } from "node:stream/consumers";
import { V2Service } from "./v2/Service.js";
import { V4Service } from "./v4/Service.js";

const KINDS = { v2: V2Service, v4: V4Service };

export function odataServices() {
  const instances = new Map();

  async function serve(request, response, next) {
    const [, root, kind, url] = /^(\/odata\/(\w+)\/[\w-]+\/)(.*)$/.exec(request.url) ?? [];
    if (!Object.hasOwn(KINDS, kind)) return next();
    if (!instances.has(root)) instances.set(root, new Instance(new KINDS[kind](root)));
    const instance = instances.get(root);
    if (url === "-/end") instances.delete(root);
    const body = await text(request);
    const answer = await (url.startsWith("-/")
      ? instance.steer(url.slice(2), JSON.parse(body))
      : instance.answer({ method: request.method, url, headers: request.headers, body }));
    response.writeHead(answer.status, { "Cache-Control": "no-store", ...answer.headers }).end(answer.body);
  }

  return {
    name: "odata-services",
    configureServer(server) {
      server.middlewares.use((request, response, next) => serve(request, response, next).catch(next));
    },
  };
}

/** A service, and a test's means to decide when its answers arrive. */
class Instance {
  #service;
  #hold;

  constructor(service) {
    this.#service = service;
  }

  async answer(request) {
    const answer = this.#service.handle(request);
    const hold = this.#hold;
    if (hold && !hold.isUsed && `${request.url} ${request.body}`.includes(hold.text)) {
      hold.isUsed = true;
      await hold.released;
    }
    return answer;
  }

  steer(command, args) {
    let result;
    if (command === "hold") {
      this.#hold = { text: args[0] };
      this.#hold.released = new Promise((release) => Object.assign(this.#hold, { release }));
    } else if (command === "release" || command === "end") {
      this.#hold?.release();
    } else {
      result = command === "requests" ? this.#service.requests : this.#service[command](...args);
    }
    return { status: 200, body: JSON.stringify(result ?? null) };
  }
}
