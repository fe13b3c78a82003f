import type { LogonContext } from "../../../container/logon/records";
import { answer, ask, type Failure, ignore, type Success } from "../../common/callbacks";
import { announce, listen } from "../../common/notices";
import { isAndroidDevice, isIOS, isIOSDevice, isWindows } from "../../common/platform";
import { unlock } from "../../common/server";
import { type Feature, LOG_TAG, VAULT_KEY } from "./AppSettings";

const SERVICE = "KorvSettingsExchangePlugin";
const PASSWORD = "keyZundLogonOperationContextBackendPassword";
/** The diagonal, in inches, from which a device counts as a tablet. */
const TABLET_SIZE = 7;

const debug = (text: string) => vek.Logger.debug(text, LOG_TAG);
const logError = (text: string) => vek.Logger.error(text, LOG_TAG);

/** Fetches the server's settings after each logon, keeps them in the vault and applies them. */
export default class SettingsExchange {
  /** Of the last exchange, without the password: the page outlives the lock of the vault. */
  connectionData: object | null = null;
  /** An app may attach a store for `reset`. */
  store: { removeItem(key: string, success: () => void, error: Failure): void } | null = null;
  /** The callbacks of the last `start`, which answer for every exchange that ends after it. */
  settingsSuccess: Success<string> | null = null;
  SettingsError: Success<string> | null = null;
  isInitialized = false;

  getConnectionInfo(success: Success<LogonContext>, error?: Failure, forceUpdate?: boolean): void {
    const renew = async () => {
      const information = await unlock();
      if (!isWindows())
        await ask((done, fail) => container.exec(done, fail, SERVICE, "setConnectionInfo", [information]));
      return information;
    };
    const kept = () => ask<LogonContext>((done, fail) => container.exec(done, fail, SERVICE, "getConnectionInfo", []));
    answer(isWindows() || forceUpdate ? renew() : kept().catch(renew), success, error);
  }

  start(connectionData: object, success?: Success<string> | null, error?: Success<string> | null): void {
    this.settingsSuccess = success ?? null;
    this.SettingsError = error ?? null;
    this.connectionData = connectionData;
    debug("Accessing the data from vault");
    vek.logon.Core.getSecureStoreObject(
      (stored) => this.getStoreDataSuccess(stored),
      () => this.getStoreDataError(),
      VAULT_KEY,
    );
  }

  getStoreDataSuccess(stored?: unknown): void {
    debug("Exchanging the data");
    const connectionData = JSON.stringify(this.connectionData);
    this.connectionData = this.connectionData && { ...this.connectionData, [PASSWORD]: undefined };
    vek.Settings.startSettings(
      (text) => this.SettingsExchangeDone(text),
      () => this.SettingsExchangeError(),
      [connectionData, stored],
    );
  }

  getStoreDataError(): void {
    debug("Setting exchange failed to read data store: Proceeding without data");
    this.getStoreDataSuccess();
  }

  SettingsExchangeDone(handOver: string): void {
    debug("Setting Exchange Success");
    vek.logon.Core.setSecureStoreObject(
      () => this.SettingsWriteDone(),
      () => this.SettingsWriteError(),
      VAULT_KEY,
      JSON.parse(handOver).data,
    );
    if (!this.settingsSuccess) return;
    debug("Setting exchange successful");
    this.settingsSuccess("Exchange Completed");
    announce("settingsDone", "SettingCompleted");
  }

  SettingsExchangeError(): void {
    logError("Setting Exchange failed calling the error callback funciton");
    this.SettingsError?.("Exchange Failed");
  }

  SettingsWriteDone(): void {
    debug("Setting stored");
    this.applyFeatureVectorPolicy();
  }

  SettingsWriteError(): void {
    logError("Setting store failed");
  }

  applyFeatureVectorPolicy(): void {
    vek.Settings.allFeatures(
      (policy) => {
        if (isWindows()) this.invalidateModuleList(ignore, ignore, policy?.results ?? []);
        else if (policy) this.invalidateModuleList(ignore, ignore, modulesByPlugin(policy.results));
      },
      () => console.log("Feature vector policy enforcement failed"),
    );
  }

  invalidateModuleList(success: Success, error: Failure, moduleList: object): void {
    container.exec(success, error, SERVICE, "invalidateModuleList", [JSON.stringify(moduleList)]);
  }

  isFeatureEnabled(name: string | null | undefined, success: Success<boolean>, error?: () => void): void {
    if (!name) {
      success(false);
      return;
    }
    const askPolicy = () =>
      vek.Settings.getFeatureForName(
        (entry) => success(!entry),
        () => error?.(),
        name,
      );
    const askAfterLogon = () =>
      vek.logon.Core.isInitialized() ? askPolicy() : listen("onVekLogonSuccess", askPolicy, { once: true });
    if (!vek.AppPreferences) askAfterLogon();
    // A launchpad that is reached without the platform server has no policy.
    else {
      vek.AppPreferences.getPreferenceValue(
        "nuvraURLIsKorv",
        (isKorv) => (isKorv !== null && Number(isKorv) === 0 ? success(true) : askAfterLogon()),
        () => error?.(),
      );
    }
  }

  /** Tells the native side which pages get no bridge. */
  initWhiteList(): void {
    const send = (urls: unknown[]) => {
      for (const url of urls) container.exec(ignore, ignore, SERVICE, "setWhiteList", [url]);
    };
    const configured = globalThis.nuvra_client_appConfig?.finalConfig?.noBridgewhitelist;
    if (configured) send(toList(configured));
    else vek.AppPreferences?.getPreferenceValue("noBridgewhitelist", (value) => send(toList(value)), ignore);
  }

  setIdpUrl(url: string | null | undefined, success: Success, error: Failure): void {
    const send = (address: unknown) => container.exec(success, error, SERVICE, "setWhiteList", [address]);
    if (url) send(url);
    else vek.AppPreferences?.getPreferenceValue("idpLogonURL", send, error);
  }

  initNoLoadPolicy(): void {
    vek.AppPreferences?.getPreferenceValue(
      "nuvraURL",
      (url) => container.exec(ignore, ignore, SERVICE, "setNuvraURL", [url]),
      ignore,
    );
  }

  setFormFactor(): void {
    container.exec(
      (size: number) =>
        vek.Settings.setConfigProperty(
          { FormFactor: size >= TABLET_SIZE ? "tablet" : "phone" },
          () => debug("Device Formfactor Update Successful"),
          () => debug("Device Formfactor Update failed"),
        ),
      () => debug("Plugin Initialization"),
      SERVICE,
      "getScreenSize",
      [],
    );
  }

  updateDeviceToken(token: string): void {
    if (isAndroidDevice())
      vek.Settings.setConfigProperty({ AndroidGcmPushEnabled: true, AndroidGcmRegistrationId: token });
    else if (isIOSDevice()) vek.Settings.setConfigProperty({ ApnsPushEnable: true, ApnsDeviceToken: token });
  }

  /** On iOS only: phone numbers, addresses and dates become links when a page is next loaded. */
  enableDataLink(success: Success, error: Failure): void {
    if (isIOS()) container.exec(success, error, SERVICE, "enableDataLink", []);
  }

  disableDataLink(success: Success, error: Failure): void {
    if (isIOS()) container.exec(success, error, SERVICE, "disableDataLink", []);
  }

  // The next three serve the Windows host when a page leaves or enters the whitelist.

  invalidatePlugins(success: Success, error: Failure, jsonData: unknown): void {
    if (isWindows()) container.exec(success, error, SERVICE, "invalidatePlugins", [jsonData]);
  }

  validatePlugins(success: Success, error: Failure, jsonData: unknown): void {
    if (isWindows()) container.exec(success, error, SERVICE, "validatePlugins", [jsonData]);
  }

  getWhiteList(success: Success<string[]>, error: Failure): void {
    if (isWindows()) container.exec(success, error, SERVICE, "getWhiteList", []);
  }

  reset(key: string, success: () => void, error: Failure): void {
    if (this.store) this.store.removeItem(key, success, error);
    else error("Cannot access setting store");
  }

  logLevelUpdated(logLevel: string): void {
    vek.Logger.setLogLevel(logLevel, this.LogLevelSetSuccess, this.LogLevelSetFailed);
    vek.Logger.upload(this.logUploadedSuccess, this.logUploadFailed);
  }

  LogLevelSetSuccess = () => debug("Log level set successful");
  LogLevelSetFailed = () => logError("Log level set failed");
  logUploadedSuccess = () => debug("Log upload successful");
  logUploadFailed = () => logError("upload log failed");
}

function modulesByPlugin(features: Feature[]): Record<string, string[]> {
  const modules = new Map<string, string[]>();
  for (const { PluginName, JSModule } of features)
    modules.set(PluginName, [...(modules.get(PluginName) ?? []), JSModule]);
  return Object.fromEntries(modules);
}

/** Some platforms keep a list as its JSON text. */
function toList(value: unknown): unknown[] {
  if (typeof value !== "string") return Array.isArray(value) ? value : [];
  try {
    return toList(JSON.parse(value));
  } catch {
    return [];
  }
}
