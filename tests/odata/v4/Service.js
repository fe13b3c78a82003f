import { readRequests, writeAnswers } from "../../../server/odata/multipart.js";
import { Refusal } from "./Company.js";
import { descriptions } from "./descriptions.js";

/** The protocol side of an OData V4 service: tokens, `$batch`, change sets that succeed or fail as a whole. */
export class V4Service {
  requests = [];
  #token = crypto.randomUUID();
  #company;
  #readDocument;
  #isTerse = false;
  #goesOn = true;
  #rigged = [];
  /** @type {string[]} */
  #descriptions = [];

  /** @param readDocument Gives the content of one of the service's documents by its name. */
  constructor(company, readDocument) {
    this.#company = company;
    this.#readDocument = readDocument;
  }

  /** As if the session had been renewed. */
  expireToken() {
    this.#token = crypto.randomUUID();
  }

  /** Makes the service hand out lists in pages. */
  setPageSize(size, hasLinksOnly = false) {
    this.#company.hasLinksOnly = hasLinksOnly;
    this.#company.pageSize = size;
  }

  /** Makes the service answer a PATCH with the new ETag alone, and an action with nothing. */
  setTerse(isTerse) {
    this.#isTerse = isTerse;
  }

  /** Makes the service pass over what follows a failed part of a `$batch`, whatever it is asked. */
  stopAtFailures() {
    this.#goesOn = false;
  }

  /** From now on a change of an employee changes the team, too: its name, which tells how often, and its ETag. */
  addUp() {
    this.#company.addsUp = true;
  }

  /** From now on a change of a team or of one of its members gives all of them new ETags. */
  shareVersions() {
    this.#company.sharesVersions = true;
  }

  /** Makes the service one that knows no ETags. */
  dropETags() {
    this.#company.dropETags();
  }

  /** Makes the service carry out actions that come without an ETag. */
  trustActions() {
    this.#company.trustsActions = true;
  }

  /** Makes the service describe itself in other ways; see descriptions.js. */
  describe(...names) {
    this.#descriptions = names;
  }

  /** The next request whose method and address contain the text is not carried out, and gets this status. */
  rig(text, status) {
    this.#rigged.push({ text, status });
  }

  /** Changes an entity as another user would, and gives it. */
  edit(path, changes) {
    return this.#company.edit(path, changes);
  }

  /** Somebody else deletes an entity. */
  remove(path) {
    this.#company.carryOut("DELETE", path, this.#company.edit(path)["@odata.etag"]);
  }

  handle(request) {
    const { method, url, headers } = request;
    const path = url.split("?")[0];
    if (path === "$metadata" || path === "annotations") {
      const failure = this.#fail(`${method} ${url}`);
      if (failure) return failure;
      const document = String(this.#readDocument(`${path.replace("$", "")}.xml`));
      const body =
        path === "$metadata" ? this.#descriptions.reduce((xml, name) => descriptions[name](xml), document) : document;
      return { status: 200, headers: { "Content-Type": "application/xml" }, body };
    }
    if (method !== "GET" && method !== "HEAD" && headers["x-csrf-token"] !== this.#token) {
      this.requests.push(`refused ${method} ${url}`);
      return { status: 403, headers: { "X-CSRF-Token": "Required", "Content-Type": "text/plain" }, body: "No token" };
    }
    const failure = path === "$batch" && this.#fail(`${method} ${url}`);
    const answer = failure || (path === "$batch" ? this.#batch(request) : this.#single(request, this.requests));
    if (headers["x-csrf-token"] === "Fetch") answer.headers["X-CSRF-Token"] = this.#token;
    return answer;
  }

  /** Stops after the first part that fails, unless it is asked to go on. */
  #batch({ headers, body }) {
    const log = [];
    const answers = [];
    this.requests.push(log);
    for (const part of readRequests(headers["content-type"], body)) {
      const answer = Array.isArray(part) ? this.#changeSet(part, log) : this.#single(part, log);
      answers.push(answer);
      if (answer.status >= 400 && !(this.#goesOn && headers.prefer === "odata.continue-on-error")) break;
    }
    const written = writeAnswers(answers);
    return { status: 200, headers: { "Content-Type": written.contentType }, body: written.body };
  }

  #changeSet(requests, batchLog) {
    const log = [];
    batchLog.push(log);
    const before = structuredClone(this.#company.sets);
    const answers = requests.map((request) => ({ ...this.#single(request, log), contentId: request.contentId }));
    const failure = answers.find(({ status }) => status >= 400);
    if (failure) this.#company.sets = before;
    // The answers of a change set may come in any order.
    if (!failure) return answers.reverse();
    const refused = failure.body.startsWith("{") && JSON.parse(failure.body).error;
    return refused
      ? { ...failure, body: JSON.stringify({ error: { ...refused, "@Core.ContentID": failure.contentId } }) }
      : failure;
  }

  #single({ method, url, headers, body }, log) {
    const line = `${method} ${decodeURIComponent(url)}`;
    log.push(`${line} ${body}`.trim());
    const failure = this.#fail(line);
    if (failure) return failure;
    const json = (status, data) => ({
      status,
      headers: { "Content-Type": "application/json" },
      body: this.#write(data),
    });
    if (method === "HEAD") return { status: 200, headers: {} };
    try {
      const result = this.#company.carryOut(method, url, headers["if-match"], body ? JSON.parse(body) : undefined);
      if (method === "PATCH" && this.#isTerse) return { status: 204, headers: { ETag: result["@odata.etag"] } };
      if (method === "POST" && this.#isTerse) return { status: 204, headers: {} };
      return result ? json(200, result) : { status: 204, headers: {} };
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      const { message, status, target } = error;
      return json(status, { error: { code: String(status), message, target } });
    }
  }

  /** Where long numbers are keys, they are written as numbers, whatever the client can read. */
  #write(data) {
    const text = JSON.stringify(data);
    return this.#descriptions.includes("long numbers as keys") ? text.replace(/("ID":)"(\d{16,})"/g, "$1$2") : text;
  }

  #fail(line) {
    const at = this.#rigged.findIndex(({ text }) => line.includes(text));
    if (at < 0) return undefined;
    const [{ status }] = this.#rigged.splice(at, 1);
    if (status === 204) return { status, headers: {} };
    // With the status of a success, the page on which the user logs on anew.
    const type = status < 400 ? "text/html" : "text/plain";
    return { status, headers: { "Content-Type": type }, body: `Failed with ${status}` };
  }
}
