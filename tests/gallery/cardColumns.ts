// Cards over the sample service "sales", without a page around them.
import HBox from "vek/m/HBox";
import VBox from "vek/m/VBox";
import type { CardSettings } from "vek/ovp/app/configuration";
import ComponentContainer from "vek/ui/core/ComponentContainer";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";

interface Card {
  template: string;
  settings: CardSettings;
}

const SERVICE = "/odata/sales/gallery/";
// A page would have brought the library along.
vek.ui.getCore().loadLibrary("vek.ovp");
const model = new ODataModel(SERVICE, { annotationURI: `${SERVICE}annotations` });
await model.getMetaModel().loaded();

function create({ template, settings }: Card): ComponentContainer {
  const componentData = { model, cardId: settings.title, settings: { showDateInRelativeFormat: false, ...settings } };
  return new ComponentContainer({ component: vek.ui.component({ name: template, componentData }) });
}

export function columns(...lists: Card[][]): HBox {
  const items = lists.map((list) => new VBox({ renderType: "Bare", items: list.map(create) }));
  return new HBox({ wrap: "Wrap", alignItems: "Start", items }).addStyleClass("columns");
}

export const changed = (card: Card, settings: CardSettings) => ({
  ...card,
  settings: { ...card.settings, ...settings },
});
