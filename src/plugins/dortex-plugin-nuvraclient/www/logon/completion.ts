// The way from a successful logon to the launchpad.

import type { LogonContext } from "../../../../container/logon/records";
import { listen, type Notice } from "../../../common/notices";
import { isWindowsDevice } from "../../../common/platform";
import { originOf } from "../../../common/server";
import { client } from "../client";
import { builtInConfig, currentSource } from "../configuration/appConfig";
import { isPasscodePolicyChanged } from "../configuration/changes";
import { toText } from "../configuration/companyChanges";
import { checkDeviceManagement } from "../configuration/deviceManagement";
import { unlessMoved } from "../configuration/otherServer";
import log, { describe } from "../log";
import { goToNuvraURL } from "../navigation";
import { isLocalPage } from "../platform";
import { readPreference } from "../preferences";
import { forgetFailures, tellStorageFailure } from "./failure";
import { showFirstUseTips } from "./firstUseTips";
import { isPageOfOtherUser, loadStartPage } from "./lockedPage";
import { announceSetUp } from "./otherWindows";
import { watchSamlSession } from "./samlTimeOut";

const TIPS_DELAY = 1000;

const waitingForStorage: (() => void)[] = [];
let isStoring = false;

export function onRegistrationSuccess(connection?: LogonContext | null, isNewUser?: boolean): void {
  vek.logon.Utils.logPerformanceMessage("NuvraClient onRegistrationSuccess");
  if (!connection) {
    console.log("Error: No registration object in 'completed' function.");
    return;
  }
  forgetFailures();
  const { context } = client;
  const complete = () => {
    context.korvRegContext = isLocalPage() ? connection : withoutPassword(connection);
    unlessMoved(() => registerIdentityProvider(() => logonCompletedCallback(isNewUser)));
  };
  const completeWithPolicy = () => {
    applyBuiltInPolicy(connection);
    complete();
  };
  const followCompany = () =>
    isWindowsDevice()
      ? completeWithPolicy()
      : checkDeviceManagement(connection.policyContext, completeWithPolicy, completeWithPolicy);
  if (!context.operation.mustWriteToAppPreferences) followCompany();
  // A new configuration has just come from there.
  else storeConfiguration(connection, currentSource(context) === "saved" ? followCompany : complete);

  const { enableCacheManager, prefetch } = context.appConfig;
  vek.CacheManager?.setCacheEnabled(enableCacheManager);
  vek.CacheManager?.setVekPeltoLifecycleManagementEnabled(enableCacheManager);
  vek.Toolbar?.setEnabled(!prefetch);
}

/** Only the way to the launchpad needs it. The launchpad's page stays while the vault is locked. */
const withoutPassword = (connection: LogonContext): LogonContext => ({
  ...connection,
  registrationContext: { ...connection.registrationContext, password: undefined },
});

function storeConfiguration({ registrationContext = {} }: LogonContext, done: () => void): void {
  waitingForStorage.push(done);
  if (isStoring) return;
  isStoring = true;
  const { appConfig, operation } = client.context;
  log.info("Registration was successful.");
  if (appConfig.isForKorv) appConfig.nuvraURL = originOf(registrationContext) + appConfig.endpointSuffix;
  // A managed app stays one when its saved configuration is written again.
  const source = currentSource(client.context);
  appConfig.isMDMConfig = source === "mdm" || (source === "saved" && Boolean(appConfig.isMDMConfig));
  const builtIn = builtInConfig();
  if (builtIn && source !== "saved") appConfig.companyConfig = toText(builtIn);
  const stored = () => {
    log.info("Logon was successful.");
    isStoring = operation.mustWriteToAppPreferences = false;
    if (source !== "saved") announceSetUp();
    for (const goOn of waitingForStorage.splice(0)) goOn();
  };
  // The settings' user hasn't changed it, which would lead other windows there when they are next looked at.
  const values = { ...appConfig, previousNuvraURL: appConfig.nuvraURL };
  const store = () =>
    vek.AppPreferences.setPreferenceValues(values, stored, (error) => {
      log.error(`Failed to store the configuration: ${describe(error)}`);
      tellStorageFailure(store);
    });
  store();
}

/**
 * Once the vault is there, the next start must know what it belongs to, whatever goes wrong from then on. Who leaves the
 * page before that is stored waits.
 */
export function guardConfiguration(): void {
  let hasLoggedOn = false;
  const isNew = () => client.context.operation.mustWriteToAppPreferences;
  listen("onVekLogonSuccess", ({ detail }: Notice<LogonContext | [LogonContext]>) => {
    hasLoggedOn = true;
    const [connection = {}] = [detail?.args].flat();
    if (isNew()) storeConfiguration(connection, () => {});
  });
  container.beforeLeaving(() =>
    hasLoggedOn && isNew() ? new Promise<void>((stored) => waitingForStorage.push(stored)) : undefined,
  );
  client.whenStored = (act) => {
    if (!isNew()) return act();
    vek.logon.Core.getContext(
      (connection, { secureStoreOpen }) => (secureStoreOpen ? storeConfiguration(connection, act) : act()),
      () => act(),
    );
  };
}

function applyBuiltInPolicy(connection: LogonContext): void {
  const { nuvraURLIsKorv, isMDMConfig } = client.context.appConfig;
  const passcodePolicy = builtInConfig()?.passcodePolicy;
  if (nuvraURLIsKorv || isMDMConfig || !passcodePolicy) return;
  if (!isPasscodePolicyChanged(passcodePolicy, connection.policyContext)) return;
  vek.logon.Core.applyLocalPasscodePolicy(
    () => log.info("Local passcode policy application was successful."),
    (error) => log.error(`Failed to apply local passcode policy: ${describe(error)}`),
    { passcodePolicy: isWindowsDevice() ? JSON.stringify(passcodePolicy) : passcodePolicy },
  );
  connection.policyContext = passcodePolicy;
}

function registerIdentityProvider(done: () => void): void {
  const { idpLogonURL } = client.context.appConfig;
  const fail = () => {
    log.error("Failed to set authenticator idp url");
    done();
  };
  if (idpLogonURL && vek.Settings) vek.Settings.setIdpUrl(idpLogonURL, done, fail);
  else done();
}

/** The logon runs again in the launchpad's page, where nothing navigates. */
function logonCompletedCallback(isNewUser?: boolean): void {
  if (isPageOfOtherUser()) {
    loadStartPage();
    return;
  }
  if (client.context.appConfig.prepackaged) {
    goToNuvraURL();
    return;
  }
  readPreference("skipShowFirstUseTips", (value) => {
    const hasSeenTips = value === true;
    if (!hasSeenTips) setTimeout(showFirstUseTips, TIPS_DELAY);
    const shouldGoToNuvraUrl = isNewUser || (hasSeenTips && leadsToLaunchpad());
    watchSamlSession(() => shouldGoToNuvraUrl && goToNuvraURL());
  });
}

/** An error page must stay: the launchpad has just failed, and would lead back to it. */
const leadsToLaunchpad = () =>
  vek.NuvraClient.loadByIndexPage || (isWindowsDevice() && isLocalPage() && !container.isErrorPage());
