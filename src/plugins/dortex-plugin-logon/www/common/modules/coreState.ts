import type { PasscodePolicy } from "../../../../../container/logon/policy";
import type { LogonContext, LogonState } from "../../../../../container/logon/records";
import type { OnContext, OnError, OnValue } from "./callbacks";

export type InitArguments = [
  applicationId: string | null,
  providerId?: string | null,
  isVaultOnly?: boolean,
  passcodePolicy?: PasscodePolicy | null,
  passcode?: string | null,
  context?: object | null,
];

/** Stands in for the native core. An operation answers true when it has taken the call over. */
export interface SubstituteCore {
  initLogon?(success: OnValue<boolean>, error: OnError, ...args: InitArguments): boolean;
  getState?(success: OnValue<LogonState>, error: OnError): boolean;
  getContext?(success: OnContext, error: OnError): boolean;
  isRegistered?(success: OnValue<boolean>, error: OnError): boolean;
  hasSecureStore?(success: OnValue<boolean>, error: OnError): boolean;
  changePassword?(success: OnContext, error: OnError, record: { newPassword?: string }): boolean;
  getSecureStoreObject?(success: OnValue<never>, error: OnError, key: string): boolean;
  setSecureStoreObject?(success: () => void, error: OnError, key: string, json: string): boolean;
  onRegistrationFinished?(isWebRegistration: boolean, context: LogonContext, state: LogonState): unknown;
  onDeleteRegistrationFinished?(): unknown;
}

/** All that the page side of the logon core remembers. */
export default {
  isInitialized: false,
  /** Whether this page has tried to register, with or without success. */
  isFirstRegistration: false,
  substitute: null as SubstituteCore | null | undefined,
};
