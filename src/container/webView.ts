// The main web view: which navigations continue the app's run, and what is shown when a server cannot be reached.
import { haveSameOrigin, isWebAddress, makeAbsolute, webRoot } from "./addresses";
import { curtain } from "./curtain";
import { atPageEnd, depart } from "./departure";
import { dialogs } from "./dialogs";
import { failedAddress } from "./failedAddress";
import { isGatewayFailure, NetworkFailure, relay } from "./http/relay";
import { labels } from "./labels";
import { handOver, run, takeOver } from "./run";
import { shownTheme } from "./shownTheme";

const START_PAGE = `${webRoot}index.html`;
const PROBE_SECONDS = 15;
const PATIENCE_SECONDS = 5;
/** Without the Navigation API nothing tells that a navigation was stopped; after this time it is taken to be. */
const DEPARTURE_SECONDS = 10;

/** The app's own pages for failed navigations, and the error type that they are told. */
const ERROR_PAGES: Record<NetworkFailure["kind"], [page: string, type: string]> = {
  timeout: ["CannotReachHost.html", "Err_Type_TimeOut"],
  offline: ["CannotReachHost.html", "Err_Type_NoNetwork"],
  refused: ["CannotReachHost.html", "Err_Type_ServerIsDown"],
  unknownHost: ["CannotReachHost.html", "Err_Type_HostNotFound"],
  other: ["CannotReachHost.html", "Err_Type_Unknown"],
  certificate: ["CertificateErrorPage.html", "Err_Type_ServerCertificateNotTrust"],
  certificateName: ["CertificateErrorPage.html", "Err_Type_ServerCertificateCommonNameDoesNotMatchURL"],
};

type HistoryUse = "replace" | "assign";

/** Where the page is going by its own will. Reloading or closing by hand is neither: it ends the run. */
let destination: "ownOrigin" | "elsewhere" | undefined;
/** The browser has just told of a navigation by the page's own will. */
let isOwnWill = false;
let restarting = false;
/** The page is covered, and its unlock screen has gone: whoever kept it for its unsaved work would not see it again. */
let isKeptInVain = false;
let reachableAddress: string | undefined;
/** Of those to other servers. */
let latestDeparture: object | undefined;
/** For each address that carries a credential, the one that an error page may show, store and try again. */
const withoutCredential = new Map<string, string>();

export const isLeaving = (): boolean => destination !== undefined;

export function isStartPage(address = location.href): boolean {
  const url = URL.canParse(address) && new URL(address);
  return url && [webRoot, START_PAGE].includes(`${url.protocol}//${url.host}${url.pathname}`);
}

export const isErrorPage = (): boolean =>
  Object.values(ERROR_PAGES).some(([page]) => location.href.split(/[?#]/)[0] === webRoot + page);

export function watchNavigations(): void {
  if (window !== top) return;
  takeOver();
  globalThis.navigation?.addEventListener("navigate", onNavigate);
  globalThis.navigation?.addEventListener("navigateerror", stay);
  addEventListener("beforeunload", onLeaving);
  atPageEnd(() => {
    if (destination === "ownOrigin" && !restarting) handOver();
    destination = run.openVault = undefined;
  });
  addEventListener("pageshow", ({ persisted }) => {
    if (!persisted) return;
    const { userId } = run;
    takeOver();
    // The browser has kept the page as an earlier user left it.
    if (run.userId !== userId) location.reload();
  });
}

function stay(): void {
  destination = undefined;
}

function onLeaving(event: Event): void {
  // The page may still be there after it has set out: what it asked for was a file to save. Then its user leaves it.
  if (globalThis.navigation && !isOwnWill) stay();
  // This listener is the first, and the others' questions never come.
  if (isKeptInVain) event.stopImmediatePropagation();
}

/**
 * Loads another page in place of this one, once the work that must not be cut short has ended. Browsers without the
 * Navigation API keep the run on this way only.
 */
export function navigate(address: string, how: HistoryUse = "replace"): void {
  const isSameDocument = makeAbsolute(address).startsWith(`${location.href.split("#")[0]}#`);
  if (isSameDocument) {
    location[how](address);
    return;
  }
  isKeptInVain = curtain.isDrawn;
  depart(() => load(address, how));
}

function load(address: string, how: HistoryUse): void {
  if (window === top && !globalThis.navigation) {
    const url = makeAbsolute(address);
    if (isWebAddress(url)) {
      if (!haveSameOrigin(url, location.href) && url !== reachableAddress) return void leaveFor(url, how);
      destination = url === reachableAddress ? "elsewhere" : "ownOrigin";
      setTimeout(stay, DEPARTURE_SECONDS * 1000);
    }
  }
  location[how](address);
}

/** Leaves for an address with a credential, in the form of a query, added to it. */
export function navigateWithCredential(address: string, credential: string): void {
  const url = new URL(address);
  url.search += `${url.search && "&"}${credential}`;
  withoutCredential.set(url.href, address);
  container.navigate(url.href);
}

export function loadStartPage(): void {
  navigate(START_PAGE);
}

/**
 * Ends the run, which locks the vault, and starts anew. The browser lets a user keep a page with unsaved work: then
 * `whenKept` is called.
 */
export function restartApp(whenKept?: () => void): void {
  restarting = true;
  isKeptInVain = curtain.isDrawn && !whenKept;
  if (whenKept) globalThis.navigation?.addEventListener("navigateerror", whenKept, { once: true });
  load(START_PAGE, "replace");
}

export function goHome(): void {
  const { launchpadUrl } = run;
  if (launchpadUrl) void unlessAway(launchpadUrl, () => navigate(launchpadUrl, "assign"));
  else loadStartPage();
}

/** On an error page this is another try at the page that failed. */
export function refresh(): void {
  const failing = new URLSearchParams(location.search).get("failingUrl");
  if (failing && isWebAddress(failing) && container.isOwnPage(location.href))
    void unlessAway(failing, () => navigate(failing));
  else void unlessAway(location.href, () => depart(() => location.reload()));
}

/** Goes there without having been told to. A network that has just come back may not find the server at once. */
export async function returnTo(url: string): Promise<void> {
  for (const seconds of [0, 1, 3]) {
    await new Promise((resolve) => setTimeout(resolve, seconds * 1000));
    if (!(await isAway(url))) return navigate(url);
  }
}

/** Else the page stays: in place of the next would come the browser's error page or a gateway's, without the toolbar. */
async function unlessAway(url: string, open: () => void): Promise<void> {
  if (await isAway(url)) dialogs.alert("", null, labels.unreachable, labels.ok);
  else open();
}

/** Whether a server of the app's own origin is. Those of others are tried when the page leaves for them. */
async function isAway(url: string): Promise<boolean> {
  if (!haveSameOrigin(url, location.href)) return false;
  // One that takes its time is there.
  const signal = AbortSignal.timeout(PATIENCE_SECONDS * 1000);
  const [asked] = await Promise.allSettled([fetch(url, { redirect: "manual", signal })]);
  if (asked.status === "rejected") return !signal.aborted;
  void asked.value.body?.cancel();
  return isGatewayFailure(asked.value);
}

function onNavigate(event: NavigateEvent): void {
  const { url, sameDocument } = event.destination;
  if (sameDocument || event.downloadRequest !== null || !isWebAddress(url)) return;
  isOwnWill = true;
  setTimeout(() => {
    isOwnWill = false;
  });
  if (new URL(url).origin === location.origin) destination = "ownOrigin";
  else if (url === reachableAddress || event.formData || !event.cancelable) destination = "elsewhere";
  else {
    event.preventDefault();
    void leaveFor(url, event.navigationType === "replace" ? "replace" : "assign");
  }
}

/**
 * The browser's own error page would be a dead end, so the server is tried before the app is left. As in a browser, the
 * page's last destination counts: what a try from before a tunnel's end comes to late must not lead away from it.
 */
async function leaveFor(url: string, how: HistoryUse): Promise<void> {
  const departure = {};
  latestDeparture = departure;
  const failure = await probe(url);
  if (departure !== latestDeparture) return;
  if (!failure) {
    reachableAddress = url;
    load(url, how);
    return;
  }
  showFailure(withoutCredential.get(url) ?? url, failure, how);
}

/** Shows the app's own page for an address that can't be reached. Once the user comes back, that page tries it again. */
export function showFailure(
  failingUrl: string,
  { kind, message }: Pick<NetworkFailure, "kind" | "message">,
  how: HistoryUse = "replace",
): void {
  failedAddress.note(failingUrl);
  const [page, errorType] = ERROR_PAGES[kind];
  const query = Object.entries({ failingUrl, errorType, errorMessage: message, "vek-theme": shownTheme() ?? "" });
  const search = query.map(([name, value]) => `${name}=${encodeURIComponent(value)}`).join("&");
  navigate(`${webRoot}${page}?${search}`, how);
}

/** Asks the host only: the address itself may be good for one request. */
async function probe(url: string): Promise<NetworkFailure | undefined> {
  const { origin } = new URL(url);
  const signal = AbortSignal.timeout(PROBE_SECONDS * 1000);
  const [direct] = await Promise.allSettled([fetch(origin, { method: "HEAD", mode: "no-cors", signal })]);
  if (direct.status === "fulfilled") return;
  if (signal.aborted) return new NetworkFailure("timeout", "The server did not answer in time");
  // The browser keeps the reason to itself; the relay tells it.
  const [relayed] = await Promise.allSettled([relay({ method: "HEAD", url: origin, timeout: PROBE_SECONDS })]);
  return relayed.status === "rejected" ? relayed.reason : undefined;
}
