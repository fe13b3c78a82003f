import type { BrowserEvent, InAppBrowser } from "../../../../../../container/browser/InAppBrowser";
import { isIOSDevice, isWindows } from "../../../../../common/platform";
import utils from "../LogonUtils";
import { carriesEvents, dropStoredPayload, fetchEvent, readAnnouncement } from "./pageEvents";
import type { PageEvent, ScreenEvents } from "./types";

export interface Screen {
  events: ScreenEvents;
  /** The call that shows it in the page, made when it is sent. */
  script(): string;
}

type OnClosed = (() => void) | null | undefined;

const OPTIONS =
  "location=no,toolbar=no,overridebackbutton=yes,allowfileaccessfromfile=yes,closebuttoncaption=Cancel,hidenavigation=yes,isFromLogon=true";
const CANCEL_DELAY = 30;
const POLL_INTERVAL = 100;
/** A page that has loaded but is not ready after this time is a server's error page, or lacks its scripts. */
const READY_TIME_LIMIT = 20_000;
/** How iOS reports a load that a change of the fragment has overtaken. */
const LOAD_CANCELLED = -999;

/** One in-app browser window with the logon page, from its opening to its exit. */
export default class LogonWindow {
  state: "INIT_IN_PROGRESS" | "READY" | "CLOSING" | "NO_WINDOW" = "INIT_IN_PROGRESS";
  /** Called when the window has gone: a new one can be opened only then. */
  afterExit?: () => void;
  private readonly browser: InAppBrowser;
  /** Those of the screen on show. */
  private events: ScreenEvents = {};
  /** What is done when the page is ready. The latest request wins. */
  private pending?: { screen?: Screen; close?: { isReplaced: boolean } };
  private skipsCancel = false;
  private isHidden: boolean;

  /** Without a screen the page loads unseen, until the first one comes. */
  constructor(
    readonly address: string,
    screen?: Screen,
  ) {
    this.pending = screen && { screen };
    this.isHidden = !screen;
    const options = this.isHidden ? `${OPTIONS},hidden=yes` : OPTIONS;
    this.browser = container.curtain.inFront(() => container.openBrowser(address, "_blank", options));
    this.browser.addEventListener("loadstart", (report) => this.onLoad(report));
    this.browser.addEventListener("loadstop", (report) => this.onLoad(report));
    this.browser.addEventListener("loaderror", (report) => this.onLoadError(report));
    this.browser.addEventListener("backbutton", () => this.onBackButton());
    this.browser.addEventListener("exit", (report) => this.onExit(report));
    utils.debug(`create newScreen: ${address}`);
  }

  /** Whether the user has it in front of them, or will have. */
  get isOpen(): boolean {
    return this.state === "INIT_IN_PROGRESS" || this.state === "READY";
  }

  show(screen: Screen): void {
    if (this.isHidden) {
      this.isHidden = false;
      this.browser.show();
    }
    if (this.state === "READY") {
      this.events = screen.events;
      this.run(screen.script(), prepareAnswer);
      return;
    }
    if (this.pending?.close) this.pending.close.isReplaced = true;
    this.pending = { screen };
  }

  run(code: string, done?: () => void): void {
    this.browser.executeScript({ code }, (results) => {
      utils.debugJSON(results, "executeScript returned");
      done?.();
    });
  }

  /** A window that is still opening closes when its page is ready. */
  close(onClosed: OnClosed, skipsCancel?: boolean): void {
    if (this.state !== "INIT_IN_PROGRESS") {
      this.clear(onClosed, skipsCancel);
      return;
    }
    const close = this.pending?.close ?? { isReplaced: false };
    this.pending = { close };
    callWhen(() => this.state === "NO_WINDOW" || close.isReplaced, onClosed);
  }

  clear(onClosed?: OnClosed, skipsCancel?: boolean): void {
    utils.debug("IAB clear window");
    this.skipsCancel ||= Boolean(skipsCancel);
    this.pending = this.afterExit = undefined;
    if (this.isOpen) {
      this.state = "CLOSING";
      this.browser.close();
      // There a window closed by the app may never report its exit.
      if (isWindows()) this.onExit();
    }
    callWhen(() => this.state === "NO_WINDOW", onClosed);
  }

  private onLoad(report: BrowserEvent): void {
    // The address is not logged: it may hold what the user has typed.
    utils.debug(`IAB ${report.type}: ${device.platform}`);
    const announcement = pageOf(report.url) === pageOf(this.address) ? readAnnouncement(report) : undefined;
    if (!this.isOpen) return;
    if (announcement) {
      if (carriesEvents(report)) fetchEvent(this.browser, announcement, (event) => this.dispatch(event));
      else utils.log("invalid event");
    } else if (report.type === "loadstop") {
      const giveUp = () => this.state === "INIT_IN_PROGRESS" && this.onLoadError({ ...report, type: "loaderror" });
      if (this.state === "INIT_IN_PROGRESS") setTimeout(giveUp, READY_TIME_LIMIT);
      if (this.events.onevent) this.events.onevent(report);
      else utils.debug("no events to process");
    }
  }

  private dispatch({ actionId, info }: PageEvent): void {
    if (!this.isOpen) return;
    const name = `on${actionId.toLowerCase()}`;
    const handler = (this.events as Record<string, unknown>)[name];
    if (actionId === "READY" && this.state === "INIT_IN_PROGRESS") this.onReady();
    else if (actionId === "LOG") utils.debug(`IAB CHILDWINDOW:${Object(info).msg}`);
    else if (typeof handler === "function") container.complete(() => handler.call(this.events, info));
    else utils.log(`${isWindows() ? "" : "IAB "}invalid event: ${name}`);
  }

  private onReady(): void {
    const { pending } = this;
    this.state = "READY";
    this.pending = undefined;
    if (pending?.screen) this.show(pending.screen);
    else if (pending) this.clear();
  }

  private onBackButton(): void {
    if (!this.isOpen) return;
    if (this.events.onbackbutton) {
      utils.log("IABUI onbackbutton");
      this.events.onbackbutton();
    } else if (this.events.oncancel) {
      utils.log("IABUI onbackbutton oncancel");
      this.events.oncancel();
    }
  }

  private onLoadError(failure: BrowserEvent): void {
    // The report ends up in logs, and on Windows the fragment may hold what the user has typed.
    const report = failure.url?.includes("#") ? { ...failure, url: failure.url.split("#")[0] } : failure;
    utils.log(`IAB loaderror: ${report.url}`);
    if (this.state === "READY" && !isIOSDevice()) this.events.onerror?.(report);
    if (this.state !== "INIT_IN_PROGRESS" || report.code === LOAD_CANCELLED) return;
    // The page will never be ready, so the screen that waits for it has to hear of an end.
    const events = this.pending?.screen?.events;
    this.clear();
    if (events?.onerror) events.onerror(report);
    else events?.oncancel?.();
  }

  private onExit(report?: BrowserEvent): void {
    if (this.state === "NO_WINDOW") return;
    const { oncancel } = this.pending?.screen?.events ?? this.events;
    const isCancel = report && !this.skipsCancel && !(isWindows() && this.state === "CLOSING");
    this.state = "NO_WINDOW";
    if (isWindows()) dropStoredPayload();
    this.pending = undefined;
    if (isCancel && oncancel) setTimeout(() => oncancel(), CANCEL_DELAY);
    this.afterExit?.();
  }
}

/** What the user's answer will need comes once the screen is drawn and painted. */
function prepareAnswer(): void {
  setTimeout(() => requestAnimationFrame(() => setTimeout(() => container.complete())));
}

const pageOf = (address: string | undefined) => address?.split(/[?#]/)[0];

function callWhen(isDue: () => boolean, callback: OnClosed): void {
  if (typeof callback !== "function") return;
  const poll = setInterval(() => {
    if (!isDue()) return;
    clearInterval(poll);
    callback();
  }, POLL_INTERVAL);
}
