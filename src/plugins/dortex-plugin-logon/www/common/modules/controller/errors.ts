// The controller's own errors, and the notification keys for those of the logon core.

import type { LogonError } from "../../../../../../container/logon/records";
import utils from "../LogonUtils";
import type { LogonFailure } from "./types";

export const CORE_DOMAIN = "ZundLogonCoreErrorDomain";
export const VAULT_DOMAIN = "ZundSecureStoreManagerErrorDomain";

export function logonError(errorCode: string, errorMessage: string): LogonError {
  return { errorDomain: "ZundLogon", errorCode, errorMessage };
}

const PASSCODE_KEYS = new Map([
  ["10", "ERR_PASSCODE_REQUIRES_DIGIT"],
  ["11", "ERR_PASSCODE_REQUIRES_LOWER"],
  ["12", "ERR_PASSCODE_REQUIRES_SPECIAL"],
  ["13", "ERR_PASSCODE_REQUIRES_UPPER"],
  ["14", "ERR_PASSCODE_TOO_SHORT"],
  ["15", "ERR_PASSCODE_UNDER_MIN_UNIQUE_CHARS"],
]);

export const UNAUTHORIZED = "ERR_REG_FAILED_UNATHORIZED";
export const SERVER_BUSY = "ERR_REG_FAILED_SERVER_BUSY";
export const BAD_CERTIFICATE = "ERR_REG_FAILED_BAD_CLIENT_CERT";
const REGISTRATION_KEYS = new Map([
  ["80003", "ERR_REG_FAILED_WRONG_SERVER"],
  ["401", UNAUTHORIZED],
  ["403", UNAUTHORIZED],
  ["407", "ERR_REG_FAILED_PROXY"],
  ["429", SERVER_BUSY],
  ["500", SERVER_BUSY],
  ["22", "ERR_REG_FAILED_WHITELIST_ERROR"],
  ["-1", UNAUTHORIZED],
  ["-2", "ERR_REG_FAILED_HOST_NOT_FOUND"],
  ["-3", "ERR_REG_FAILED_SERVER_UNREACHABLE"],
  ["-4", "ERR_REG_FAILED_BAD_SERVER_CERT"],
  ["-5", "ERR_REG_FAILED_NO_INTERNET_CONNECTION"],
  ["-6", "ERR_REG_FAILED_NETWORK_IO"],
  ["-7", "ERR_REG_FAILED_SECURE_CHANNEL_ERROR"],
  ["-8", BAD_CERTIFICATE],
]);

export function getSecureStoreErrorText(error: LogonFailure): string {
  utils.debugJSON(error);
  if (isStorageFailure(error)) return "ERR_STORAGE_FAILED";
  return PASSCODE_KEYS.get(codeIn(VAULT_DOMAIN, error)) ?? "ERR_SETPASSCODE_FAILED";
}

export function getSSOPasscodeSetErrorText(error: LogonFailure): string | undefined {
  utils.debugJSON(error);
  return codeIn(CORE_DOMAIN, error) === "16" ? "ERR_SSO_PASSCODE_SET_ERROR" : undefined;
}

export function getRegistrationErrorText(error: LogonFailure): string {
  utils.debugJSON(error);
  const code = codeIn(CORE_DOMAIN, error);
  // This is how the core on iOS reports refused credentials.
  if (code === "3" && error.errorMessage === "keyErrDescrZundLogonErrorInvalidLoginData") return UNAUTHORIZED;
  return REGISTRATION_KEYS.get(code) ?? "ERR_REG_FAILED";
}

/** The provider's own bundle holds the texts. */
export function getProviderErrorText(error: LogonFailure | undefined): string {
  return `${error?.errorDomain}@${error?.errorCode}`;
}

/** The vault could not be read or written, whatever the passcode was. */
export const isStorageFailure = (error: LogonFailure | undefined): boolean =>
  ["0", "2", "7"].includes(codeIn(VAULT_DOMAIN, error));

/** The error's code; the empty text for an error of another domain. */
export function codeIn(domain: string, error: LogonFailure | undefined): string {
  return (error?.errorDomain === domain && error.errorCode) || "";
}
