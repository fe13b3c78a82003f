import { AggregatingStore } from "../../AggregatingStore.js";
import { notices } from "../../notices.js";
import { Refusal } from "../../Refusal.js";
import { createData } from "./data.js";

/** The sales of a maker of pumps and valves, for the overview page. */
export default class Sales extends AggregatingStore {
  constructor(root, metadata) {
    super(root, metadata, createData(root));
  }

  functions = {
    Approve: ({ QuoteID }, ifMatch) => this.#decide(QuoteID, { Status: "Approved" }, ifMatch),
    Reject: ({ QuoteID, Reason }, ifMatch) => {
      if (!Reason) throw new Refusal(400, "A rejection needs a reason", "Reason");
      return this.#decide(QuoteID, { Status: "Rejected", Reason }, ifMatch);
    },
    SendReminders: () => {
      const isOpen = ({ Status }) => Status === "Disputed" || Status === "In review";
      const customers = new Set(this.sets.Invoices.filter(isOpen).map(({ Customer }) => Customer));
      return { status: 204, headers: succeeded(`${customers.size} customers have been reminded.`) };
    },
  };

  /** Nobody approves a value that they haven't seen. */
  etagOf(set, { Amount, Discount, Status }) {
    return set === "Quotes" ? `W/"${Amount}-${Discount}-${Status}"` : undefined;
  }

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

  #decide(id, changes, ifMatch) {
    const quote = this.sets.Quotes.find(({ QuoteID }) => QuoteID === id);
    if (quote?.Status !== "Open") throw new Refusal(400, `The quote ${id} is not open`);
    this.checkMatch("Quotes", quote, ifMatch);
    const headers = succeeded(`${id} is ${changes.Status.toLowerCase()}.`);
    return { data: this.show("Quotes", Object.assign(quote, changes)), headers };
  }
}

const succeeded = (message) => notices.headersFor([notices.of("success", message)]);
