import { listen } from "../../common/notices";
import { isWindowsDevice } from "../../common/platform";
import { client, text } from "./client";
import type { StartContext } from "./configuration/appConfig";
import { checkDeviceManagement } from "./configuration/deviceManagement";
import followServices from "./logon/followServices";
import { define_brelm_container_logout } from "./logon/launchpadLogout";
import offerSignOn from "./logon/offerSignOn";
import { followPassword } from "./logon/refusedPassword";
import { followRegistration } from "./logon/removedRegistration";
import { fillToolbar } from "./menu/toolbarItems";
import { goToNuvraURL } from "./navigation";
import { isLocalPage, isToolbarSupported } from "./platform";
import { applySettings } from "./reset";

/** Right after a resume, iOS may still answer with the launchpad URL from before. */
const SETTINGS_DELAY = 1000;

let isCacheHooked = false;
let isOfferingUpdate = false;

/** Sets the shell up for a valid configuration. */
export function setUp({ appConfig: { prefetch, prepackaged } }: StartContext): void {
  hookCacheManager();
  if (!prepackaged) {
    define_brelm_container_logout();
    if (isToolbarSupported()) fillToolbar();
  }
  listen("onVekResumeSuccess", onResumeSuccess);
  // The start page asks before it leads to the launchpad.
  if (!container.isStartPage()) {
    listen("onVekSignOnFailed", onSignOnFailed);
    followPassword();
    followRegistration();
    followServices();
  }
  const hasServerContent = Boolean(prefetch || prepackaged);
  vek.AppUpdate?.autoCheck(hasServerContent);
  if (hasServerContent) vek.AppUpdate?.update();
}

const onSignOnFailed = () => offerSignOn(() => {});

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

function onResumeSuccess(event: Event): void {
  const connection = client.context.korvRegContext;
  const policy = (event as CustomEvent).detail?.args?.[0]?.policyContext;
  if (policy && connection) connection.policyContext = policy;
  checkDeviceManagement(
    connection?.policyContext,
    () => isWindowsDevice() || setTimeout(applySettings, SETTINGS_DELAY),
  );
}
