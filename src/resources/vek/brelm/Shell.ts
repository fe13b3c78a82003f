import MessagePage from "vek/m/MessagePage";
import type NavContainer from "vek/m/NavContainer";
import Page from "vek/m/Page";
import PageAccessibleLandmarkInfo from "vek/m/PageAccessibleLandmarkInfo";
import ComponentContainer from "vek/ui/core/ComponentContainer";
import addressHash from "vek/ui/core/routing/addressHash";
import HashChanger from "vek/ui/core/routing/HashChanger";
import type UIComponent from "vek/ui/core/UIComponent";
import Lifetime from "vek/ui/util/Lifetime";
import log from "vek.util.log";
import catalog, { type Application } from "./catalog";
import getText from "./getText";
import "./library";
import ShellHashChanger from "./ShellHashChanger";
import AppConfiguration from "./services/AppConfiguration";
import shellHash, { type ShellHash } from "./shellHash";

/**
 * Opens the app that the address names, as a page of the launchpad's container. Hashes that name no intent are left to
 * the launchpad. `start` reads the address for the first time.
 */
export default class Shell {
  private readonly lifetime = new Lifetime();
  private readonly pages: NavContainer;
  private readonly changer = new ShellHashChanger();
  private intent?: ShellHash;
  private hasMoved = false;

  constructor(pages: NavContainer, applications: Record<string, Application>) {
    this.pages = pages;
    for (const [intent, application] of Object.entries(applications)) catalog.set(intent, application);
    HashChanger.replaceHashChanger(this.changer);
    this.changer.attachEvent("shellHashChanged", this.follow, this);
  }

  start(): void {
    this.changer.init();
    this.hasMoved = false;
  }

  /** Of the open app; nothing on the launchpad's own pages. */
  getIntent(): ShellHash | undefined {
    return this.intent;
  }

  destroy(): void {
    this.lifetime.end();
    catalog.clear();
    this.changer.detachEvent("shellHashChanged", this.follow, this);
    HashChanger.replaceHashChanger(new HashChanger());
  }

  private follow(): void {
    const visit = this.lifetime.renew("visit");
    this.hasMoved = true;
    this.intent = shellHash.parse(addressHash.get());
    if (this.intent) this.open(this.intent, visit);
  }

  private async open({ semanticObject, action, params }: ShellHash, visit: Lifetime): Promise<void> {
    const application = catalog.get(`${semanticObject}-${action}`);
    const page = new Page({
      title: application?.title,
      showNavButton: true,
      enableScrolling: false,
      landmarkInfo: new PageAccessibleLandmarkInfo({ rootRole: "None" }),
      // Whoever came by a link has no page of ours to go back to.
      navButtonPress: () => (this.hasMoved ? history.back() : addressHash.set("")),
    });
    this.pages.addPage(page).to(page.getId(), "show");
    AppConfiguration._setPlace((button) => page.addHeaderContent(button));
    visit.own(() => {
      AppConfiguration._setPlace(undefined);
      if (!this.pages.bIsDestroyed) this.pages.backToTop();
      page.destroy();
    });

    const tell = (hint: string) =>
      page.addContent(
        new MessagePage({
          showHeader: false,
          icon: "vek-icon://message-error",
          text: getText("APP_FAILED"),
          description: getText(hint),
        }),
      );
    if (!application) return void tell("APP_UNKNOWN_HINT");

    const configuration = { name: application.component, url: application.url };
    page.setBusy(true);
    try {
      // Loaded first and made later: an app that the user has left meanwhile must not start its router.
      // The manifest comes first, so that the libraries that it names arrive in their bundles.
      await vek.ui.component.load({ ...configuration, manifestFirst: true, async: true });
      if (visit.hasEnded) return;
      const component = vek.ui.component({ ...configuration, componentData: componentDataOf(params, application) });
      page.addContent(new ComponentContainer({ height: "100%", component: component as UIComponent }));
    } catch (error) {
      log.error(`The app ${semanticObject}-${action} could not be opened: ${error}`);
      if (!visit.hasEnded) tell("APP_FAILED_HINT");
    }
    if (!visit.hasEnded) page.setBusy(false);
  }
}

function componentDataOf({ [shellHash.STATE]: state, ...given }: ShellHash["params"], { defaults = {} }: Application) {
  const names = Object.keys(defaults).filter((name) => !Object.hasOwn(given, name));
  const startupParameters = {
    ...given,
    ...Object.fromEntries(names.map((name) => [name, [defaults[name]].flat()])),
    ...(names.length > 0 && { "vek-brelm-defaultedParameterNames": [JSON.stringify(names)] }),
  };
  return { startupParameters, ...(state && { [shellHash.STATE]: state }) };
}
