import type { BrowserEvent, InAppBrowser } from "../../../container/browser/InAppBrowser";
import { windowAddress } from "../../../container/browser/windowAddress";
import { isAndroidDevice, isIOS, isIOSDevice, isWindowsDevice } from "../../common/platform";
import type MessageBundle from "../../dortex-plugin-i18n/www/MessageBundle";
import { withoutBuster } from "../../dortex-plugin-nuvraclient/www/formats";
import { alertOpenFailed, loadTexts, reportLoadError } from "./alerts";
import downloader from "./Downloader";
import utils from "./Utils";

type Address = string | null | undefined;

/** The launchpad's service that may rewrite addresses. */
interface Launchpad {
  cloudServices?: {
    interceptor?: {
      InterceptService?: { getInstance(): { _invokeFilters?(filter: string, url: Address): Address } | undefined };
    };
  };
}

let downloadTexts: MessageBundle | undefined;

/** Stands in the place of `window.open`. Where a document goes to the native viewer, the result is an empty record. */
export default function openWindow(address?: Address | URL, target?: string, features?: string): InAppBrowser | object {
  const asked = address instanceof URL ? address.href : address;
  const options = features || defaultOptions();
  const url = filterByLaunchpad(asked);
  if (url && target !== "_system" && isOwnPage(url)) {
    // A second launchpad in a window would have neither the user's data nor a place for new ones. The shell asks before
    // unsaved work is lost.
    container.navigate(`${location.href.split("#")[0]}${new URL(container.makeAbsolute(url)).hash || "#"}`, "assign");
    return focusable({});
  }
  const open = (resolved: Address) => container.openBrowser(resolved ?? undefined, target || "_blank", options);

  if (isIOS() && isIOSDevice() && asked && url && getExtension(asked) !== "html") {
    const absolute = container.makeAbsolute(url);
    const fail = (answer: unknown) =>
      answer === "openIAB" ? reportLoadErrors(open(absolute)) : reportLoadError(answer);
    container.exec(null, fail, "AttachmentHandler", "openDocumentWithOtherApps", [absolute]);
    // With nothing, the calling page would report a blocked pop-up.
    return focusable({});
  }

  const browser = open(url);
  if (isIOS()) reportLoadErrors(browser);
  if (isAndroidDevice() && !target) browser.addEventListener("backbutton", () => browser.close());
  if (isWindowsDevice()) downloadUnviewableContent(browser);
  else if (!url) acceptLaterLocation(browser);
  return focusable(browser);
}

/** Whether it is an address of the page on show, such as that of another app. */
function isOwnPage(url: string): boolean {
  const pageOf = (address: string) => withoutBuster(container.makeAbsolute(address).split("#")[0]);
  return !container.isOwnPage(location.href) && pageOf(url) === pageOf(location.href);
}

/** Apps that were written for browsers bring the window to the front. It is there already. */
const focusable = <Window extends object>(window: Window): Window =>
  "focus" in window ? window : Object.defineProperty(window, "focus", { value() {} });

/** Listens for a window's load errors until it has closed. */
export function onLoadError(browser: InAppBrowser, listener: (event: BrowserEvent) => void): void {
  const stop = () => {
    browser.removeEventListener("loaderror", listener);
    browser.removeEventListener("exit", stop);
  };
  browser.addEventListener("loaderror", listener);
  browser.addEventListener("exit", stop);
}

function defaultOptions(): string | undefined {
  if (isAndroidDevice()) {
    console.log("setting window features.");
    return "location=no,toolbar=no";
  }
  if (isWindowsDevice()) return "location=no,fullscreen=yes";
  if (isIOS()) return "location=no,EnableViewPortScale=yes,showprintoption=yes";
}

function filterByLaunchpad(url: Address): Address {
  const { brelm }: { brelm?: Launchpad } = vek as object;
  const service = brelm?.cloudServices?.interceptor?.InterceptService?.getInstance();
  const filtered = service?._invokeFilters?.("filterWindowOpen", url);
  if (!filtered) return url;
  console.log(`attachmentviewer using filtered URL: ${filtered} instead of given url: ${url}`);
  return filtered;
}

function getExtension(url: string): string | undefined {
  return new URL(container.makeAbsolute(url)).pathname.match(/\.([^.]+)$/)?.[1].toLowerCase();
}

/** The window stays open: errors inside a page often don't hinder the user. */
function reportLoadErrors(browser: InAppBrowser): void {
  browser.addEventListener("loaderror", reportLoadError);
}

function downloadUnviewableContent(browser: InAppBrowser): void {
  const fail = () => {
    browser.close();
    alertOpenFailed();
  };
  onLoadError(browser, ({ subType, url }) => {
    if (subType !== "MSWebViewUnviewableContentIdentified") return;
    const download = (texts: MessageBundle) => {
      downloadTexts = texts;
      utils.mimeExtensionsTable.load("ms-appx:///www/mimeTypes.json", () => {
        downloader.downloadFile(url, texts, fail);
        browser.close();
      });
    };
    if (downloadTexts) download(downloadTexts);
    else loadTexts(download);
  });
}

/** Apps open an empty window and set its location once their document is ready; it is then opened anew. */
function acceptLaterLocation(browser: InAppBrowser): void {
  const openAnew = (url: string) => {
    console.log("new attachment viewer will appear. (iOS native attachment viewer will appear for iOS.)");
    browser.addEventListener("exit", () => window.open(url, "_blank"));
    browser.close();
  };
  const location = windowAddress("about:blank", openAnew);
  Object.defineProperty(browser, "location", { configurable: true, get: () => location, set: openAnew });
}
