// This script stands at the top of every page in the in-app window that is none of the app's own screens.
import { type PageReport, runScript, watchPage } from "./watchPage";

const script = document.currentScript as HTMLScriptElement;
const app = new URL(script.src).origin;
const { origin = "", failure } = script.dataset;

/** The page lives at a local address; the app is told the one that it stands for. */
const original = (url: string) =>
  url.startsWith(`${location.origin}/`) ? origin + url.slice(location.origin.length) : url;

/** Whether its user has entered something here, which would go with the window. */
let hasInput = false;
addEventListener("input", ({ isTrusted }) => (hasInput ||= isTrusted), true);

function report(message: PageReport): void {
  parent.postMessage("url" in message ? { ...message, url: original(message.url) } : { ...message, hasInput }, app);
}

/** A page may ask its own server by its full address: here that is another one, which would answer no script. */
function answerFullAddresses(): void {
  const toMirror = (address: string | URL) => {
    const url = URL.canParse(address, document.baseURI) && new URL(address, document.baseURI);
    return url && url.origin === origin ? location.origin + url.href.slice(origin.length) : String(address);
  };
  const { fetch } = window;
  window.fetch = async (input, init) => {
    if (!(input instanceof Request)) return fetch(toMirror(input), init);
    const { url, method, headers, signal } = input;
    const address = toMirror(url);
    if (address === url) return fetch(input, init);
    // A request's body can't be handed on as the stream that it is.
    const body = input.body && (await input.blob());
    return fetch(address, { method, headers, signal, body, ...init });
  };
  const { prototype } = XMLHttpRequest;
  const { open } = prototype;
  prototype.open = function (method: string, url: string | URL, ...rest: unknown[]) {
    Reflect.apply(open, this, [method, toMirror(url), ...rest]);
  };
}

answerFullAddresses();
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
