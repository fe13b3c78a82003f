import { EntityStore } from "../../EntityStore.js";
import { Refusal } from "../../Refusal.js";
import { createOrders } from "./data.js";

/** An analytical query over 6,000 orders: it filters them, and adds up those that are alike in the selected dimensions. */
export default class Analytics extends EntityStore {
  constructor(root, metadata) {
    super(root, metadata, { Sales: createOrders() });
  }

  query(set, orders, options) {
    const properties = [...this.schema.get(set).properties.values()];
    const selected = options.$select?.split(",") ?? properties.map(({ name }) => name);
    const orderedBy = options.$orderby?.split(",").map((order) => order.trim().split(" ")[0]);
    const stray = orderedBy?.find((name) => !selected.includes(name));
    if (stray) throw new Refusal(400, `${stray} is not in the result, which cannot be ordered by it`);

    // A text stands for its dimension.
    const withRole = (role) =>
      properties
        .filter(({ attributes }) => attributes["vek:aggregation-role"] === role)
        .filter(({ name, attributes }) => selected.includes(name) || selected.includes(attributes["vek:text"]))
        .map(({ name }) => name);
    const [dimensions, measures] = ["dimension", "measure"].map(withRole);

    const results = new Map();
    for (const order of super.query(set, orders, options)) {
      const ID = dimensions.map((name) => `${name}:${order[name].valueOf()}`).join(";");
      const result = results.get(ID);
      if (result) for (const name of measures) result[name] += order[name];
      else results.set(ID, { ...order, ID });
    }
    return [...results.values()];
  }
}
