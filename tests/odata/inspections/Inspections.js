import { Refusal } from "../v4/Company.js";

const MACHINES = ["Lathe 4", "Press 2", "Milling centre", "Paint line", "Crane 7", "Oven 1"];
const ETAG = "@odata.etag";

/** What metadata.xml describes. No inspection is passed before its cost is known. */
export class Inspections {
  #hasETags;
  sets = {
    Inspections: MACHINES.map((Machine, i) => ({
      ID: 1012 + i,
      Machine,
      Planned: `2027-02-0${i + 1}`,
      Cost: i ? "1250.50" : null,
      Result: "Open",
    })),
    Findings: [
      { ID: 1, InspectionID: 1012, Text: "Oil below the spindle", Repaired: false },
      { ID: 2, InspectionID: 1012, Text: "Guard is loose", Repaired: true },
    ],
  };

  /** @param hasETags Whether each change and deletion needs the record's present ETag. */
  constructor(hasETags = false) {
    this.#hasETags = hasETags;
    for (const record of Object.values(this.sets).flat()) this.#renew(record);
  }

  carryOut(method, url, eTag, payload) {
    const [path, query] = decodeURIComponent(url).split("?");
    const [, set, key, step] = /^(\w+)(?:\((\d+)\)(?:\/(.*))?)?$/.exec(path) ?? [];
    if (method === "POST" && path === "CreateInspection") {
      return this.#add("Inspections", { Machine: "", Planned: null, Cost: null, ...payload });
    }
    const list = this.sets[set] ?? refuse(404, `There is no ${path}`);
    const options = new URLSearchParams(query);
    if (!key)
      return {
        value: list
          .filter(isFound(options))
          .sort(by(options))
          .slice(...pageOf(options)),
      };

    const record = list.find(({ ID }) => ID === Number(key)) ?? refuse(404, `There is no ${path}`);
    if (step === "Findings") return { value: this.#findingsOf(record) };
    if (method === "GET") return options.has("$expand") ? { ...record, Findings: this.#findingsOf(record) } : record;
    if (this.#hasETags && eTag !== "*" && eTag !== record[ETAG]) refuse(412, "Changed by somebody else");
    if (step) return this.#add("Findings", { InspectionID: record.ID, Text: "", Repaired: false });
    if (method === "PATCH") return this.#change(record, payload);
    this.sets[set] = list.filter((other) => other !== record);
  }

  #findingsOf({ ID }) {
    return this.sets.Findings.filter(({ InspectionID }) => InspectionID === ID);
  }

  #add(set, values) {
    const record = { ID: Math.max(...this.sets[set].map(({ ID }) => ID)) + 1, ...values };
    this.sets[set].push(record);
    return this.#renew(record);
  }

  #change(record, changes) {
    const changed = { ...record, ...changes };
    if (changed.Result === "Passed" && !changed.Cost) refuse(400, "Enter the cost first");
    return this.#renew(Object.assign(record, changes));
  }

  #renew(record) {
    if (this.#hasETags) record[ETAG] = `W/"${crypto.randomUUID()}"`;
    return record;
  }
}

/** @returns {never} */
function refuse(status, message) {
  throw new Refusal(status, message);
}

function isFound(options) {
  const [, name, text] = /^contains\((\w+),'(.*)'\)$/.exec(options.get("$filter") ?? "") ?? [];
  return (record) => !name || record[name].includes(text);
}

function by(options) {
  const name = options.get("$orderby") ?? "ID";
  return (a, b) => (a[name] < b[name] ? -1 : 1);
}

function pageOf(options) {
  const start = Number(options.get("$skip") ?? 0);
  return [start, start + Number(options.get("$top") ?? Infinity)];
}
