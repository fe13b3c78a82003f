import type {
  FingerprintAvailability,
  LogonContext,
  LogonError,
  MultiUserInfo,
} from "../../../../../container/logon/records";
import { isAndroidDevice, isIOSDevice } from "../../../../common/platform";
import type { OnContextIfAny, OnError, OnValue } from "./callbacks";
import { callCore, checkArguments, hasContext, invalidParameters, splitOrAnswer } from "./nativeCore";

export interface ResetOptions {
  deleteClientCertificates?: boolean;
  /** Deletes the saved credentials and keeps the registration. */
  resetCredential?: boolean;
}

/** The logon core's operations on certificates, device management, fingerprints and the app's life. */
export default {
  setBrennicCredential(
    success: OnContextIfAny,
    error: OnError,
    credential: { brennicUser?: string; brennicPassword?: string },
  ): void {
    checkArguments("setBrennicCredential", success, error);
    callCore(splitOrAnswer(success), error, "setBrennicCredential", [JSON.stringify(credential)]);
  },

  useBrennic(success: OnValue, error: OnError, isUsed: boolean): void {
    checkArguments("useBrennic", success, error);
    callCore(success, error, "useBrennic", [isUsed]);
  },

  getCertificateFromProvider(success: OnContextIfAny, error: OnError, forceRenew?: boolean): void {
    checkArguments("getCertificateFromProvider", success, error);
    callCore(splitOrAnswer(success), error, "getCertificateFromProvider", [forceRenew]);
  },

  setParametersForProvider(success: OnValue, error: OnError, parameters: object | "cancelled"): void {
    checkArguments("setParametersForProvider", success, error);
    callCore(success, error, "setParametersForProvider", [JSON.stringify(parameters)]);
  },

  /** Puts a provider's certificate on the device without making the provider the core's source of certificates. */
  provisionCertificate(
    success: OnValue,
    error: OnError,
    providerId: string,
    refresh?: boolean,
    options?: object,
  ): void {
    callCore(success, error, "provisionCertificate", [providerId, refresh, options]);
  },

  deleteStoredCertificate(success: OnValue, error: OnError, providerId: string): void {
    callCore(success, error, "deleteStoredCertificate", [providerId]);
  },

  /** Starts the per-app secure proxy. The exceptions are regular expressions. */
  startProxy(success: OnValue, error: OnError, proxyID: string, proxyURL: string, exceptions?: string[] | null): void {
    checkArguments("startProxy", success, error);
    if (!proxyID || !proxyURL) throw invalidParameters("startProxy", { proxyID, proxyURL });
    callCore(success, error, "startProxy", [proxyID, proxyURL, exceptions?.length ? exceptions : null]);
  },

  /** Success gets null on a device that is not managed. */
  getMDMConfiguration(success: OnValue<Record<string, unknown> | null>, error: OnValue<LogonError | string>): void {
    const decode = (json: unknown) => {
      let configuration = null;
      try {
        if (json && typeof json === "string") configuration = JSON.parse(json);
      } catch {
        return error("Invalid MDM configuration");
      }
      success(configuration);
    };
    callCore(decode, error, "getMDMConfiguration");
  },

  getNativeAppName(success: OnValue<string>, error: OnError): void {
    checkArguments("getNativeAppName", success, error);
    callCore(success, error, "getNativeAppName");
  },

  getMultiUserInfo(success: OnValue<MultiUserInfo>, error: OnError): void {
    checkArguments("getMultiUserInfo", success, error);
    callCore(success, error, "getMultiUserInfo");
  },

  /** Success gets the passcode that is kept behind the fingerprint. */
  scanFingerprint(success: OnValue<string>, error: (error?: LogonError) => void): void {
    const actions = fingerprintActions();
    if (actions) callCore(success, error, actions.scan);
    else error();
  },

  isFingerprintAvailable(success: OnValue<FingerprintAvailability | null>, error: OnError): void {
    const actions = fingerprintActions();
    if (actions) callCore(success, error, actions.ask);
    else success(null);
  },

  /** The context carries `fingerprintScanEnabled` and the `passcode` to keep. */
  setFingerprintEnabled(success: OnValue | null, error: OnError | null, context: LogonContext): void {
    callCore(success, error, "setFingerprintEnabled", [context]);
  },

  /** Tells the core of the app's life. Where it answers without a context, success gets the given one. */
  onEvent(success: OnContextIfAny, error: OnError, eventId: "PAUSE" | "RESUME", context?: LogonContext | null): void {
    checkArguments("onEvent", success, error);
    callCore(
      (answer: unknown) =>
        hasContext(answer) ? success(answer.context, answer.state) : success(context as LogonContext, null),
      error,
      "onEvent",
      [eventId],
    );
  },

  /** Returns the app to its first start. The page is replaced, so neither callback may ever be called. */
  reset(success?: OnValue | null, error?: OnError | null, preferences?: object | null, options?: ResetOptions): void {
    const kept = preferences ? JSON.stringify(preferences) : null;
    callCore(success, error, "reset", options ? [kept, JSON.stringify(options)] : [kept]);
  },

  loadStartPage(success?: OnValue | null, error?: OnError | null): void {
    callCore(success, error, "loadStartPage");
  },
};

function fingerprintActions() {
  if (isIOSDevice()) return { scan: "getPasscodeWithTouchID", ask: "isTouchIDEnabled" } as const;
  if (isAndroidDevice() && Number.parseInt(device.version, 10) >= 6) {
    return { scan: "scanFingerprint", ask: "isFingerprintAvailable" } as const;
  }
}
