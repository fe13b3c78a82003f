// What the request proxy's sign-on flows tell the logon.
import type { RequestError, RequestResult } from "../../container/calls";

/** The token endpoint's answer, kept whole. */
export interface OAuth2Token {
  access_token?: string;
  refresh_token?: string;
  [field: string]: unknown;
}

export interface TokenChange {
  type: "tokenchange";
  token?: OAuth2Token | null;
}

/** A flow's own failure has a message; one of the native side is handed on as it is. */
export interface FlowError extends Partial<RequestError> {
  message?: string;
  /** The token endpoint's answer, when that is what failed. */
  response?: RequestResult;
  /** The user has closed the window. */
  isCancelled?: boolean;
  /** What the identity provider says to the user about its refusal. */
  reason?: string;
  /** The token endpoint doesn't answer, or has trouble of its own. Signing on once more would not help. */
  isServerDown?: boolean;
}
