import AppConfiguration from "vek/brelm/services/AppConfiguration";
import type Button from "vek/m/Button";
import OverviewPage from "vek/ovp/app/Component";
import type { PageConfiguration } from "vek/ovp/app/configuration";
import type Main from "vek/ovp/app/Main.controller";
import ComponentContainer from "vek/ui/core/ComponentContainer";
import type View from "vek/ui/core/mvc/View";
import HashChanger from "vek/ui/core/routing/HashChanger";
import type ODataMetaModel from "vek/ui/model/odata/ODataMetaModel";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import { expect, onTestFinished } from "vitest";
import { startService } from "../../../odata/client";
import { createHost } from "../../show";

export const UI = "com.vek.vocabularies.UI.v1";

export const card = (type: string, entitySet: string, settings: object = {}) => ({
  model: "sales",
  template: `vek.ovp.cards.${type}`,
  settings: { title: entitySet, entitySet, ...settings },
});

let apps = 0;

/** An app over a service of its own. Each `open` is a new visit of the same user. */
export function defineApp(configuration: PageConfiguration, Base = OverviewPage, kind = "sales") {
  const service = startService(kind);
  const id = `overview${++apps}`;
  const settings = { annotationURI: `${service.url}annotations`, useBatch: false };
  const manifest = {
    "vek.app": { id, title: "Sales {2027}", dataSources: { [kind]: { uri: service.url } } },
    "vek.pelto": { models: { [kind]: { dataSource: kind, settings } } },
    "vek.ovp": { globalFilterModel: kind, ...configuration },
  };
  const App = Base.extend(`${id}.Component`, { metadata: { manifest } }) as unknown as typeof OverviewPage;
  const storageKeys = () => Object.keys(localStorage).filter((key) => key.includes(`"${id}"`));
  let container: ComponentContainer | undefined;
  let manageButton: Button | undefined;
  AppConfiguration._setPlace((button) => {
    manageButton = button as Button;
  });
  onTestFinished(() => {
    AppConfiguration._setPlace(undefined);
    HashChanger.getInstance().replaceHash("");
    for (const key of storageKeys()) localStorage.removeItem(key);
  });
  const host = createHost();
  Object.assign(host.style, { position: "fixed", inset: "0 auto auto 0", width: "1200px", height: "900px" });

  const wrapperOf = (cardId: string) =>
    host.querySelector(`.easyScanLayoutItemWrapper > [id$="--${cardId}"]`)?.parentElement as HTMLElement;

  return {
    App,
    service,
    host,
    storageKeys,
    wrapperOf,
    /** The cards that have their data, in the order of the markup. */
    loaded: () =>
      [...host.querySelectorAll(".easyScanLayoutItemWrapper > :has(.vekMLIB)")]
        .map((node) => node.id.split("--")[1])
        .join(" "),
    rowsOf: (cardId: string) =>
      [...(wrapperOf(cardId)?.querySelectorAll(".vekMLIB") ?? [])].map((row) => row.textContent),

    async open(annotate?: (meta: ODataMetaModel) => Promise<void>): Promise<Main> {
      container?.destroy();
      const component = new App();
      await annotate?.((component.getModel(kind) as ODataModel).getMetaModel());
      container = new ComponentContainer({ component, height: "100%" }).placeAt(host);
      // If it isn't shown, the page says why.
      await expect.poll(() => !!host.querySelector(".ovpLayoutElementShow") || host.textContent).toBe(true);
      return component.getRootControl<View>()?.getController<Main>() as Main;
    },

    /** Opens the dialog, flips the switches of the rows, and presses the buttons in turn. */
    async manage(rows: number[], ...buttons: string[]): Promise<void> {
      manageButton?.firePress();
      await expect.poll(() => document.activeElement?.closest(".vekOVPHideCardsTable")).toBeTruthy();
      for (const row of rows)
        document.querySelectorAll<HTMLElement>(".vekOVPHideCardsTable [role=checkbox]")[row].click();
      for (const text of buttons) {
        const find = () =>
          [...document.querySelectorAll<HTMLElement>(".vekMDialog button")].findLast(
            (button) => button.textContent === text,
          );
        await expect.poll(find).toBeTruthy();
        find()?.click();
      }
      await expect.poll(() => document.querySelector(".vekMDialog")).toBe(null);
    },
  };
}
