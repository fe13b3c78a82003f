import { randomUUID } from "node:crypto";
import { SAMPLE } from "./Accounts.js";

const APPLICATION = "/odata/applications/[^/]+/(?<appId>[^/]+)";
const PUSH = "/mobileservices/push/v1";

/** The mobile platform server's services for a signed-on user. What is written is kept while the server runs. */
export class Platform {
  /** The properties of each connection, by its id. */
  connections = new Map();
  /** The ids of those that their devices have given up. */
  #deleted = new Set();
  /** The properties that new connections start with. */
  defaults = {
    ConnectionLogLevel: "NONE",
    UploadLogs: false,
    FeatureVectorPolicyAllEnabled: true,
    FeatureVectorPolicy: { results: [] },
    AndroidGcmPushEnabled: true,
    AndroidGcmSenderId: "local",
    ApnsPushEnable: true,
    WnsPushEnable: true,
    PasscodePolicy: { defaultAllowed: true, minLength: 8, retryLimit: 10, lockTimeout: 300 },
  };
  logs = [];
  usageReports = [];
  /** The content that the app update fetches: `{ revision, page }` by app id. */
  bundles = new Map();
  #push;

  #routes = /** @type {[string, string, Function][]} */ ([
    ["GET HEAD", `${APPLICATION}/?`, (exchange) => exchange.json(200, { d: { EntitySets: ["Connections"] } })],
    ["POST", `${APPLICATION}/Connections`, this.#register],
    ["GET POST PUT PATCH DELETE", `${APPLICATION}/Connections\\('(?<id>[^']+)'\\)`, this.#connection],
    ["POST", "/clientlogs", this.#takeLog],
    ["POST PUT", "/clientusage", this.#takeUsage],
    ["GET", "/bundles/(?<appId>[^/]+)", this.#bundle],
    ["POST", `${PUSH}/backend/applications/(?<appId>[^/]+)/notifications`, this.#notify],
    ["PUT", `${PUSH}/runtime/applications/[^/]+/notifications/(?<id>[^/]+)/status/(?<status>[^/]+)`, this.#noteStatus],
  ]).map(([methods, path, serve]) => ({ methods: methods.split(" "), pattern: new RegExp(`^${path}$`), serve }));

  constructor(/** @type {PushService} */ push) {
    this.#push = push;
  }

  /** The function that serves a request, if it is one for this server. `path` lacks the resource path. */
  find(/** @type {Exchange} */ exchange, path, resourcePath) {
    const route = this.#routes.find(({ methods, pattern }) => methods.includes(exchange.method) && pattern.test(path));
    return route && (() => route.serve.call(this, exchange, { ...path.match(route.pattern).groups, resourcePath }));
  }

  async #register(/** @type {Exchange} */ exchange, place) {
    const { DeviceType } = await exchange.readJson();
    exchange.json(201, { d: Object.assign(this.#create(exchange, { ...place, id: randomUUID() }), { DeviceType }) });
  }

  async #connection(/** @type {Exchange} */ exchange, place) {
    // What a device has asked just before may come later.
    if (this.#deleted.has(place.id) && !this.connections.has(place.id)) return exchange.send(404);
    // A device may have registered before this server was last started.
    const connection = this.connections.get(place.id) ?? this.#create(exchange, place);
    if (exchange.method === "GET")
      return exchange.json(200, { d: { __metadata: { uri: exchange.url.href }, ...connection } });
    if (exchange.method === "DELETE") {
      this.connections.delete(place.id);
      this.#deleted.add(place.id);
    } else Object.assign(connection, await exchange.readJson());
    exchange.send(204);
  }

  #create(/** @type {Exchange} */ exchange, { id, appId, resourcePath }) {
    const connection = {
      ApplicationConnectionId: id,
      ApplicationId: appId,
      UserName: SAMPLE.user,
      ProxyApplicationEndpoint: `${exchange.origin}${resourcePath}/${appId}`,
      CollectClientUsageReports: resourcePath === "/usage",
      ...structuredClone(this.defaults),
    };
    this.connections.set(id, connection);
    return connection;
  }

  async #takeLog(/** @type {Exchange} */ exchange) {
    this.logs.push((await exchange.body()).toString());
    exchange.send(201, "Created");
  }

  async #takeUsage(/** @type {Exchange} */ exchange, { resourcePath }) {
    if (resourcePath !== "/usage") return exchange.send(403, "Usage is not collected here");
    this.usageReports.push(await exchange.readJson());
    exchange.send(201, "Created");
  }

  #bundle(/** @type {Exchange} */ exchange, { appId }) {
    const bundle = this.bundles.get(appId);
    if (!bundle) return exchange.send(404, "This app has no content");
    const etag = `"${bundle.revision}"`;
    if (exchange.headers["if-none-match"] === etag) exchange.send(304);
    else exchange.html(200, bundle.page, { etag, "content-length": Buffer.byteLength(bundle.page) });
  }

  async #notify(/** @type {Exchange} */ exchange, { appId }) {
    const connections = [...this.connections.values()].filter(({ ApplicationId }) => ApplicationId === appId);
    exchange.json(201, { notificationIds: this.#push.send(connections, await exchange.readJson()) });
  }

  #noteStatus(/** @type {Exchange} */ exchange, { id, status }) {
    if (!this.#push.statuses.has(id)) return exchange.send(404, "No such notification");
    this.#push.statuses.set(id, status);
    exchange.send(204);
  }
}
