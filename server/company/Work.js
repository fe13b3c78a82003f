import { HttpError } from "../Exchange.js";

const records = (fields, ...rows) => rows.map((row) => Object.fromEntries(fields.map((name, i) => [name, row[i]])));

/** What each user starts with. */
const SAMPLES = {
  approvals: records(
    ["id", "title", "from", "amount", "icon", "reason"],
    ["1", "Two pallet trucks", "Rita Okafor", 3912.5, "truck", "The old ones have failed their safety check."],
    ["2", "Trade fair in Lyon", "Lars Brandt", 1480, "briefcase", "Stand, train and two nights for two people."],
    ["3", "Packaging for spring", "Mei Sato", 12480, "package", "Ordering before March saves eight per cent."],
    ["4", "Camera for inspections", "Tomás Reyes", 764.2, "camera", "To document damage when goods arrive."],
  ),
  tasks: records(
    ["id", "title", "done"],
    ["1", "Call Halvorsen Freight about the delay", false],
    ["2", "Check the quarter's stock count", false],
    ["3", "Prepare Thursday's supplier review", false],
    ["4", "Sign the new safety rules", true],
    ["5", "Welcome the two apprentices", true],
  ),
  leave: {
    days: 30,
    requests: records(
      ["id", "kind", "from", "to", "days", "status", "state"],
      ["1", "Holiday", "2026-07-06", "2026-07-21", 12, "Approved", "Success"],
    ),
  },
};

const daysLeft = ({ days, requests }) => requests.reduce((left, request) => left - request.days, days);

/** Each puts one entry. The sender names new ones, so that one whose answer was lost can be sent again. */
const CHANGES = {
  approvals({ approvals }, id, { decision }) {
    const request = approvals.find((other) => other.id === id);
    if (!request || !["Approved", "Rejected"].includes(decision)) throw new HttpError(400, "No such decision");
    request.decision ??= decision;
    if (request.decision !== decision)
      throw new HttpError(409, `“${request.title}” has already been ${request.decision.toLowerCase()}.`);
  },
  tasks({ tasks }, id, { title, done }) {
    const task = tasks.find((other) => other.id === id);
    const entry = { id, title: String(title), done: Boolean(done) };
    if (task) Object.assign(task, entry);
    else tasks.unshift(entry);
  },
  leave({ leave }, id, { kind, from, to, days }) {
    // It may have been approved since.
    if (leave.requests.some((request) => request.id === id)) return;
    const left = daysLeft(leave);
    if (!Number.isInteger(days) || days < 1 || days > left) throw new HttpError(409, `You have ${left} days left.`);
    const dates = { from: String(from), to: String(to) };
    leave.requests.unshift({ id, kind: String(kind), ...dates, days, status: "Requested", state: "Warning" });
  },
};

/** What users have to decide and to do, and the leave that they have asked for. It is kept while the server runs. */
export class Work {
  #byOwner = new Map();

  /** `path` is empty, or names the entry that is put. The answer is all that its owner has by then. */
  async answer(/** @type {Exchange} */ exchange, owner, path) {
    if (!this.#byOwner.has(owner)) this.#byOwner.set(owner, structuredClone(SAMPLES));
    const work = this.#byOwner.get(owner);
    const [kind, id] = path.split("/");
    if (exchange.method === "PUT" && Object.hasOwn(CHANGES, kind) && id)
      CHANGES[kind](work, id, await exchange.readJson());
    else if (exchange.method !== "GET" || path) throw new HttpError(404, "There is no such work");
    const approvals = work.approvals.filter(({ decision }) => !decision);
    exchange.json(200, { ...work, approvals, leave: { ...work.leave, left: daysLeft(work.leave) } });
  }
}
