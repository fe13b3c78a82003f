import type { PasscodePolicy } from "../../../../../container/logon/policy";
import type { LogonError, PasscodeChange, PasscodeRecord, UnlockRecord } from "../../../../../container/logon/records";
import type { OnContext, OnContextIfAny, OnError, OnValue } from "./callbacks";
import core from "./coreState";
import { callCore, checkArguments, split, splitOrAnswer } from "./nativeCore";

/** The record is empty where a container doesn't say why. */
type OnUnlockError<Param> = (error: Partial<LogonError>, param: Param) => void;

/** The logon core's operations on the data vault, its passcode and its policy. */
export default {
  hasSecureStore(success: OnValue<boolean>, error: OnError, applicationId?: string | null): void {
    checkArguments("hasSecureStore", success, error);
    if (!core.substitute?.hasSecureStore?.(success, error)) callCore(success, error, "hasSecureStore", [applicationId]);
  },

  /** Creates a vault without a registration. */
  createSecureStore(success: OnContext, error: OnError, param: PasscodeRecord): void {
    checkArguments("createSecureStore", success, error, { param });
    callCore(split(success), error, "createSecureStore", [JSON.stringify(param)]);
  },

  lockSecureStore(success: OnValue<boolean>, error: OnError): void {
    checkArguments("lockSecureStore", success, error);
    callCore(success, error, "lockSecureStore");
  },

  unlockSecureStore<T extends UnlockRecord>(success: OnContext, error: OnUnlockError<T>, param: T): void {
    checkArguments("unlockSecureStore", success, error, { param });
    callCore(split(success), (failure) => error(failure ?? {}, param), "unlockSecureStore", [param.unlockPasscode]);
  },

  /** Unlocks the chosen user's vault; without a chosen user a single-user registration is taken over. */
  activateSecureStoreForUser<T extends UnlockRecord>(success: OnContext, error: OnUnlockError<T>, param: T): void {
    checkArguments("activateSecureStoreForUser", success, error, { param });
    const user = param.currentSelectedUser ? param.currentSelectedUser.deviceUserId : "migration";
    callCore(split(success), (failure) => error(failure ?? {}, param), "activateSecureStoreForUser", [
      param.unlockPasscode,
      user,
    ]);
  },

  changePasscode(success: OnContext, error: OnError, param: PasscodeChange): void {
    checkArguments("changePasscode", success, error, { param });
    const user = param.multiUser && param.multiUserInfo?.currentUser;
    const { oldPasscode, passcode } = param;
    callCore(split(success), error, "changePasscode", user ? [oldPasscode, passcode, user] : [oldPasscode, passcode]);
  },

  /** Success gets null when nothing is stored under the key. */
  getSecureStoreObject<T = unknown>(success: OnValue<T | null>, error: OnError, key: string): void {
    checkArguments("getSecureStoreObject", success, error);
    if (core.substitute?.getSecureStoreObject?.(success, error, key)) return;
    callCore((json) => answerWithParsed(json, success, error), error, "getSecureStoreObject", [key]);
  },

  setSecureStoreObject(success: (result?: unknown) => void, error: OnError, key: string, value: unknown): void {
    checkArguments("setSecureStoreObject", success, error);
    const json = toJson(value, error);
    if (json === undefined) return;
    if (core.substitute?.setSecureStoreObject?.(success, error, key, json)) return;
    callCore(success, error, "setSecureStoreObject", [key, json]);
  },

  checkServerPasscodePolicyUpdate(success: OnValue, error: OnError): void {
    callCore(success, error, "checkServerPasscodePolicyUpdate");
  },

  applyPasscodePolicy(success?: OnValue | null, error?: OnError | null): void {
    callCore(success, error, "applyPasscodePolicy");
  },

  /** On Windows the policy is given as JSON text. */
  applyLocalPasscodePolicy(
    success: OnValue | null | undefined,
    error: OnError | null | undefined,
    param: { passcodePolicy: PasscodePolicy | string },
  ): void {
    callCore(success, error, "applyLocalPasscodePolicy", [param]);
  },

  getPasswordPolicyForUser(success: OnValue<PasscodePolicy>, error: OnError, deviceUserId?: string | null): void {
    callCore(success, error, "getPasswordPolicyForUser", deviceUserId == null ? [] : [deviceUserId]);
  },

  /** Sets the time in the background after which the vault is locked. */
  setTimeout(success: OnContextIfAny, error: OnError, seconds: number): void {
    checkArguments("setTimeout", success, error);
    callCore(splitOrAnswer(success), error, "setTimeout", [seconds]);
  },

  getTimeout(success: OnValue<number>, error: OnError): void {
    checkArguments("getTimeout", success, error);
    callCore(success, error, "getTimeout");
  },
};

/** Announces a value that is going to be stored, in case the page goes before. The answer takes that back, or stores it. */
export const announceObject = (key: string, json: string): ((store?: () => void) => void) =>
  container.beginWrite(core.substitute?.setSecureStoreObject ? "pageObjects" : "objects", [key, json]);

/** Tells the error callback of a value that has no JSON form. */
export function toJson(value: unknown, error: OnError): string | undefined {
  try {
    return JSON.stringify(value) ?? "null";
  } catch {
    error(jsonError("The value has no JSON form"));
  }
}

const jsonError = (errorMessage: string): LogonError => ({
  errorDomain: "ZundSecureStoreManagerErrorDomain",
  errorCode: "2",
  errorMessage,
});

function answerWithParsed<T>(json: string | null | undefined, success: OnValue<T | null>, error: OnError): void {
  let value: T | null;
  try {
    value = JSON.parse(json || "null");
  } catch {
    // The parser's own message quotes the stored text.
    error(jsonError("The value is not JSON"));
    return;
  }
  success(value);
}
