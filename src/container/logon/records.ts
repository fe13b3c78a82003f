// The records that the page exchanges with the native logon core.

import type { PasscodePolicy } from "./policy";

export interface LogonState {
  /** "registered": known to the server, but not yet kept in a vault. */
  status: "new" | "registered" | "fullRegistered";
  secureStoreOpen: boolean;
  hasSecureStore: boolean;
  defaultPasscodeUsed: boolean;
  defaultPasscodeAllowed?: boolean;
  /** The credential-sharing hub. */
  stateTobrel?:
    | "notAvailable"
    | "skipped"
    | "availableNoSSOPin"
    | "availableInvalidSSOPin"
    | "availableValidSSOPin"
    | "error";
  /** The certificate provider of device management. */
  stateBrennic?:
    | "initializationNotStarted"
    | "initializationInProgress"
    | "initializationFailed"
    | "initializationSuccessful"
    | "credentialNeeded";
  isBrennicCredentialsProvided?: boolean;
  applicationId?: string;
  multiUser?: MultiUserInfo;
}

export interface DeviceUser {
  deviceUserId: string;
  displayName?: string;
  usingDefaultPasscode?: boolean;
}

export interface MultiUserInfo {
  userList?: DeviceUser[];
  currentUser?: string | null;
  lastLoginUser?: string | null;
  shouldMigrateToMultiUserMode?: boolean;
}

/** What callers of the logon controller know as connection information. */
export interface LogonContext {
  registrationContext?: RegistrationContext;
  applicationEndpointURL?: string;
  applicationConnectionId?: string;
  brennicRegistration?: "manual" | "automatic" | "certificate";
  /** Absent while the vault is locked. */
  policyContext?: PasscodePolicy & { alwaysOn?: boolean; alwaysOff?: boolean; defaultOn?: boolean };
  registrationReadOnly?: boolean;
  policyReadOnly?: boolean;
  credentialsByTobrel?: boolean;
  /** Flows and screens add fields of their own. */
  [field: string]: unknown;
}

export interface RegistrationContext {
  serverHost?: string;
  /** Empty for the scheme's default port. */
  serverPort?: string | number | null;
  https?: boolean | string;
  resourcePath?: string | null;
  farmId?: string | null;
  user?: string | null;
  password?: string | null;
  communicatorId?: string;
  securityConfig?: string;
  domain?: string;
  mobileUser?: string;
  activationCode?: string;
  gatewayClient?: string;
  gatewayPingPath?: string;
  serviceVersionForRegistration?: string;
  registrationServiceVersion?: string;
  /** How the user signs on, beside the registration. */
  auth?: AuthEntry[];
  custom?: ScreenCustomization;
  /** The page's own fields, which the native core need not keep. */
  [field: string]: unknown;
}

export interface AuthEntry {
  /** "saml2.web.post", "oauth2" or "certificate.sdkprovider"; other types are ignored. */
  type: string;
  /** The type's settings under dotted keys, such as "oauth2.clientID". */
  config?: Record<string, unknown>;
}

/** What an app may change about the logon screens. */
export interface ScreenCustomization {
  backgroundImage?: string;
  styleSheet?: string;
  copyrightLogo?: string;
  /** The two lines of the footer. */
  copyrightMsg?: string | string[];
  hideLogoCopyright?: boolean | string;
  theme?: string;
  /** Fields of the registration screen that are sent but not shown. */
  hiddenFields?: string[];
  disablePasscode?: boolean | string;
  skipRegistrationScreen?: boolean;
}

export interface LogonError {
  errorDomain: string;
  /** A whole number as text, such as "16" or "-128". */
  errorCode: string;
  errorMessage: string;
  /** These two come with the vault codes "8" to "15" of an unlock. */
  defaultPasscodeUsed?: boolean;
  passcodePolicy?: PasscodePolicy;
  /** Comes with a wrong passcode where the policy limits the attempts. */
  attemptsLeft?: number;
}

// In the next three records a passcode of null stands for the default passcode.

export interface PasscodeRecord {
  passcode?: string | null;
  policyContext?: PasscodePolicy;
}

export interface UnlockRecord {
  unlockPasscode?: string | null;
  currentSelectedUser?: DeviceUser | null;
}

export interface PasscodeChange {
  oldPasscode?: string | null;
  passcode?: string | null;
  multiUser?: boolean;
  multiUserInfo?: MultiUserInfo;
}

export interface FingerprintAvailability {
  isAvailable: boolean;
  isEnabled: boolean;
}
