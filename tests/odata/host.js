// Serves OData services to the browser tests, from the origin of their page. See client.ts for the tests' side.
//
// /odata/KIND/NAME/ is the root of a service with data of its own, made on first use. A service has
// `handle({ method, url, headers, body })`, which gives `{ status, headers, body }` for an address relative to the
// root, and `requests`, the list of what it was asked. Its other methods are there for tests to call.
import { text } from "node:stream/consumers";
import { readFrom } from "../../server/odata/readFrom.js";
import { createSampleService, splitAddress } from "../../server/odata/SampleServices.js";
import { V2Service } from "../../server/odata/V2Service.js";
import { gateways } from "./gateways.js";
import { Lists } from "./lists/Lists.js";
import { Shop } from "./v2/Shop.js";
import { Company } from "./v4/Company.js";
import { V4Service } from "./v4/Service.js";

const readLists = readFrom(new URL("lists/", import.meta.url));

/** The services for the tests alone; all other kinds are the sample server's. */
const KINDS = {
  v2: (root) => new V2Service(new Shop(root), readFrom(new URL("v2/", import.meta.url))),
  /** The same, where products go with their supplier. */
  v2parts: (root) =>
    new V2Service(new Shop(root), (name) => describeParts(readFrom(new URL("v2/", import.meta.url))(name))),
  lists: (root) => new V2Service(new Lists(root, String(readLists("metadata.xml"))), readLists),
  v4: () => new V4Service(new Company(), readFrom(new URL("v4/", import.meta.url))),
};

const describeParts = (text) =>
  String(text)
    .replace(/(Role="Source" [^>]*Multiplicity="0..1")\/>/, '$1><OnDelete Action="Cascade"/></End>')
    .replace(
      "</Association>",
      `<ReferentialConstraint>
         <Principal Role="Source"><PropertyRef Name="ID"/></Principal>
         <Dependent Role="Goods"><PropertyRef Name="SupplierID"/></Dependent>
       </ReferentialConstraint></Association>`,
    );

async function createInstance(kind, root) {
  const service = Object.hasOwn(KINDS, kind) ? KINDS[kind](root) : await createSampleService(kind, root);
  return service && new Instance(service);
}

export function odataServices() {
  const instances = new Map();

  async function serve(request, response, next) {
    const { root, kind, url } = splitAddress(request.url);
    if (root && !instances.has(root)) instances.set(root, createInstance(kind, root));
    const instance = await instances.get(root);
    if (!instance) return next();
    if (url === "-/end") instances.delete(root);
    const body = await text(request);
    const answer = await (url.startsWith("-/")
      ? instance.steer(url.slice(2), JSON.parse(body))
      : instance.answer({ method: request.method, url, headers: request.headers, body }));
    // Before its first byte is there, the browser would send the request again.
    if (!answer) response.writeHead(200).write(" ", () => response.destroy());
    else response.writeHead(answer.status, { "Cache-Control": "no-store", ...answer.headers }).end(answer.body);
  }

  return {
    name: "odata-services",
    configureServer(server) {
      server.middlewares.use((request, response, next) =>
        serve(request, response, next).catch((error) => {
          // A page that has broken its request off waits for no answer.
          if (!request.complete) return;
          // Vite would tell of the error in the page, where its notice would lie over all tests that follow.
          console.error(error);
          response.writeHead(500).end(String(error));
        }),
      );
    },
  };
}

/** A service, and a test's means to decide when its answers arrive. */
class Instance {
  #service;
  /** The service as the page sees it. */
  #seen;
  /** Those that wait for their requests. */
  #holds = [];
  #held = [];

  constructor(service) {
    this.#service = this.#seen = service;
  }

  async answer(request) {
    const hold = this.#holds.find(({ text }) => `${request.url} ${request.body}`.includes(text));
    if (hold && !hold.isForAll) this.#holds = this.#holds.filter((other) => other !== hold);
    if (hold?.isOnItsWay) await hold.released;
    if (hold?.isRepeated) this.#seen.handle(request);
    const answer = this.#seen.handle(request);
    await hold?.released;
    return hold?.isLost ? undefined : answer;
  }

  steer(command, args) {
    let result;
    if (["hold", "holdAll", "delay"].includes(command)) {
      const hold = { text: args[0], isForAll: command === "holdAll", isOnItsWay: command === "delay" };
      hold.released = new Promise((release) => Object.assign(hold, { release }));
      this.#holds.push(hold);
      this.#held.push(hold);
    } else if (command === "lose") {
      this.#holds.push({ text: args[0], isLost: true });
    } else if (command === "repeat") {
      this.#holds.push({ text: args[0], isRepeated: true });
    } else if (command === "release" || command === "end") {
      for (const hold of this.#held.filter(({ text }) => !args[0] || text === args[0])) hold.release();
      this.#holds = this.#holds.filter((hold) => !hold.isForAll);
    } else if (command === "behave") {
      for (const manner of args) this.#seen = gateways[manner](this.#seen);
    } else {
      result = command === "requests" ? this.#service.requests : this.#service[command](...args);
    }
    return { status: 200, body: JSON.stringify(result ?? null) };
  }
}
