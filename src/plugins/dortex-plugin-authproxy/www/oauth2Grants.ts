// The ways to an OAuth2 token: the user's authorization with the exchange of its code, and the refresh.

import type { InAppBrowser } from "../../../container/browser/InAppBrowser";
import type { RequestResult } from "../../../container/calls";
import { isIOSDevice } from "../../common/platform";
import type { FlowError, OAuth2Token } from "../../common/signOn";
import { encodeParameters, getUrlParameter, isSameServer, parseAddress, withQuery } from "./addresses";
import { callNative } from "./native";
import openFlowWindow, { type FlowOutcome } from "./openFlowWindow";
import type { HeaderSet } from "./records";
import utils from "./utils";

export interface OAuth2Config {
  /** The only server that may get the token; of the address, scheme, host and port count. */
  protectedEndpointURL?: string;
  authorizationEndpointURL: string;
  tokenEndpointURL: string;
  clientID: string;
  redirectURL?: string | null;
  requestingScopes?: string[] | null;
  /** iOS only: authorize in the device's browser. */
  useExternalBrowser?: boolean;
}

type OnToken = (token: OAuth2Token) => void;
type Fail = (error: FlowError) => void;

/** The header sets of token requests. A challenge to one would wait for the very run that waits for its answer. */
const tokenRequests = new WeakSet<HeaderSet>();

export function isTokenRequest(headers: HeaderSet | null | undefined): boolean {
  return Boolean(headers && tokenRequests.has(headers));
}

/** Lets the user authorize the app, and answers with the authorization code. Gives the window, if it is the app's. */
export function authorize(
  config: OAuth2Config,
  authorized: (code: string) => void,
  fail: Fail,
): InAppBrowser | undefined {
  utils.log("oAuth2 authorize called");
  const state = crypto.getRandomValues(new Uint32Array(4)).join("-");
  const parameters = encodeParameters({
    response_type: "code",
    client_id: config.clientID,
    redirect_uri: config.redirectURL || undefined,
    scope: config.requestingScopes?.join(" "),
    state,
  });
  const url = withQuery(config.authorizationEndpointURL, parameters);

  if (isIOSDevice() && config.useExternalBrowser) {
    callNative(authorized, fail, "authorizeUserWithExternalBrowser", [url, config.redirectURL || null]);
    return undefined;
  }
  const closed = ({ finishURL = "", loadError }: FlowOutcome) => {
    const error = getUrlParameter("error", finishURL);
    const code = getUrlParameter("code", finishURL);
    const isAnswer = getUrlParameter("state", finishURL) === state;
    const reason = (isAnswer && parseAddress(finishURL)?.searchParams.get("error_description")) || undefined;
    if (loadError) fail({ message: loadError, isServerDown: true });
    else if (error) fail({ message: error, reason });
    else if (!code) fail({ message: "OAuth flow cancelled", isCancelled: true });
    else if (!isAnswer) fail({ message: "Invalid OAuth2 state" });
    else authorized(code);
  };
  const isFinish = (address: string) => isRedirect(address, config.redirectURL, state);
  const browser = openFlowWindow({ url, logName: "OAuth2 loadErrorListener", isFinish, closed });
  utils.initializeSaveFormCredentials(browser);
  return browser;
}

/** Login pages use "code" and "error" for their own ends. Where no redirect address is known, the state tells. */
function isRedirect(url: string, redirectURL: string | null | undefined, state: string): boolean {
  const address = parseAddress(url);
  if (!address || !(getUrlParameter("code", url) || getUrlParameter("error", url))) return false;
  const redirect = parseAddress(redirectURL);
  if (!redirect) return getUrlParameter("state", url) === state;
  const pathOf = ({ pathname }: URL) => pathname.replace(/\/$/, "");
  return isSameServer(address, redirect) && pathOf(address) === pathOf(redirect);
}

export function exchangeCode(config: OAuth2Config, code: string, succeed: OnToken, fail: Fail): void {
  const body = encodeParameters({
    grant_type: "authorization_code",
    client_id: config.clientID,
    code,
    redirect_uri: config.redirectURL || undefined,
  });
  requestToken("requestToken", config, body, succeed, fail);
}

export function refresh(config: OAuth2Config, refreshToken: string, succeed: OnToken, fail: Fail): void {
  const body = encodeParameters({
    grant_type: "refresh_token",
    refresh_token: refreshToken,
    client_id: config.clientID,
  });
  // A server that sends no new refresh token goes on accepting the old one.
  const complete: OnToken = (token) => succeed({ ...token, refresh_token: token?.refresh_token || refreshToken });
  requestToken("refreshToken", config, body, complete, fail);
}

function requestToken(logName: string, config: OAuth2Config, body: string, succeed: OnToken, fail: Fail): void {
  const headers = { "Content-Type": "application/x-www-form-urlencoded" };
  tokenRequests.add(headers);
  vek.AuthProxy.sendRequest(
    "POST",
    config.tokenEndpointURL,
    headers,
    body,
    (response) => {
      utils.log(`oAuth2 ${logName} status: ${response.status}`);
      readToken(response, succeed, fail);
    },
    (error) => {
      utils.log(`oAuth2 ${logName} failed`);
      fail({ message: `Request error. ${JSON.stringify(error)}`, isServerDown: true });
    },
  );
}

function readReason(answer = ""): string | undefined {
  try {
    return JSON.parse(answer).error_description;
  } catch {
    return undefined;
  }
}

function readToken(response: RequestResult, succeed: OnToken, fail: Fail): void {
  if (Number(response.status) !== 200 || !response.responseText) {
    const isServerDown = response.status >= 500 || undefined;
    fail({ message: "Server error.", response, isServerDown, reason: readReason(response.responseText) });
    return;
  }
  let token: OAuth2Token;
  try {
    token = JSON.parse(response.responseText);
  } catch (error) {
    fail({ message: `Invalid JSON response. ${(error as SyntaxError).message}` });
    return;
  }
  succeed(token);
}
