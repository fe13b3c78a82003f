import { AggregatingStore } from "../../AggregatingStore.js";
import { Refusal } from "../../Refusal.js";
import { createOrders } from "./data.js";

/** An analytical query over 6,000 orders: it filters them, and adds up those that are alike in the selected dimensions. */
export default class Analytics extends AggregatingStore {
  constructor(root, metadata) {
    super(root, metadata, { Sales: createOrders() });
  }

  query(set, orders, options) {
    const properties = [...this.schema.get(set).properties.values()];
    const selected = options.$select?.split(",") ?? properties.map(({ name }) => name);
    const orderedBy = options.$orderby?.split(",").map((order) => order.trim().split(" ")[0]);
    const stray = orderedBy?.find((name) => !selected.includes(name));
    if (stray) throw new Refusal(400, `${stray} is not in the result, which cannot be ordered by it`);
    return super.query(set, orders, options);
  }
}
