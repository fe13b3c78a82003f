import HBox from "vek/m/HBox";
import VBox from "vek/m/VBox";
import type { CardSettings } from "vek/ovp/app/configuration";
import ComponentContainer from "vek/ui/core/ComponentContainer";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { Sample } from "../page";
import cards from "../salesCards";

const SERVICE = "/odata/sales/gallery/";
const model = new ODataModel(SERVICE, { annotationURI: `${SERVICE}annotations` });
await model.getMetaModel().loaded();

function create({ template, settings }: { template: string; settings: CardSettings }): ComponentContainer {
  const componentData = { model, cardId: settings.title, settings: { showDateInRelativeFormat: false, ...settings } };
  return new ComponentContainer({ component: vek.ui.component({ name: template, componentData }) });
}

function columns(...lists: { template: string; settings: CardSettings }[][]): HBox {
  const items = lists.map((list) => new VBox({ renderType: "Bare", items: list.map(create) }));
  return new HBox({ wrap: "Wrap", alignItems: "Start", items }).addStyleClass("columns");
}

const changed = (card: (typeof cards)["news"], settings: CardSettings) => ({
  ...card,
  settings: { ...card.settings, ...settings },
});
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
