import { listen } from "../../common/notices";
import { isWindowsDevice } from "../../common/platform";
import type { Operation } from "../../dortex-plugin-logon/www/common/modules/controller/types";
import type { LogonView } from "../../dortex-plugin-logon/www/common/modules/screens/types";
import { client, loadTranslations, text } from "./client";
import { builtInConfig, type Continuation, type StartContext } from "./configuration/appConfig";
import { checkDeviceManagement } from "./configuration/deviceManagement";
import { define_brelm_container_logout } from "./logon/launchpadLogout";
import { onShowScreen } from "./logon/screenHook";
import { fillToolbar } from "./menu/toolbarItems";
import { goToNuvraURL } from "./navigation";
import { isLocalPage, isToolbarSupported, needsConsentGate } from "./platform";
import { writePreference } from "./preferences";
import { applySettings } from "./reset";

/** Right after a resume, iOS may still answer with the launchpad URL from before. */
const SETTINGS_DELAY = 1000;

let isCacheHooked = false;
let isOfferingUpdate = false;

/** Lets the first screen's page load beside the start. Who comes from within the app has an open vault, and sees none. */
export function prepareFirstScreen(): void {
  if (!container.isStartPage() || document.referrer) return;
  document.addEventListener("DOMContentLoaded", () =>
    vek.logon.LogonJsView.prepare?.(builtInConfig()?.theme as string),
  );
}

/** Starts the client, and starts it again after a logon that has failed. */
export function onDeviceReady(): void {
  vek.logon.Utils.logPerformanceMessage("NuvraClient onDeviceReady");
  document.addEventListener("offline", onOffline);
  document.addEventListener("online", onOnline);
  loadTranslations(() => {
    hookCacheManager();
    // The logon controller completes the context.
    const logonView: LogonView = vek.logon.LogonJsView;
    client.context = { operation: { logonView } as Operation, appConfig: {}, korvConfig: {} };
    vek.logon.LogonJsView.onShowScreen = onShowScreen;
    vek.Logon.loadConfiguration(vek.NuvraClient, client.context);
  });
  if (needsConsentGate()) vek.Consent.init();
}

const onOffline = () => writePreference("nonetwork", true);
const onOnline = () => writePreference("nonetwork", false);

function hookCacheManager(): void {
  const { CacheManager } = vek;
  if (!CacheManager || isCacheHooked) return;
  isCacheHooked = true;
  CacheManager.setCheckForUpdatesEvents(["onVekResumeSuccess"]);
  CacheManager.oncacheinvalidated = offerUpdate;
}

/** The new files are in the cache and serve the next start anyway; only the user knows whether the page can go now. */
function offerUpdate(): void {
  if (isOfferingUpdate || isLocalPage()) return;
  isOfferingUpdate = true;
  const answered = (button: number) => {
    isOfferingUpdate = false;
    if (button === 1) goToNuvraURL();
  };
  const buttons = [text("load_now"), text("later")];
  container.dialogs.confirm(text("app_updated_message"), answered, text("app_updated_title"), buttons);
}

/** Sets the shell up for a valid configuration, and hands over to the logon. */
export function initClient(context: StartContext, next: Continuation): void {
  const { prefetch, prepackaged } = context.appConfig;
  if (!prepackaged) {
    define_brelm_container_logout();
    if (isToolbarSupported()) fillToolbar();
  }
  listen("onVekResumeSuccess", onResumeSuccess);
  const hasServerContent = Boolean(prefetch || prepackaged);
  vek.AppUpdate?.autoCheck(hasServerContent);
  if (hasServerContent) vek.AppUpdate?.update();
  context.operation.currentConfigState = "complete";
  next(context);
}

function onResumeSuccess(event: Event): void {
  const connection = client.context.korvRegContext;
  const policy = (event as CustomEvent).detail?.args?.[0]?.policyContext;
  if (policy && connection) connection.policyContext = policy;
  checkDeviceManagement(
    connection?.policyContext,
    () => isWindowsDevice() || setTimeout(applySettings, SETTINGS_DELAY),
  );
}
