import type { CardSettings } from "vek/ovp/app/configuration";
import CommonUtils from "vek/ovp/cards/CommonUtils";
import type Card from "vek/ovp/cards/generic/Card.controller";
import type { CardData } from "vek/ovp/cards/generic/componentData";
import BusyIndicator from "vek/ui/core/BusyIndicator";
import ComponentContainer from "vek/ui/core/ComponentContainer";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type View from "vek/ui/core/mvc/View";
import type UIComponent from "vek/ui/core/UIComponent";
import type NavigationHandler from "vek/ui/generic/app/navigation/service/NavigationHandler";
import SelectionVariant from "vek/ui/generic/app/navigation/service/SelectionVariant";
import selections from "vek/ui/generic/app/navigation/service/selections";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import { onTestFinished, vi } from "vitest";
import { startService } from "../../../../odata/client";
import { own, show } from "../../../show";

export const UI = "com.vek.vocabularies.UI.v1";

export async function startSales(options: object = {}, kind = "sales") {
  const service = startService(kind);
  const model = own(new ODataModel(service.url, { annotationURI: `${service.url}annotations`, ...options }));
  await model.getMetaModel().loaded();
  const reads = async () =>
    (await service.requests()).flat(2).filter((line) => /^GET \w+(?!.*\$count)/.test(String(line)));
  return { service, model, reads };
}

export function showCard(
  model: ODataModel,
  { template, settings }: { template: string; settings: CardSettings },
  changes: CardSettings = {},
  data: Partial<CardData> = {},
) {
  const componentData = { model, cardId: "card", settings: { ...settings, ...changes }, ...data };
  const component = vek.ui.component<UIComponent>({ name: template, componentData });
  const container = show(new ComponentContainer({ component, width: "360px" }));
  const view = component.getRootControl<View>() as View;
  const all = (selector: string) => [...(container.getDomRef()?.querySelectorAll<HTMLElement>(selector) ?? [])];
  // biome-ignore lint/performance/useDomNodeTextContent: only what is seen counts, with its lines apart.
  const texts = (selector: string) => all(selector).map((node) => node.innerText.replace(/\s+/g, " ").trim());
  return { container, component, view, controller: view?.getController<Card>() as Card, all, texts };
}

/** Notes where cards lead, with the selection that they hand over as "Property Sign Option Low". */
export function watchNavigation() {
  const trips: { intent: string; selection: string[]; own: string[] }[] = [];
  const spell = (text: string) =>
    (new SelectionVariant(text).toJSONObject().SelectOptions ?? []).flatMap(({ PropertyName, Ranges = [] }) =>
      Ranges.map(({ Sign, Option, Low }) => `${PropertyName} ${Sign} ${Option} ${Low}`),
    );
  const handler = {
    mixAttributesAndSelectionVariant: (attributes: object, text: string) => selections.mix(attributes, text, 0),
    navigate(object: string, action: string, selection: string, state: { selectionVariant: string }) {
      trips.push({ intent: `${object}-${action}`, selection: spell(selection), own: spell(state.selectionVariant) });
    },
  };
  CommonUtils.enable(undefined, handler as unknown as NavigationHandler);
  vi.spyOn(BusyIndicator, "show").mockImplementation(() => {});
  onTestFinished(() => CommonUtils.enable(undefined, undefined));
  return trips;
}

export const actionDialog = () => ElementRegistry.byId("ovpCardActionDialog") as VekTypes["vek.m.Dialog"];

export function press(node: Element | null | undefined, keyCode: number, more: KeyboardEventInit = {}): void {
  node?.dispatchEvent(new KeyboardEvent("keydown", { keyCode, bubbles: true, cancelable: true, ...more }));
}
