import type {
  LogonContext,
  LogonState,
  PasscodeRecord,
  RegistrationContext,
} from "../../../../../container/logon/records";
import type { OnContext, OnContextIfAny, OnError, OnValue } from "./callbacks";
import core, { type InitArguments } from "./coreState";
import { callCore, checkArguments, split, splitOrAnswer } from "./nativeCore";
import { toPublicJSON } from "./secrets";

/** The logon core's operations that start it, register the device and manage the device's users. */
export default {
  /** Success tells whether the core already holds a certificate of the provider. */
  initLogon(success: OnValue<boolean>, error: OnError, ...args: InitArguments): void {
    checkArguments("initLogon", success, error);
    const [applicationId, providerId, isVaultOnly, policy, passcode, context] = args;
    if (
      core.substitute?.initLogon?.(success, error, applicationId, providerId, isVaultOnly, policy, passcode, context)
    ) {
      return;
    }
    callCore(
      (isCertificateSet) => {
        core.isInitialized = true;
        success(isCertificateSet);
      },
      error,
      isVaultOnly ? "initWithSecureStoreId" : "initWithApplicationId",
      [applicationId, providerId || null, policy, passcode, context],
    );
  },

  getState(success: OnValue<LogonState>, error: OnError): void {
    checkArguments("getState", success, error);
    if (!core.substitute?.getState?.(success, error)) callCore(success, error, "getState");
  },

  getContext(success: OnContext, error: OnError): void {
    checkArguments("getContext", success, error);
    if (!core.substitute?.getContext?.(success, error)) callCore(split(success), error, "getContext");
  },

  /** Has an effect only before `initLogon`. */
  setUserCreationPolicy(
    success: (context?: LogonContext, state?: LogonState) => void,
    error: OnError,
    policy: string,
    applicationId?: string | null,
    registrationContext?: RegistrationContext | null,
    providerId?: string | null,
    context?: object | null,
  ): void {
    checkArguments("setUserCreationPolicy", success, error);
    callCore((answer) => (answer ? success(answer.context, answer.state) : success()), error, "setUserCreationPolicy", [
      policy,
      applicationId,
      registrationContext,
      providerId,
      context,
    ]);
  },

  isRegistered(
    success: OnValue<boolean>,
    error: OnError,
    applicationId?: string | null,
    context?: object | null,
  ): void {
    checkArguments("isRegistered", success, error);
    if (core.substitute?.isRegistered?.(success, error)) return;
    callCore(success, error, "isRegistered", [applicationId, context]);
  },

  startRegistration(success: OnContext, error: OnError, context: RegistrationContext): void {
    checkArguments("startRegistration", success, error, { context });
    callCore(
      (answer) => {
        core.isFirstRegistration = true;
        split(success)(answer);
      },
      (failure) => {
        core.isFirstRegistration = true;
        error(failure);
      },
      "registerWithContext",
      [JSON.stringify(context)],
    );
  },

  cancelRegistration(success: OnContext, error: OnError): void {
    checkArguments("cancelRegistration", success, error);
    callCore(split(success), error, "cancelRegistration");
  },

  /** Creates the vault and stores the registration in it. */
  persistRegistration(success: OnContext, error: OnError, param: PasscodeRecord): void {
    checkArguments("persistRegistration", success, error, { param });
    // Every script of the page can listen to the event.
    const announcement = toPublicJSON(param);
    callCore(
      (answer) => {
        vek.Logon?.fireEvent("vekLogonRegistered", [announcement]);
        split(success)(answer);
      },
      error,
      "persistRegistration",
      [JSON.stringify(param)],
    );
  },

  /** Removes the registration from the server and, together with the vault, from the device. */
  deleteRegistration(success: OnContext, error: OnError): void {
    checkArguments("deleteRegistration", success, error);
    callCore(
      (answer) => {
        core.isInitialized = false;
        vek.Logon?.onDeleteRegistrationFinished();
        core.substitute?.onDeleteRegistrationFinished?.();
        split(success)(answer);
      },
      error,
      "deleteRegistration",
    );
  },

  /** Changes the back-end password that the registration keeps, not the one on the server. */
  changePassword(success: OnContext, error: OnError, param: { newPassword?: string }): void {
    checkArguments("changePassword", success, error, { param });
    if (core.substitute?.changePassword?.(success, error, param)) return;
    callCore(split(success), error, "changePassword", [param.newPassword]);
  },

  removeDeviceUser(success: OnContext, error: OnError, deviceUserId: string): void {
    checkArguments("removeDeviceUser", success, error);
    callCore(split(success), error, "removeDeviceUser", [deviceUserId]);
  },

  removeAllDeviceUsers(success: OnContext, error: OnError): void {
    checkArguments("removeAllDeviceUsers", success, error);
    callCore(split(success), error, "removeAllDeviceUsers");
  },

  deactivateCurrentUser(success: OnValue, error: OnError, isForNewUser?: boolean): void {
    checkArguments("deactivateCurrentUser", success, error);
    callCore(success, error, "deactivateCurrentUser", [isForNewUser]);
  },

  /** Sets the PIN of the credential-sharing hub. */
  setSSOPasscode(success: OnContextIfAny, error: OnError, param: { ssoPasscode?: string }): void {
    checkArguments("setSSOPasscode", success, error, { param });
    callCore(splitOrAnswer(success), error, "setSSOPasscode", [param.ssoPasscode]);
  },

  /** Lets the registration go on without the credential-sharing hub. */
  skipTobrel(success: OnContextIfAny, error: OnError): void {
    checkArguments("skipTobrel", success, error);
    callCore(splitOrAnswer(success), error, "skipTobrel");
  },
};
