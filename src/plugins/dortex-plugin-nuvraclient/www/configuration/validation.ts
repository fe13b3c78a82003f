import { ignore } from "../../../common/callbacks";
import { isIOSDevice } from "../../../common/platform";
import { findMissingOAuthKey } from "../../../dortex-plugin-logon/www/common/modules/controller/authEntries";
import { text } from "../client";
import { isUrl } from "../formats";
import log, { describe } from "../log";
import { systemVersion } from "../platform";
import { initClient, onDeviceReady } from "../startUp";
import useShell from "../useShell";
import {
  type AppConfig,
  builtInConfig,
  type Continuation,
  currentSource,
  findMissingKey,
  REQUIRED_KEYS,
  type StartContext,
} from "./appConfig";
import { adoptOneUser, isForOneUserNow } from "./companyChanges";
import { fillRegistrationContext } from "./registrationContext";

/**
 * Merges a source's record into the configuration. A complete one goes on to the logon, an incomplete one to the next
 * source. An invalid one throws and leaves nothing of itself behind.
 */
export function parseAppConfig(next: Continuation, record: AppConfig, context: StartContext): void {
  const source = currentSource(context);
  const builtIn = builtInConfig();
  const config = { ...context.appConfig, ...record };
  // The start page offers the demo again; whatever is chosen instead must not inherit the demo's lack of a passcode.
  const isOldDemo = record.demoMode && source !== "user" && builtIn;
  if (isOldDemo) config.demoMode = false;
  // With them, a company's file that leaves something open would seem complete.
  if (isOldDemo && source === "saved") for (const key of REQUIRED_KEYS) config[key] = context.appConfig[key];
  else if (source === "saved" && Number(record.prefetch) === 1) config.prepackaged = true;

  if (isOldDemo || findMissingKey(config)) {
    Object.assign(context.appConfig, config);
    passOver(context, next);
  } else {
    if (typeof config.LogLevel === "string") vek.Logger.setLogLevel(config.LogLevel);
    checkValues(config);
    // Who has been registered in spite of it is not locked out.
    const missing = source === "saved" ? undefined : findMissingOAuthKey(config);
    if (missing) throw new Error(`The configuration has no "${missing}".`);
    Object.assign(context.appConfig, config);
    if (source !== "saved") context.operation.mustWriteToAppPreferences = true;
    const goOn = () => {
      container.whenComplete(() => selectCertificates(config));
      onConfigurationValidated(context, next);
    };
    if (source !== "saved") goOn();
    else if (config.multiUser) followCompanyWithoutUsers(context, goOn);
    else requireVault(config, goOn);
  }
}

/**
 * A configuration is saved after its vault is made. Without that vault, the app has ended in the middle of a reset or
 * after too many wrong passcodes, and whoever holds the device now must not get what is left.
 */
function requireVault({ appID, nuvraURLIsKorv }: AppConfig, goOn: () => void): void {
  const answered = (exists: boolean) => (exists ? goOn() : useShell((shell) => shell.resetSettings()));
  vek.logon.Core[nuvraURLIsKorv ? "isRegistered" : "hasSecureStore"](answered, goOn, appID);
}

/** Those who have registered stay several users, whatever the company has changed since. */
function followCompanyWithoutUsers({ appConfig, operation }: StartContext, goOn: () => void): void {
  const builtIn = builtInConfig();
  if (!builtIn || !isForOneUserNow(appConfig, builtIn)) {
    goOn();
    return;
  }
  const answered = (exists: boolean) => {
    if (!exists) {
      adoptOneUser(appConfig);
      operation.mustWriteToAppPreferences = true;
    }
    goOn();
  };
  vek.logon.Core.isRegistered(answered, goOn, appConfig.appID);
}

export function passOver(context: StartContext, next: Continuation): void {
  context.operation.currentConfigState = "done";
  setTimeout(() => next(context));
}

function checkValues({ nuvraURL = "", auth }: AppConfig): void {
  // As its own launchpad, the start page would load itself for ever.
  if (!isUrl(nuvraURL) || container.isStartPage(nuvraURL)) throw new Error(`${nuvraURL} is not a valid URL.`);
  const { type, config } = auth?.[0] ?? {};
  if (!isIOSDevice() || type !== "oauth2" || !config?.["oauth2.useExternalBrowser"]) return;
  if (systemVersion() < 11) throw new Error(text("need_upgrade_ios_for_oauth"));
  // The external browser finds back to the app only by the app's own scheme.
  const redirect = String(config["oauth2.redirectURL"] ?? "");
  if (/^(https?:\/\/|$)/i.test(redirect)) throw new Error(text("invalid_redirect_url_scheme"));
}

/** The start does not wait for it: without the setting the user is asked for a certificate. */
function selectCertificates({ autoSelectSingleCert, authproxyKeychainGroup: group }: AppConfig): void {
  const fail = (error: unknown) => log.error(`Failed to set the certificate selection: ${describe(error)}`);
  const keychainGroup = group === "self" || group === "none" ? group : "all";
  vek.AuthProxy.setAutoSelectCertificateConfig(ignore, fail, autoSelectSingleCert === true, keychainGroup);
}

function onConfigurationValidated(context: StartContext, next: Continuation): void {
  fillRegistrationContext(context);
  const builtIn = builtInConfig();
  // The settings exchange reads it there before it has been stored.
  if (builtIn) builtIn.finalConfig = context.appConfig;
  const { proxyID, proxyURL, proxyExceptionList } = context.appConfig;
  const goOn = () => initClient(context, next);
  const fail = ({ errorMessage }: { errorMessage: string }) =>
    container.curtain.inFront(() => container.dialogs.alert(errorMessage, onDeviceReady, text("error_title")));
  if (proxyID && proxyURL) vek.logon.Core.startProxy(goOn, fail, proxyID, proxyURL, proxyExceptionList);
  else goOn();
}
