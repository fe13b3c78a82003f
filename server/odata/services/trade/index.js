/*
 * Turns short rows of customers, orders and totals into the records that an aggregating store
 * starts with. Customers and orders exist twice under the same number, once active and once as a
 * draft, so a lookup needs IsActiveEntity too. Totals are written out by hand, not added up from
 * the orders.
 */
import { AggregatingStore } from "../../AggregatingStore.js";
import { Refusal } from "../../Refusal.js";

const Region = { C1: "North", C2: "South", C3: "South" };
const NAMES = { C1: "Tarn Bridges", C2: "Sollu Boats", C3: "Ardea Glass" };

/** @type {[string, string, number, string][]} */
const ORDERS = [
  ["C1", "Open", 1250, "EUR"],
  ["C1", "Open", 0.45, "EUR"],
  ["C1", "Sent", 980, "EUR"],
  ["C2", "Open", 4100, "GBP"],
  ["C2", "Sent", 640.5, "GBP"],
  ["C3", "Open", 12.4, "EUR"],
];

/** With credit notes, and with what nobody has planned. */
/** @type {[string, string, string, number, number | null][]} */
const TOTALS = [
  ["North", "Boats", "EUR", 11_500_000, 12_000_000],
  ["North", "Nets", "EUR", 2_600_000, 2_500_000],
  ["North", "Repairs", "EUR", -1_400_000, -1_500_000],
  ["South", "Boats", "EUR", 4_900_000, 4_000_000],
  ["South", "Boats", "GBP", 3_400_000, 3_100_000],
  ["South", "Nets", "GBP", 0.45, null],
];

/** A trading company: what the sales service has not. Keys of several parts, drafts, two currencies, labels that are alike. */
export default class Trade extends AggregatingStore {
  constructor(root, metadata) {
    // Six rows give twelve orders: 1001 to 1006 as active ones, then the same numbers as drafts. A
    // draft has the amount 1, whatever its row says.
    const drafts = [true, false].flatMap((IsActiveEntity) =>
      ORDERS.map(([CustomerID, Status, Amount, Currency], index) => ({
        ...{ OrderID: `${1001 + index}`, IsActiveEntity, CustomerID, Region: Region[CustomerID], Status },
        ...{ Amount: IsActiveEntity ? Amount : 1, Currency, Due: new Date(Date.UTC(2027, 0, 10 + index)), Fee: 0 },
      })),
    );
    super(root, metadata, {
      Customers: Object.entries(NAMES).flatMap(([CustomerID, Name]) =>
        [true, false].map((IsActiveEntity) => ({
          ...{ CustomerID, IsActiveEntity, Name, Region: Region[CustomerID] },
          ...{ Debt: CustomerID === "C2" ? 4740.5 : 1262.85, Currency: CustomerID === "C2" ? "GBP" : "EUR" },
        })),
      ),
      Orders: drafts,
      Totals: TOTALS.map(([region, Line, Currency, Sold, Planned], index) => ({
        ...{ ID: String(index), Region: region, Line, Currency, Sold, Planned },
      })),
    });
  }

  functions = {
    Postpone: ({ OrderID, IsActiveEntity, Due, Fee }) => {
      // Postponing the draft leaves its active twin as it was, and the other way round. As the
      // status is part of the search, a second call finds nothing and is refused like an unknown
      // number.
      const order = this.sets.Orders.find(
        (one) => one.OrderID === OrderID && one.IsActiveEntity === IsActiveEntity && one.Status === "Open",
      );
      if (!order) throw new Refusal(400, `The order ${OrderID} is not open`);
      return { data: this.show("Orders", Object.assign(order, { Due, Fee, Status: "Postponed" })) };
    },
  };
}
