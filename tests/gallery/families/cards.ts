/*
 * Lays out sales cards in columns, first the card types and then the special states. The cards
 * come ready made from a shared set, and changed() derives a variant where a sample needs other
 * settings. Loading and failed cards use a template of their own and differ only in their
 * settings.
 */
import type { CardSettings } from "vek/ovp/app/configuration";
import { changed, columns } from "../cardColumns";
import type { Sample } from "../page";
import cards from "../salesCards";

/**
 * Without a state in the settings the card stands for loading; the failed one passes state
 * "Error".
 */
const loading = (settings: CardSettings) => ({ template: "vek.ovp.cards.loading", settings });

export default (): Sample[] => [
  {
    title: "Card types",
    layout: "bare",
    controls: [
      columns(
        [cards.revenue, cards.lateOrders, cards.shortcuts, cards.sellers],
        [cards.customers, cards.contracts, cards.depots, cards.hall, changed(cards.shortcuts, { listFlavor: "grid" })],
        [cards.quotes, cards.nextQuote, cards.invoices, cards.news, cards.ordersByCustomer],
      ),
    ],
  },
  {
    title: "Loading, failed and empty",
    layout: "bare",
    controls: [
      columns(
        [loading({ title: "Customer ratings", subTitle: "Last 12 months" })],
        [loading({ title: "Exchange rates", subTitle: "Against the euro", state: "Error" })],
        [changed(cards.lateOrders, { filters: [{ path: "Region", operator: "EQ", value1: "North" }] })],
      ),
    ],
  },
];
