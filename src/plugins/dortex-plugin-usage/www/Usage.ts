import { ask, type Failure, ignore, type Success } from "../../common/callbacks";
import { isWindows } from "../../common/platform";
import { showConsentDialog } from "./consentDialog";
import { CONSENT_KEY, getPrivacyPolicyChanges, getUserConsentState, UNSENT_DECISION_KEY } from "./consentState";
import InfoType from "./InfoType";
import PrivacyPolicy from "./PrivacyPolicy";

type Info = Partial<InfoType> | null;
type Done<Value = unknown> = Success<Value> | null;

const SERVICE = "Usage";
const POLICIES_PREFERENCE = "privacyPolicies";
const NO_KEY = "Timer key must be not null.";

/** Records how the app is used. The native side keeps and uploads the records, and is started only with consent. */
export default class Usage {
  InfoType = InfoType;
  PrivacyPolicy = PrivacyPolicy;
  getPrivacyPolicyChanges = getPrivacyPolicyChanges;
  getUserConsentState = getUserConsentState;

  /** A decision of the user waits to be sent to the server. */
  sendUserPermissionToServer: boolean | null = false;
  readonly vekPrivacyPolicy = new PrivacyPolicy(
    "vek",
    "Vek Privacy Policy",
    "https://www.vek.example/privacy",
    "2016-11-21T00:00",
  );
  additionalPrivacyPolicies: PrivacyPolicy[] = [];
  /** The server's last answer. */
  _usageIsEnabledOnServer: unknown = false;

  isUsageEnabledOnServer(): unknown {
    return this._usageIsEnabledOnServer;
  }

  /** Without consent nothing starts, and only Windows hears of that: `success` gets false or null. */
  init(endpoint: string, key: string | null, mobileUploadDays: number, success?: Done, error?: Failure): void {
    const started = (result: unknown) => {
      if (this.sendUserPermissionToServer) {
        this._logDecision(true).then(() => {
          this.sendUserPermissionToServer = false;
          vek.Logon.set(ignore, ignore, UNSENT_DECISION_KEY, false);
        }, ignore);
      }
      success?.(result);
    };
    this.getUserConsent((consent) => {
      if (consent) container.exec(started, error, SERVICE, "init", [endpoint, key, mobileUploadDays]);
      else if (isWindows()) success?.(consent);
    }, console.log);
  }

  isInitialized(success: Success<boolean>, error?: Failure): void {
    container.exec(success, error, SERVICE, "isInitialized", []);
  }

  checkExistence(success: Success<boolean>, error?: Failure): void {
    container.exec(success, error, SERVICE, "checkExistence", []);
  }

  destroy(success?: Done, error?: Failure): void {
    container.exec(success, error, SERVICE, "destroy", []);
  }

  changeEncryptionKey(oldKey: string | null, newKey: string | null, success?: Done, error?: Failure): void {
    container.exec(success, error, SERVICE, "changeEncryptionKey", [oldKey, newKey]);
  }

  log(key: string, info?: Info, type?: string | null, success?: Done, error?: Failure): void {
    if (key == null) error?.(NO_KEY);
    else container.exec(success, error, SERVICE, "log", [key, info ?? new InfoType(), type ?? ""]);
  }

  makeTimer(key: string, success?: Done<string>, error?: Failure): void {
    if (key == null) error?.(NO_KEY);
    else container.exec(success, error, SERVICE, "makeTimer", [key]);
  }

  stopTimer(timerId: string, info?: Info, type?: string | null, success?: Done, error?: Failure): void {
    if (timerId == null) error?.("Timer ID must be not null.");
    else container.exec(success, error, SERVICE, "stopTimer", [timerId, info ?? new InfoType(), type ?? ""]);
  }

  timeStart(key: string, success?: Done, error?: Failure): void {
    if (key == null) error?.(NO_KEY);
    else container.exec(success, error, SERVICE, "timeStart", [key]);
  }

  timeEnd(key: string, info?: Info, type?: string | null, success?: Done, error?: Failure): void {
    if (key == null) error?.(NO_KEY);
    else container.exec(success, error, SERVICE, "timeEnd", [key, info ?? new InfoType(), type ?? ""]);
  }

  getReports(success: Success<string>, error?: Failure): void {
    container.exec(success, error, SERVICE, "getReports", []);
  }

  setAdditionalPrivacyPolicies(policies: PrivacyPolicy[], success?: () => void): void {
    this.additionalPrivacyPolicies = policies.map(PrivacyPolicy.clone);
    success?.();
    vek.AppPreferences.setPreferenceValue(POLICIES_PREFERENCE, this.additionalPrivacyPolicies, ignore, ignore);
  }

  loadAdditionalPrivacyPolicies(success?: () => void, error: Failure = ignore): void {
    const take = (stored: PrivacyPolicy[] | string | null) => {
      try {
        // Android keeps the list as its JSON text.
        if (stored)
          this.additionalPrivacyPolicies = (Array.isArray(stored) ? stored : JSON.parse(stored)).map(
            PrivacyPolicy.clone,
          );
      } catch (failure) {
        console.log(`Error parsing additional privacy policies: ${JSON.stringify(String(failure))}`);
        error(failure);
        return;
      }
      success?.();
    };
    vek.AppPreferences.getPreferenceValue(POLICIES_PREFERENCE, take, error);
  }

  /** A later policy replaces an earlier one of the same id, the maker's too. */
  getPrivacyPolicies(): PrivacyPolicy[] {
    return [this.vekPrivacyPolicy, ...this.additionalPrivacyPolicies]
      .filter(({ id }, index, all) => all.findLastIndex((other) => other.id === id) === index)
      .map(PrivacyPolicy.clone);
  }

  getVekPrivacyPolicy(): PrivacyPolicy {
    return this.getPrivacyPolicies().find(({ id }) => id === this.vekPrivacyPolicy.id) as PrivacyPolicy;
  }

  /** Null when the user has not been asked about the present policies. */
  getUserConsent(success?: Done<boolean | null>, error?: Failure | null): void {
    const judge = (accepted: unknown) => {
      const current = this.getPrivacyPolicies();
      const state = getUserConsentState(current, accepted);
      if (state !== "ACCEPTED") success?.(state === "DECLINED" ? false : null);
      else if (current.length < (accepted as unknown[]).length) this.setUserConsent(true, () => success?.(true));
      else success?.(true);
    };
    vek.Logon.get(judge, error ?? ignore, CONSENT_KEY);
  }

  /** Calls back also when the decision could not be stored; the user is then asked again next time. */
  setUserConsent(consent: boolean, callback?: () => void): void {
    this.sendUserPermissionToServer = true;
    const write = (key: string, value: unknown) =>
      ask((success, error) => vek.Logon.core.setSecureStoreObject(success, error, key, value)).catch(console.log);
    const writes = [write(UNSENT_DECISION_KEY, true), write(CONSENT_KEY, consent ? this.getPrivacyPolicies() : [])];
    Promise.all(writes).then(() => callback?.());
    if (consent) return;
    this.isInitialized(
      (isRunning) => {
        console.log(`Usage initialization status${isRunning}`);
        if (isRunning) this._withdraw();
      },
      (error) => console.log("Error: Problem checking if usage is initialized.", error),
    );
  }

  showConsentDialog(consentCallback?: () => void): void {
    showConsentDialog(this, consentCallback);
  }

  /** Tells the server, and deletes the records whether that worked or not. */
  async _withdraw(): Promise<void> {
    await this._logDecision(false)
      .then(() => ask((success, error) => container.exec(success, error, SERVICE, "uploadReport", [])))
      .catch(ignore);
    this.destroy(
      () => console.log("Usage data deleted from client"),
      (error) => console.log(`error deleting usage: ${JSON.stringify(error)}`),
    );
  }

  _logDecision(consent: boolean): Promise<unknown> {
    return ask((success, error) =>
      this.log("userCollectionPermission", { i_result: String(consent) }, "permission", success, error),
    ).catch((error) => {
      console.log(`error logging user collection permission: ${JSON.stringify(error)}`);
      throw error;
    });
  }
}
