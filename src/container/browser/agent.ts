// This script stands at the top of every page in the in-app window that is none of the app's own screens.
import { type PageReport, runScript, watchPage } from "./watchPage";

const script = document.currentScript as HTMLScriptElement;
const app = new URL(script.src).origin;
const { origin = "", failure } = script.dataset;

/** The page lives at a local address; the app is told the one that it stands for. */
const original = (url: string) =>
  url.startsWith(`${location.origin}/`) ? origin + url.slice(location.origin.length) : url;

function report(message: PageReport): void {
  parent.postMessage("url" in message ? { ...message, url: original(message.url) } : message, app);
}

watchPage(window, report);
report({ kind: "started", url: location.href });
addEventListener("load", () => {
  report(failure ? { kind: "failed", url: location.href, message: failure } : { kind: "loaded", url: location.href });
});
addEventListener("message", (event) => {
  if (event.origin !== app || event.source !== parent) return;
  event.stopImmediatePropagation();
  runScript(window, event.data, (result) => event.ports[0].postMessage(result));
});
