import { isDocument, isScreen, isWebAddress, makeAbsolute } from "../addresses";
import { curtain, curtainEvents, FRONT } from "../curtain";
import { platformId } from "../device";
import { Emitter } from "../Emitter";
import { labels } from "../labels";
import { button, element, showLayer } from "../ui/element";
import { navigate } from "../webView";
import { coverPage } from "./coverPage";
import { PageFrame } from "./PageFrame";
import takeLatePresses from "./takeLatePresses";
import { typing } from "./typing";
import type { FormFields, PageReport } from "./watchPage";
import { type WindowAddress, windowAddress } from "./windowAddress";

export type BrowserEventType = "loadstart" | "loadstop" | "loaderror" | "exit" | "backbutton";

export interface BrowserEvent {
  type: BrowserEventType;
  url: string;
  code?: number;
  message?: string;
  /** Windows only: the kind of a load error. */
  subType?: string;
}

/** As which loads each platform reports a change of the fragment. */
const FRAGMENT_EVENTS = { android: ["loadstop"], ios: ["loadstart"], windows: ["loadstart", "loadstop"] } as const;
const ERROR_CODES = { notConnected: -6, unsupportedScheme: -10 };

/** A window fills the screen, even before the container's styles have come. */
const SHOWN = "position: fixed; inset: 0; display: flex; flex-direction: column";
/** Its page loads in the size in which it will be shown. */
const UNSEEN = `${SHOWN}; visibility: hidden`;

const isShowable = (url: string) => isWebAddress(url) || isDocument(url) || url.startsWith("about:");

const hostIn = (url: string) => (isWebAddress(url) && !isScreen(url) ? new URL(url).host : "");

const openSystemWindow = window.open.bind(window);
const openWindows: InAppBrowser[] = [];

/**
 * Opens a page in a window over the app; with the target "_system" in the user's browser, with "_self" in place of the
 * app. Options: hidden=yes, toolbar=no, closebuttoncaption=…, overridebackbutton=yes.
 */
export function openBrowser(url?: string | URL | null, target?: string, options?: string): InAppBrowser {
  const address = url ? makeAbsolute(String(url)) : "about:blank";
  const pairs = (options ?? "").split(",").map((option) => option.trim().split("="));
  const window = new InAppBrowser(new Map(pairs.map(([name, value]) => [name.toLowerCase(), value])));
  // No other app could read a document of this page's.
  if (target === "_system" && !isDocument(address)) openSystemWindow(address, "_blank", "noopener");
  else if (target === "_self") navigate(address, "assign");
  else window.open(address);
  return window;
}

/** Shows the page behind. The logon's windows stay: someone waits for their outcome. */
export function closeWindows(): void {
  for (const window of openWindows.toReversed()) if (!window.isLogons) window.close();
}

/** Gives the device's back key to the window on top. */
export const pressBackKey = (): void => openWindows.findLast(({ isOnShow }) => isOnShow)?.back();

export class InAppBrowser extends Emitter<BrowserEvent> {
  private readonly frame = new PageFrame((report) => this.onReport(report));
  private readonly title = element("h2", {});
  private readonly progress = element("div", { role: "progressbar", ariaLabel: labels.loading });
  private readonly layer = element("section", { className: "vekNativeWindow", role: "dialog", ariaLabel: "Browser" });
  private readonly focusBefore = curtain.focusBefore ?? (document.activeElement as HTMLElement | null);
  private url = "";
  /** The timer that starts the first page. */
  private beginning?: number;
  /** Scripts wait here while a page loads. */
  private waiting?: (() => void)[] = [];

  static {
    curtainEvents.addEventListener("move", InAppBrowser.coverWithTopmost);
  }

  constructor(private readonly options: Map<string, string>) {
    super();
  }

  open(url: string): void {
    // A server's page always gets the bar: it tells who is asking, and a browser has no back key to leave by.
    if (this.options.get("toolbar") !== "no" || !isScreen(url)) {
      const close = button(this.options.get("closebuttoncaption") || "Done", () => this.close());
      Object.assign(close, { id: "browser-close" });
      this.layer.append(element("header", {}, this.title, close, this.progress));
    }
    this.layer.append(this.frame.element);
    const hidden = this.options.get("hidden") === "yes";
    Object.assign(this.layer, { hidden, style: hidden ? UNSEEN : SHOWN });
    this.layer.className += ` ${curtain.layerClass}`;
    // A sign-on page would take the focus, and what is typed for the app would end up in its password field.
    const isTypedOn = this.isLogons && typing.isUnderWay();
    const isOwnScreen = isScreen(url);
    if (isOwnScreen && !isTypedOn) this.frame.beginWith(url);
    showLayer(this.layer);
    openWindows.push(this);
    InAppBrowser.coverWithTopmost();
    // The opener adds its listeners first.
    if (isTypedOn) this.beginAfterTyping(url);
    else if (isOwnScreen) queueMicrotask(() => this.navigate(url, true));
    else this.beginning = setTimeout(() => this.navigate(url, isShowable(url)));
  }

  /** Apps that were written for browsers lead the windows that they have opened, often an empty one, by its address. */
  get location(): WindowAddress {
    return windowAddress(this.url, (address) => {
      this.location = address;
    });
  }

  set location(address: string | URL | WindowAddress) {
    clearTimeout(this.beginning);
    const url = makeAbsolute(String(address));
    if (this.isOpen) this.navigate(url, isShowable(url));
  }

  focus(): void {
    if (!this.layer.hidden) this.frame.element.focus();
  }

  /** The callback gets a list that holds the value of the script's last statement; null if the origin has changed. */
  executeScript({ code }: { code: string }, callback?: ((results: unknown[]) => void) | null): void {
    const { url } = this;
    const run = () => this.frame.run(code, url || this.url, (result) => callback?.([result]));
    if (this.waiting) this.waiting.push(run);
    else if (this.isOpen) run();
  }

  show(): void {
    Object.assign(this.layer, { hidden: false, style: SHOWN });
    InAppBrowser.coverWithTopmost();
    this.frame.element.focus();
  }

  close(): void {
    if (!this.isOpen) return;
    if (this.isOnShow) takeLatePresses();
    openWindows.splice(openWindows.indexOf(this), 1);
    const settled = this.frame.dispose();
    this.layer.remove();
    InAppBrowser.coverWithTopmost();
    this.focusBefore?.focus();
    settled.then(() => setTimeout(() => this.channelOf("exit").fire({ type: "exit", url: this.url })));
  }

  /** With `hasInput` the window stays, unless its listeners close it. */
  back(hasInput = false): void {
    if (this.options.get("overridebackbutton") === "yes" || this.channelOf("backbutton").hasListeners) {
      this.fire("backbutton");
    } else if (!hasInput) this.close();
  }

  get isLogons(): boolean {
    return this.layer.classList.contains(FRONT);
  }

  /** False also while it waits behind the curtain. */
  get isOnShow(): boolean {
    return !this.layer.hidden && (!curtain.isDrawn || this.isLogons);
  }

  private static coverWithTopmost(): void {
    coverPage(openWindows.findLast(({ isOnShow }) => isOnShow)?.layer ?? null);
  }

  private get isOpen(): boolean {
    return openWindows.includes(this);
  }

  private beginAfterTyping(url: string, since = performance.now()): void {
    const wait = typing.pauseLeft(since);
    if (wait > 0) this.beginning = setTimeout(() => this.beginAfterTyping(url, since), wait);
    else this.navigate(url, isShowable(url));
  }

  /** Listeners hear of an address before it is asked for, so that a flow can end at one that leads nowhere. */
  private navigate(url: string, isAllowed: boolean, fields?: FormFields): void {
    this.start(url);
    if (!this.isOpen) return;
    if (!isAllowed) {
      this.fail(ERROR_CODES.unsupportedScheme, "The address cannot be shown here");
      return;
    }
    this.title.textContent = this.frame.isEmpty ? hostIn(url) : "";
    this.frame.load(url, fields).catch(({ message }) => this.fail(ERROR_CODES.notConnected, message));
  }

  private onReport(report: PageReport): void {
    if (report.kind === "back") this.back(report.hasInput);
    else if (report.kind === "downloaded") this.close();
    // Only a foreign page can leave for one of the app's own, in which another client would start.
    else if (report.kind === "leaving")
      this.navigate(report.url, isWebAddress(report.url) && !isScreen(report.url), report.fields);
    else if (report.kind === "failed") this.fail(ERROR_CODES.notConnected, report.message);
    else if (report.kind === "started") this.arrive(report.url);
    else if (report.kind === "loaded") this.finish(report.url);
    else if (report.kind === "moved") this.move(report.url);
  }

  private start(url: string): void {
    this.url = url;
    this.waiting ??= [];
    this.progress.hidden = false;
    this.fire("loadstart");
  }

  /** A page that came by a redirect, a link or a form is first heard of here. */
  private arrive(url: string): void {
    if (url !== this.url || !this.waiting) this.start(url);
    // Not before: the page that is leaving can stop the load, and would stay on show under this name.
    this.title.textContent = hostIn(url);
  }

  private finish(url: string): void {
    this.url = url;
    this.runWaitingScripts();
    if (!this.layer.hidden) this.frame.element.focus();
    this.fire("loadstop");
  }

  private move(url: string): void {
    // A fragment that was set while the page loaded has been reported with that load.
    if (url === this.url) return;
    this.url = url;
    for (const type of FRAGMENT_EVENTS[platformId]) this.fire(type);
  }

  private fail(code: number, message: string): void {
    this.runWaitingScripts();
    this.fire("loaderror", { code, message });
  }

  private runWaitingScripts(): void {
    const scripts = this.waiting ?? [];
    this.waiting = undefined;
    this.progress.hidden = true;
    for (const run of scripts) run();
  }

  private fire(type: BrowserEventType, details?: Partial<BrowserEvent>): void {
    if (this.isOpen) this.channelOf(type).fire({ type, url: this.url, ...details });
  }
}
