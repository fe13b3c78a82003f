import App from "vek/m/App";
import Page from "vek/m/Page";
import type Control from "vek/ui/core/Control";
import "vek/ui/core/mvc/JSView";
import log from "vek.util.log";
import type {
  ClassicDescriptor,
  ScreenData,
  ScreenDescriptor,
} from "../../../plugins/dortex-plugin-logon/www/common/modules/screens/types";
import ClassicScreen from "./classic/ClassicScreen";
import type { ActionSender } from "./events";
import { busyDialog, iab } from "./pageObject";

const APP_FOLDER = new URL("../../../", location.href).href;

/** What has the focus now is told first, and nothing is told behind the busy dialog. */
const TELL_DELAY = 800;

/** Screen ids that the presenter hands on as they are. */
const VIEW_NAMES = new Map([
  ["SCR_SSOPIN_CHANGE", "enterSSOPasscode"],
  ["SCR_CHANGE_PASSCODE_OPT_ON", "changePasscode"],
  ["SCR_CHANGE_PASSCODE_OPT_OFF", "changePasscode"],
  ["SCR_GET_CERTIFICATE_PROVIDER_PARAMETER", "enterProviderParameters"],
]);

/** The app's own picture is an upright one, and has a companion for wide windows. */
const pictureFor = (image: string) =>
  image === "img/background.jpg" && matchMedia("(min-aspect-ratio: 1/1)").matches ? "img/background-wide.jpg" : image;

/** Owns the app and its one page, and puts each screen in the place of the one before. */
export default class LogonForm {
  /** The values of the classic screens. They last until a screen brings others. */
  DEFAULT_CONTEXT: ScreenData = {};
  private readonly page = new Page({ showHeader: true });
  private readonly app = new App({ pages: [this.page], initialPage: this.page.getId() });
  private screen?: Control;
  private classic?: ClassicScreen;

  /** The first screen's style sheet and picture stay for all later ones. */
  init(elementId: string, context?: ScreenData): void {
    const { styleSheet, backgroundImage } = context?.custom ?? {};
    if (styleSheet) addStyleSheet(styleSheet);
    if (backgroundImage) this.app.setBackgroundImage(pictureFor(backgroundImage));
    document.getElementById(elementId)?.replaceChildren();
    this.app.placeAt(elementId);
  }

  showScreen(descriptor: ScreenDescriptor, send: ActionSender, context?: ScreenData): void {
    // Ids repeat from screen to screen.
    this.screen?.destroy();
    this.classic?.busy.destroy();
    this.screen = this.classic = iab.setErrorText = undefined;
    if ("viewID" in descriptor && descriptor.viewID) this.showView(descriptor.viewID, context);
    else this.showClassic(descriptor as ClassicDescriptor, send, context);
  }

  private showView(viewID: string, context: ScreenData = {}): void {
    Object.assign(iab, { page: this.page, context });
    this.screen = vek.ui.jsview(viewID, `view.${VIEW_NAMES.get(viewID) ?? viewID}`);
    busyDialog()?.close();
    this.page.addContent(this.screen.addEventDelegate({ onAfterRendering: () => setTimeout(tellScreen, TELL_DELAY) }));
  }

  private showClassic(descriptor: ClassicDescriptor, send: ActionSender, context?: ScreenData): void {
    this.DEFAULT_CONTEXT = context ?? this.DEFAULT_CONTEXT;
    this.classic = new ClassicScreen(descriptor, this.DEFAULT_CONTEXT, send);
    this.classic.fillHeader(this.page);
    this.screen = this.classic.box;
    busyDialog()?.close();
    this.page.addContent(this.screen);
    if (context?.busy) this.classic.busy.open();
  }

  /** Ends the busy state. */
  reset(): void {
    (this.classic?.busy ?? busyDialog())?.close();
  }
}

/** To screen readers: most screens leave the focus nowhere, so that a phone's keyboard stays away. */
function tellScreen(): void {
  const place = document.getElementById("screen_name");
  const name = document.querySelector("#placeholder [role=heading]")?.textContent ?? "";
  if (place && place.textContent !== name) place.textContent = name;
}

/** A style sheet can read what is typed, and a configuration can come from a link: only the app's own are taken. */
function addStyleSheet(address: string): void {
  const href = URL.canParse(address, location.href) ? new URL(address, location.href).href : "";
  if (href.startsWith(APP_FOLDER)) {
    document.head.append(Object.assign(document.createElement("link"), { rel: "stylesheet", href }));
  } else log.warning(`The style sheet ${address} is ignored: it lies outside the app's folder`);
}
