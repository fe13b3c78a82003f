import { EntityStore } from "../../EntityStore.js";
import { Refusal } from "../../Refusal.js";
import { createData } from "./data.js";

/** The sales of a maker of pumps and valves, for the overview page. */
export default class Sales extends EntityStore {
  constructor(root, metadata) {
    super(root, metadata, createData(root));
  }

  functions = {
    Approve: ({ QuoteID }) => this.#decide(QuoteID, { Status: "Approved" }),
    Reject: ({ QuoteID, Reason }) => {
      if (!Reason) throw new Refusal(400, "A rejection needs a reason", "Reason");
      return this.#decide(QuoteID, { Status: "Rejected", Reason });
    },
    SendReminders: () => ({ status: 204 }),
  };

  /** Link lists send a function's name along, in a parameter that is no literal. */
  carryOut(method, url, ...rest) {
    return super.carryOut(method, url.replace(/\bFunctionImport=[^&]*/, ""), ...rest);
  }

  /** The figures are analytical: they are summed up over the dimensions that a request leaves out. */
  query(set, entities, options) {
    const found = super.query(set, entities, options);
    if (set !== "Figures" || !options.$select) return found;
    const withRole = (role) =>
      [...this.schema.get(set).properties.values()]
        .filter(({ attributes }) => attributes["vek:aggregation-role"] === role)
        .map(({ name }) => name);
    const dimensions = withRole("dimension").filter((name) => options.$select.split(",").includes(name));
    const totals = new Map();
    for (const figure of found) {
      const group = Object.fromEntries(dimensions.map((name) => [name, figure[name]]));
      // Totals under different filters are different entities.
      const ID = Buffer.from(JSON.stringify([group, options.$filter])).toString("base64url");
      if (!totals.has(ID)) totals.set(ID, { ID, ...group });
      const total = totals.get(ID);
      for (const name of withRole("measure")) total[name] = (total[name] ?? 0) + figure[name];
    }
    return [...totals.values()];
  }

  #decide(id, changes) {
    const quote = this.sets.Quotes.find(({ QuoteID }) => QuoteID === id);
    if (quote?.Status !== "Open") throw new Refusal(400, `The quote ${id} is not open`);
    return { data: this.show("Quotes", Object.assign(quote, changes)) };
  }
}
