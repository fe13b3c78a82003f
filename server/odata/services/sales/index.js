import { AggregatingStore } from "../../AggregatingStore.js";
import { Refusal } from "../../Refusal.js";
import { createData } from "./data.js";

/** The sales of a maker of pumps and valves, for the overview page. */
export default class Sales extends AggregatingStore {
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

  /** A new item gets the next position. */
  create(set, values) {
    if (set !== "Items") return super.create(set, values);
    const positions = this.sets.Items.filter(({ OrderID }) => OrderID === values.OrderID).map(
      ({ Position }) => Position,
    );
    return super.create(set, { ...values, Position: Math.max(0, ...positions) + 1 });
  }

  /** Link lists send a function's name along, in a parameter that is no literal. */
  carryOut(method, url, ...rest) {
    return super.carryOut(method, url.replace(/\bFunctionImport=[^&]*/, ""), ...rest);
  }

  #decide(id, changes) {
    const quote = this.sets.Quotes.find(({ QuoteID }) => QuoteID === id);
    if (quote?.Status !== "Open") throw new Refusal(400, `The quote ${id} is not open`);
    return { data: this.show("Quotes", Object.assign(quote, changes)) };
  }
}
