import { listen } from "../../common/notices";
import type { Operation } from "../../dortex-plugin-logon/www/common/modules/controller/types";
import type { LogonView } from "../../dortex-plugin-logon/www/common/modules/screens/types";
import { client, loadTranslations, text } from "./client";
import { builtInConfig, type Continuation, type StartContext } from "./configuration/appConfig";
import { followSetUp } from "./logon/otherWindows";
import { onShowScreen } from "./logon/screenHook";
import { needsConsentGate } from "./platform";
import { writePreference } from "./preferences";

/** Lets the first screen's page load beside the start. Who comes from within the app has an open vault, and sees none. */
export function prepareFirstScreen(): void {
  if (!container.isStartPage()) return;
  followSetUp();
  document.addEventListener("DOMContentLoaded", () => {
    const isExpected = !document.referrer && vek.logon.LogonJsView.prepare?.(builtInConfig()?.theme as string);
    // Without a screen the start goes straight on to the launchpad.
    if (!isExpected) container.complete();
  });
}

/** Starts the client, and starts it again after a logon that has failed. */
export function onDeviceReady(): void {
  vek.logon.Utils.logPerformanceMessage("NuvraClient onDeviceReady");
  listen("offline", onOffline);
  listen("online", onOnline);
  loadTranslations(() => {
    // A company's container may give none at all.
    if (device.uuid === "") {
      tellStorageRefused();
      return;
    }
    // The logon controller completes the context.
    const logonView: LogonView = vek.logon.LogonJsView;
    client.context = { operation: { logonView } as Operation, appConfig: {}, korvConfig: {} };
    vek.logon.LogonJsView.onShowScreen = onShowScreen;
    vek.Logon.loadConfiguration(vek.NuvraClient, client.context);
  });
  if (needsConsentGate()) container.complete(() => vek.Consent.init());
}

/** Otherwise a new user would sign in for nothing, and a known one would be taken for new. */
function tellStorageRefused(): void {
  const message = text("storage_refused_message");
  container.curtain.inFront(() =>
    container.dialogs.alert(message, container.exitApp, text("logon_failed_title"), text("try_again")),
  );
}

const onOffline = () => writePreference("nonetwork", true);
const onOnline = () => writePreference("nonetwork", false);

/** Hands a valid configuration over to the logon. */
export function initClient(context: StartContext, next: Continuation): void {
  // The unlock screen does not wait for it.
  container.whenComplete(() => container.require("dortex-plugin-nuvraclient.Shell").setUp(context));
  context.operation.currentConfigState = "complete";
  next(context);
}
