// What the request proxy exchanges with its callers and with the native side.
import type { RequestError, RequestResult } from "../../../container/calls";

export const ERROR_CODES = {
  ERR_UNKNOWN: -1,
  ERR_INVALID_PARAMETER_VALUE: -2,
  ERR_MISSING_PARAMETER: -3,
  ERR_NO_SUCH_ACTION: -100,
  ERR_FILE_CERTIFICATE_SOURCE_UNSUPPORTED: -101,
  ERR_SYSTEM_CERTIFICATE_SOURCE_UNSUPPORTED: -102,
  ERR_CERTIFICATE_ALIAS_NOT_FOUND: -104,
  ERR_CERTIFICATE_FILE_NOT_EXIST: -105,
  ERR_CERTIFICATE_INVALID_FILE_FORMAT: -106,
  ERR_GET_CERTIFICATE_FAILED: -107,
  ERR_CLIENT_CERTIFICATE_VALIDATION: -108,
  ERR_SERVER_CERTIFICATE_VALIDATION: -109,
  ERR_SERVER_REQUEST_FAILED: -110,
  ERR_LOGON_MANAGER_CORE_NOT_AVAILABLE: -111,
  ERR_LOGON_MANAGER_CERTIFICATE_METHOD_NOT_AVAILABLE: -112,
  ERR_HTTP_TIMEOUT: -120,
  ERR_DOMAIN_WHITELIST_REJECTION: -121,
} as const;

export const MESSAGE_PREFIXES = {
  MSG_MISSING_PARAMETER: "Missing a required parameter: ",
  MSG_INVALID_PARAMETER_VALUE: "Invalid Parameter Value for parameter: ",
} as const;

/** Names keep their letter case; look them up with `findHeader`. */
export type HeaderSet = Record<string, string>;

/** A request result or an OData response, as far as it is examined for challenges. */
export interface AnyResponse {
  status?: number;
  statusCode?: number;
  headers?: HeaderSet | null;
  requestUri?: string;
}

export interface CredentialSource {
  type: "preset" | "user" | "logon" | "file";
  data?: Record<string, unknown>;
}

/** The sources of credentials for a request, each list in the order of use. */
export interface AuthConfig {
  basic?: CredentialSource[];
  clientCert?: CredentialSource[];
  /** Another spelling of `clientCert`. */
  clientcert?: CredentialSource[];
  saml?: CredentialSource[];
  /** Lets the native side pass the server's challenges itself. */
  handleChallenges?: boolean;
}

export type CertificateSource =
  | { Source: "FILE"; Path: string; Password?: string; CertificateKey: string }
  | { Source: "SYSTEM"; CertificateKey?: string }
  | { Source: "LOGON"; AppID: string };

export type OnResult = (result: RequestResult) => void;
export type OnRequestError = (error: RequestError) => void;
/** A callback that may be left out. */
export type Callback<T = unknown> = ((value: T) => void) | null;
export type Done = (() => void) | null;
/** Keeps both callbacks of a request from being called. The server still gets the request. */
export type Abort = () => void;
