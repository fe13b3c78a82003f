import onReturn from "../../common/onReturn";
import { isWindowsDevice } from "../../common/platform";
import { describeSettingFailure } from "../../common/server";
import { client } from "./client";
import { builtInConfig } from "./configuration/appConfig";
import { isUrl, withBuster } from "./formats";
import log, { describe } from "./log";
import offerSignOn from "./logon/offerSignOn";
import { unlessPasswordRefused } from "./logon/refusedPassword";
import launchpad from "./NuvraClient-Launchpad";
import { isLocalPage, isUsageSupported, navigateWindowsHost, windowsHost } from "./platform";
import { getNuvraURL, writePreference } from "./preferences";

const LOAD_TIME_LIMIT = 120_000;
/** In seconds. Until then the page is empty, and some servers take a request and never answer it. */
const SIGN_ON_TIME_LIMIT = 30;
/** Lets the window of the first-use tips close. */
const CONSENT_DELAY = 100;

let isFollowing = false;

declare global {
  /** Defined by content that the app update has fetched. */
  var startApp: ((registration: unknown, configuration: unknown) => void) | undefined;
}

/** Leaves this page for the launchpad, once the user has been asked about usage data. `error`: there is no valid URL. */
export function goToNuvraURL(error?: () => void): void {
  vek.logon.Utils.logPerformanceMessage("NuvraClient goToNuvraURL");
  const navigate = () => offerSignOn(() => gotoNuvraURLInternal(error));
  if (vek.Settings && isUsageSupported() && !sparesServerRequests()) askForUsageConsent(navigate);
  else navigate();
}

function sparesServerRequests(): boolean {
  const config = builtInConfig();
  const skips = [config?.refreshSAMLSessionOnResume, config?.refreshOAUTHSessionOnResume].includes("skip");
  return skips && isLocalPage() && !vek.logon.Core.isFirstRegistration();
}

function askForUsageConsent(done: () => void): void {
  const onConsent = (consent: unknown) => {
    if (consent != null || !isLocalPage()) return done();
    setTimeout(() => {
      console.log("show permisson dialog");
      vek.Usage.showConsentDialog(done);
    }, CONSENT_DELAY);
  };
  vek.Settings.getConfigProperty(
    (isCollected: unknown) =>
      unlessPasswordRefused(() => (isCollected === true ? vek.Usage.getUserConsent(onConsent, done) : done())),
    (failure: unknown) => {
      log.error(describeSettingFailure(failure));
      unlessPasswordRefused(done);
    },
    "CollectClientUsageReports",
  );
}

function gotoNuvraURLInternal(error?: () => void, open = container.navigate): void {
  const { appConfig, korvRegContext } = client.context;
  // The start page has no `startApp`: it waits for the app update, which then takes its place.
  if (appConfig.prepackaged) globalThis.startApp?.(korvRegContext?.registrationContext, builtInConfig());
  if (appConfig.prepackaged || appConfig.prefetch || client.skipGotoNuvraUrl) return;
  const pending = globalThis.nuvraPendingOpenURL;
  if (pending && vek.NuvraClient.handleOpenURL(error, pending)) return;
  getNuvraURL((url = "") => {
    if (!client.context.korvRegContext) return;
    if (!isUrl(url)) return error?.();
    setNuvraURL(url);
    launchpad.launchpadTimer.startLoadTimer(LOAD_TIME_LIMIT);
    if (isWindowsDevice()) openOnWindows(addBusterToURL(url));
    else {
      open(addBusterToURL(url));
      if (container.isStartPage()) followConnection();
    }
  });
}

/**
 * What was asked for in a tunnel is often not answered after it either, so it is asked for again. Other pages may still be
 * there since their user has kept them.
 */
function followConnection(): void {
  if (isFollowing) return;
  isFollowing = true;
  onReturn(() => gotoNuvraURLInternal(undefined, container.returnTo));
}

function openOnWindows(url: string): void {
  const { appConfig, korvRegContext = {} } = client.context;
  if (!appConfig.multiUser) {
    navigateWindowsHost({ url, korvRegContext }, appConfig);
    return;
  }
  // A request in the current user's name sets the web view's authentication. Without it, the launchpad's page tells why.
  const goOnWithout = (error: unknown) => {
    log.error(`Failed to authenticate the current user: ${describe(error)}`);
    navigateWindowsHost({ url, korvRegContext }, appConfig);
  };
  windowsHost.VEK.Logon.LogonCore.getContext((json) => {
    const { context } = JSON.parse(json);
    const { user, mobileUser = user, password } = context.registrationContext;
    korvRegContext.registrationContext = context.registrationContext;
    const headers = {
      Accept: "application/json",
      "Content-Type": "application/json",
      "X-KORV-APPCID": context.applicationConnectionId,
    };
    const open = () => navigateWindowsHost({ url, korvRegContext: context }, appConfig);
    vek.AuthProxy.sendRequest(
      "HEAD",
      url,
      headers,
      null,
      open,
      goOnWithout,
      mobileUser,
      password,
      SIGN_ON_TIME_LIMIT,
      null,
    );
  }, goOnWithout);
}

export function setNuvraURL(url: string): void {
  vek.CacheManager?.setUrl(url);
  writePreference("nuvraURL", url);
  writePreference("previousNuvraURL", url);
  vek.Settings?.initNoLoadPolicy();
}

export const addBusterToURL = (url: string): string =>
  client.context.appConfig.skiphomebuster ? url : withBuster(url);
