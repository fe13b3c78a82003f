import failurePage from "vek/m/helpers/failurePage";
import type NavContainer from "vek/m/NavContainer";
import Page from "vek/m/Page";
import PageAccessibleLandmarkInfo from "vek/m/PageAccessibleLandmarkInfo";
// Knows of a press before the next app has come.
import "vek/m/routing/leftPopups";
import ComponentContainer from "vek/ui/core/ComponentContainer";
import addressHash from "vek/ui/core/routing/addressHash";
import goBack from "vek/ui/core/routing/goBack";
import HashChanger from "vek/ui/core/routing/HashChanger";
import recovery from "vek/ui/core/routing/recovery";
import type UIComponent from "vek/ui/core/UIComponent";
import build from "vek/ui/loader/build";
import sentChanges from "vek/ui/model/sentChanges";
import Lifetime from "vek/ui/util/Lifetime";
import log from "vek.util.log";
import objects from "vek.util.objects";
import AddressGuard from "./AddressGuard";
import AppUpdate from "./AppUpdate";
import Container from "./Container";
import catalog, { type Application } from "./catalog";
import firstApps from "./firstApps";
import getText from "./getText";
import "./library";
import LeaveQuestion from "./LeaveQuestion";
import LossReport from "./LossReport";
import OpenApp from "./OpenApp";
import offerReload from "./offerReload";
import recover from "./recover";
import ShellHashChanger from "./ShellHashChanger";
import AppConfiguration from "./services/AppConfiguration";
import shellHash, { type ShellHash } from "./shellHash";

/** The timer that runs while the user has agreed to leave the launchpad with all that isn't saved. */
const AGREED = "agreed";
/** In milliseconds, for the launchpad's own page to come first. */
const PAGE_FIRST = 500;

/**
 * Opens the app that the address names, as a page of the launchpad's container. Hashes that name no intent are left to
 * the launchpad. `start` reads the address for the first time.
 */
export default class Shell {
  private readonly lifetime = new Lifetime();
  private readonly pages: NavContainer;
  private readonly changer = new ShellHashChanger();
  private intent?: ShellHash;
  private userKnown: Promise<unknown> = Promise.resolve();
  private readonly question = new LeaveQuestion();
  private readonly losses = this.lifetime.own(new LossReport());
  private readonly guard = this.lifetime.own(new AddressGuard((hash, go) => this.isHeld(hash, go)));
  private app?: OpenApp;

  constructor(pages: NavContainer, applications: Record<string, Application>) {
    this.pages = pages;
    for (const [intent, application] of Object.entries(applications)) catalog.set(intent, application);
    HashChanger.replaceHashChanger(this.changer);
    this.changer.attachEvent("shellHashChanged", this.follow, this);
    Container._setLeaving(() => this.mayLeave());
    this.lifetime.own(() => Container._setLeaving(undefined));
    this.lifetime.own(() => delete build.onReplaced);
    this.lifetime.listen(window, "beforeunload", (event) => {
      // The launchpad's own pages ask by listeners of theirs, which come later.
      if (this.lifetime.isPending(AGREED)) event.stopImmediatePropagation();
      // What is on its way to a service outlasts the app, but not the page.
      else if (this.app?.hasUnsavedWork() || sentChanges.areUnderWay()) event.preventDefault();
    });
  }

  /** @param userKnown Apps wait for it: what a user has stored for them is read as they start. */
  start(userKnown?: Promise<unknown>): void {
    this.userKnown = Promise.resolve(userKnown);
    this.changer.init();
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

  /** As long as the user has to be asked, the page stays as it is. */
  private isHeld(hash: string, go: () => void): boolean {
    const { app } = this;
    if (!app || shellHash.split(hash).shellPart === app.shellPart || !app.hasUnsavedWork()) return false;
    this.ask(app, (mayLeave) => mayLeave && go());
    return true;
  }

  private async ask(app: OpenApp, onAnswer: (mayLeave: boolean) => void): Promise<void> {
    const attempt = this.lifetime.renew("leaving");
    const isLost = await app.keepsUnsavedWork();
    if (attempt.hasEnded) return onAnswer(false);
    if (!isLost) return onAnswer(true);
    this.question.ask(app.title, (mayLeave) => {
      if (mayLeave) app.release();
      onAnswer(mayLeave);
    });
  }

  private async mayLeave(): Promise<boolean> {
    const { app } = this;
    if (app?.hasUnsavedWork() && !(await new Promise((resolve) => this.ask(app, resolve)))) return false;
    // Some pages only hand the browser a text, which no other event takes.
    const event = document.createEvent("BeforeUnloadEvent");
    event.initEvent("beforeunload", false, true);
    if (dispatchEvent(event) && !event.returnValue) return true;
    return new Promise((resolve) =>
      this.question.ask(document.title, (mayLeave) => {
        if (mayLeave) this.lifetime.start(AGREED, OpenApp.RELEASE, () => {});
        resolve(mayLeave);
      }),
    );
  }

  private follow(): void {
    const visit = this.lifetime.renew("visit");
    build.onReplaced = () => offerReload("UPDATED", visit);
    this.intent = shellHash.parse(addressHash.get());
    if (this.intent) this.open(this.intent, visit);
    else this.fetchAhead(visit);
  }

  private async fetchAhead(visit: Lifetime): Promise<void> {
    // To others, a server may answer with its sign-on.
    await Promise.allSettled([this.userKnown]);
    visit.start("libraries", PAGE_FIRST, () => firstApps.fetchLibraries(visit));
  }

  private async open({ semanticObject, action, params }: ShellHash, visit: Lifetime): Promise<void> {
    const application = catalog.get(`${semanticObject}-${action}`);
    const page = new Page({
      showNavButton: true,
      enableScrolling: false,
      // There from the start: with new content, the page would be drawn anew, and its button lose the focus.
      content: new ComponentContainer({ height: "100%" }),
      landmarkInfo: new PageAccessibleLandmarkInfo({ rootRole: "None" }),
      // Whoever came by a link has no page of ours to go back to.
      navButtonPress: () => (this.guard.hasFormerEntry() ? goBack() : addressHash.set("")),
    });
    if (application) page.setTitle(application.title);
    this.pages.addPage(page).to(page.getId(), "show");
    const titleBefore = document.title;
    // By it people find a tab of the browser again, or an entry of its history.
    if (application) document.title = application.title;
    AppConfiguration._setPlace((button) => page.addHeaderContent(button));
    visit.own(() => {
      document.title = titleBefore;
      AppConfiguration._setPlace(undefined);
      if (!this.pages.bIsDestroyed) this.pages.backToTop();
      page.destroy();
    });

    page.setBusy(true);
    const failure = application ? await this.tryToStart(application, params, page, visit) : "APP_UNKNOWN_HINT";
    if (visit.hasEnded) return;
    page.setBusy(false);
    if (!failure) return;
    const notice = failurePage(getText("APP_FAILED"), () => this.follow());
    if (failure !== "FAILED") notice.setDescription(getText(failure)).destroyButtons();
    page.destroyContent().addContent(notice);
  }

  /** Gives the key of the text that says why the app doesn't open; "FAILED" if it may the next time. */
  private async tryToStart(...given: Parameters<Shell["startApp"]>): Promise<string | undefined> {
    const [{ title, component }, , , visit] = given;
    for (const isLastTry of [false, true]) {
      try {
        await this.startApp(...given);
        return undefined;
      } catch (error) {
        if (visit.hasEnded) return undefined;
        log.error(`The app "${title}" could not be opened: ${error}`);
        const reason = isLastTry ? undefined : await recover(fileOf(component), visit);
        if (reason !== "AGAIN") return reason ? `${reason}_TITLE` : "FAILED";
      }
    }
  }

  private async startApp(app: Application, params: ShellHash["params"], page: Page, visit: Lifetime): Promise<void> {
    const starting = vek.ui.component<UIComponent>({
      name: app.component,
      url: app.url,
      componentData: componentDataOf(params, app),
      // Libraries that the manifest names arrive in their bundles, and its models can ask their services meanwhile. An app that
      // is here already goes on with its own, whatever the server has by now.
      manifestFirst: !objects.getObject(`${app.component}.Component`),
      async: true,
      _formerManifests: firstApps.manifestsOf(app.component),
      _beforeModels: async () => {
        await this.userKnown;
        // An app that the user has left meanwhile must not start its router.
        if (visit.hasEnded) throw new Error("Its user has left");
        sentChanges.beginApp();
      },
    });
    firstApps.fetchBase(app.component);
    const component = await starting;
    const update = visit.own(new AppUpdate(app.component, component));
    recovery.attempt = async () => !(await update.offer()) && (await recover(fileOf(app.component))) === "AGAIN";
    visit.own(() => delete recovery.attempt);
    (page.getContent()[0] as ComponentContainer).setComponent(component);
    this.app = new OpenApp(app.title, shellHash.split(addressHash.get()).shellPart, component);
    visit.own(() => {
      this.losses.follow(component, app.title);
      this.app = undefined;
    });
  }
}

const fileOf = (component: string) => vek.util.getModulePath(`${component}.Component`, ".js");

function componentDataOf({ [shellHash.STATE]: state, ...given }: ShellHash["params"], { defaults = {} }: Application) {
  const names = Object.keys(defaults).filter((name) => !Object.hasOwn(given, name));
  const startupParameters = {
    ...given,
    ...Object.fromEntries(names.map((name) => [name, [defaults[name]].flat()])),
    ...(names.length > 0 && { "vek-brelm-defaultedParameterNames": [JSON.stringify(names)] }),
  };
  return { startupParameters, ...(state && { [shellHash.STATE]: state }) };
}
