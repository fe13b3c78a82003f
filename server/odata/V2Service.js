import { readRequests, writeAnswers } from "./multipart.js";

/** The protocol side of an OData V2 service: tokens, tunnelled methods, `$batch`, change sets that fail as a whole. */
export class V2Service {
  requests = [];
  #token = crypto.randomUUID();
  #store;
  #readDocument;
  #rigged = [];
  #refused = [];
  #creations;

  /** @param readDocument Gives the content of one of the service's documents by its name, or nothing. */
  constructor(store, readDocument) {
    this.#store = store;
    this.#readDocument = readDocument;
  }

  /** As if the session had been renewed. */
  expireToken() {
    this.#token = crypto.randomUUID();
  }

  /** Changes an entity as another user would, and gives it. */
  edit(path, changes) {
    return this.#store.edit(path, changes);
  }

  /** Stores records as they are. */
  fill(set, records) {
    this.#store.sets[set].push(...records);
  }

  clear(set) {
    this.#store.sets[set] = [];
  }

  /** The records of an entity set as they are stored. */
  stored(set) {
    return this.#store.sets[set];
  }

  /** Makes the service answer creations by this status, and the new entity's address in this header. */
  answerCreationsBy(status, header) {
    this.#creations = { status, header };
  }

  /** From now on lists come in pages, which only the links in them lead on from. */
  setPageSize(size) {
    this.#store.pageSize = size;
  }

  /** From now on a change of a part changes the whole, too: its total, and its ETag. */
  addUp() {
    this.#store.addsUp = true;
  }

  /** From now on the parts are deleted with their whole. */
  deleteAlong() {
    this.#store.deletesAlong = true;
  }

  /** From now on a change of a whole or of one of its parts gives all of them new ETags. */
  shareVersions() {
    this.#store.sharesVersions = true;
  }

  /** The next request whose method and address contain the text gets this answer; null ends its `$batch` there. */
  rig(text, answer) {
    this.#rigged.push({ text, answer });
  }

  /** From now on all requests whose method, address and payload contain the text get this answer. */
  refuse(text, answer) {
    this.#refused.push({ text, answer });
  }

  /** The service takes again what `refuse` was about. */
  relent() {
    this.#refused = [];
  }

  handle(request) {
    const { method, url, headers } = request;
    const path = url.split("?")[0];
    if (path === "$metadata" || path === "annotations") {
      return this.#takeRigged(path)?.answer ?? this.#file(`${path.replace("$", "")}.xml`, "application/xml");
    }
    if (/^pictures\/[\w-]+\.svg$/.test(path)) return this.#file(path, "image/svg+xml");
    if (method !== "GET" && method !== "HEAD" && headers["x-csrf-token"] !== this.#token) {
      this.requests.push(`refused ${method} ${url}`);
      return { status: 403, headers: { "X-CSRF-Token": "Required", "Content-Type": "text/plain" }, body: "No token" };
    }
    const answer =
      path === "$batch"
        ? (this.#takeRigged(path)?.answer ?? this.#batch(request))
        : this.#single({ ...request, method: headers["x-http-method"] ?? method }, this.requests);
    this.#store.finish?.();
    return answer;
  }

  #file(name, type) {
    const body = this.#readDocument(name);
    return body === undefined ? { status: 404 } : { status: 200, headers: { "Content-Type": type }, body };
  }

  #takeRigged(line) {
    const at = this.#rigged.findIndex(({ text }) => line.includes(text));
    return at < 0 ? undefined : this.#rigged.splice(at, 1)[0];
  }

  #batch({ headers, body }) {
    const log = [];
    this.requests.push(log);
    const answers = readRequests(headers["content-type"], body).map((part) => {
      if (Array.isArray(part)) return this.#changeSet(part, log);
      return part.method === "GET" ? this.#single(part, log) : { status: 400, body: "A change outside a change set" };
    });
    const written = writeAnswers(answers.includes(null) ? answers.slice(0, answers.indexOf(null)) : answers);
    return { status: 202, headers: { "Content-Type": written.contentType }, body: written.body };
  }

  #changeSet(requests, batchLog) {
    const log = [];
    batchLog.push(log);
    const before = structuredClone(this.#store.sets);
    /** By Content-ID: what was created, for those behind it. */
    const created = {};
    const answers = requests.map((request) => {
      const url = request.url.replace(/^\$(\w+)/, (_, id) => created[id]);
      const answer = this.#single({ ...request, url }, log);
      if (request.contentId && answer.status === 201)
        created[request.contentId] = JSON.parse(answer.body).d.__metadata.uri.split("/").at(-1);
      return request.contentId ? { ...answer, contentId: request.contentId } : answer;
    });
    const failure = answers.find(({ status }) => status >= 400);
    if (failure) this.#store.sets = before;
    return failure ?? answers;
  }

  /** The log shows a payload without its `__metadata`. */
  #single({ method, url, headers, body }, log) {
    const payload = body.trim() ? JSON.parse(body) : undefined;
    const line = `${method} ${decodeURIComponent(url)}`;
    log.push(`${line} ${payload ? JSON.stringify({ ...payload, __metadata: undefined }) : ""}`.trim());
    const rigged = this.#takeRigged(line);
    if (rigged) return rigged.answer;
    const refused = this.#refused.find(({ text }) => log.at(-1).includes(text));
    if (refused) return refused.answer;
    if (headers["x-csrf-token"] === "Fetch") return { status: 200, headers: { "X-CSRF-Token": this.#token } };

    const json = (status, data, more) => ({
      status,
      headers: { "Content-Type": "application/json", ...more },
      body: JSON.stringify(data),
    });
    try {
      const {
        status = 200,
        data,
        headers: more = {},
      } = this.#store.carryOut(method, url, headers["if-match"], payload);
      if (status === 201 && this.#creations) {
        return { status: this.#creations.status, headers: { [this.#creations.header]: data.__metadata.uri } };
      }
      if (typeof data === "number") return { status, headers: { "Content-Type": "text/plain" }, body: String(data) };
      return data ? json(status, { d: data }, more) : { status, headers: more };
    } catch (error) {
      if (error.name !== "Refusal") throw error;
      const { status, message, target, details } = error;
      const main = { code: String(status), message: { lang: "en", value: message }, target };
      return json(status, { error: { ...main, innererror: details && { errordetails: details } } });
    }
  }
}
