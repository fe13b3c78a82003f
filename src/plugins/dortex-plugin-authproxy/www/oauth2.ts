import { withLock } from "../../../container/withLock";
import type { FlowError, OAuth2Token, TokenChange } from "../../common/signOn";
import { getUrlParameter, isSameServer, parseAddress } from "./addresses";
import { callNative, configureNative } from "./native";
import OtherWindows from "./OtherWindows";
import { authorize, exchangeCode, type OAuth2Config, refresh } from "./oauth2Grants";
import type { AnyResponse, Callback, Done, HeaderSet } from "./records";
import SingleFlight from "./SingleFlight";
import signOnFailures from "./signOnFailures";
import utils from "./utils";

export type { OAuth2Config };

const NO_CONFIG = "No active OAuth2 config";
const otherWindows = new OtherWindows("oauth2");

/** Keeps the token where all windows of the user find it. */
export interface TokenKeeper {
  /** Gives nothing while this window is locked. */
  read(): Promise<OAuth2Token | undefined>;
  /** Settles once the latest token is there. */
  whenKept(): Promise<unknown>;
}

type AskUser = (used: OAuth2Config, authorized: (code: string) => void) => void;

const runs = new SingleFlight<[token: OAuth2Token]>();
const tokenChanges = container.createChannel<[TokenChange]>();
let config: OAuth2Config | undefined;
let token: OAuth2Token | null | undefined;
let protectedEndpoint: URL | null = null;
let keeper: TokenKeeper | undefined;

/** Keeps the app's OAuth2 token for one protected server, and gets a new one when that server asks for it. */
const oauth2 = {
  enable(newConfig: OAuth2Config, success?: Done, error?: Callback, initialToken?: OAuth2Token | null): void {
    if (newConfig.protectedEndpointURL) protectedEndpoint = parseAddress(newConfig.protectedEndpointURL);
    config = newConfig;
    configureNative(() => setToken(initialToken, success, error), error, "enableOAuth2", [config]);
  },

  disable(success?: Done, error?: Callback): void {
    config = undefined;
    token = undefined;
    protectedEndpoint = null;
    configureNative(success, error, "disableOAuth2");
  },

  /** Gets a new token, without the user where a refresh token allows it, or waits for the run that is open. */
  authenticate(success?: Callback<OAuth2Token>, error?: Callback<FlowError>): void {
    utils.log("oAuth2 authenticate called");
    runs.join({ success, error }, (succeed, fail) => {
      signOnFailures.forget("oauth2");
      const end = (failure: FlowError) => {
        takeTokenFromNative();
        fail(failure);
      };
      const begin = () => void (keeper ? afterOtherWindows(keeper, run, end) : run(token));
      const run = (known: typeof token) =>
        new Promise<void>((letOthersGoOn) => {
          const giveUp = (failure: FlowError) => {
            signOnFailures.note("oauth2", failure);
            end(failure);
            letOthersGoOn();
          };
          const finish = (fresh: OAuth2Token) => {
            succeed(fresh);
            letOthersGoOn();
            void keeper?.whenKept().then(() => otherWindows.announceSignOn());
          };
          const askUser: AskUser = (used, authorized) => {
            // The page may be left open in a window that nobody looks at any more.
            letOthersGoOn();
            if (keeper) otherWindows.unlessSignedOn((page) => authorize(used, page(authorized), page(giveUp)), begin);
            else authorize(used, authorized, giveUp);
          };
          const keep = (fresh: OAuth2Token) => setToken(fresh, () => finish(fresh), giveUp);
          if (config) obtainToken(config, known, askUser, keep, giveUp);
          else giveUp({ message: NO_CONFIG });
        });
      begin();
    });
  },

  /** From now on the token is the same in all windows. */
  _share(shared?: TokenKeeper): void {
    keeper = shared;
  },

  /** For a request that was challenged. Where the latest run has failed, so has this one. */
  passChallenge(success: Callback<OAuth2Token> | undefined, error: Callback<FlowError>): void {
    const failure = signOnFailures.of("oauth2");
    if (failure) {
      takeTokenFromNative();
      error?.(failure);
    } else oauth2.authenticate(success, error);
  },

  /** Why the latest run has failed, if it has. The request that started it is only answered with its challenge. */
  getLastFailure: (): FlowError | undefined => signOnFailures.of("oauth2"),

  /** Answers at once. */
  getToken(success?: Callback<OAuth2Token | null | undefined>): void {
    success?.(token);
  },

  isChallenge(response?: AnyResponse | null): boolean {
    if (!config || !response) return false;
    const status = response.status || response.statusCode;
    utils.log(`oAuth2 isChallenge status: ${status}`);
    if (status === 401) return Boolean(utils.findHeader("www-authenticate", response.headers)?.startsWith("Bearer"));
    return status === 400 && utils.findHeader("x-korv-authentication-status", response.headers) === "1000";
  },

  /** Whether a request to this address may carry the token. */
  isProtectedEndpoint(url?: string | null): boolean {
    const address = parseAddress(url);
    return Boolean(config && protectedEndpoint && address && isSameServer(address, protectedEndpoint));
  },

  addEventListener(type: "tokenchange", listener: (event: TokenChange) => void): void {
    if (type === "tokenchange") tokenChanges.subscribe(listener);
  },

  removeEventListener(type: "tokenchange", listener: (event: TokenChange) => void): void {
    if (type === "tokenchange") tokenChanges.unsubscribe(listener);
  },

  getUrlParameter,
};

/** A copy of the headers with the token as their authorization; the headers themselves when it grants no access. */
export function withBearer<Headers extends HeaderSet | null | undefined>(
  headers: Headers,
  bearer: OAuth2Token | null | undefined,
): Headers | HeaderSet {
  if (!bearer?.access_token) return headers;
  return utils.updateHeader("Authorization", `Bearer ${bearer.access_token}`, { ...headers });
}

/** Many servers take a refresh token once, and a second use for theft: each window goes on with what the last has got. */
const afterOtherWindows = (
  { read, whenKept }: TokenKeeper,
  run: (known: typeof token) => Promise<void>,
  fail: (error: FlowError) => void,
) =>
  withLock("authproxy-oauth2", async () => {
    const kept = await read();
    if (!kept) return fail({ message: "The data vault is locked" });
    await run(kept.refresh_token ? kept : token);
    await whenKept();
  });

function obtainToken(
  used: OAuth2Config,
  known: typeof token,
  askForCode: AskUser,
  succeed: (token: OAuth2Token) => void,
  fail: (error: FlowError) => void,
): void {
  // What a run brings belongs to its own client and server; the flow may since have been disabled or set to others.
  const whileValid =
    <T>(next: (value: T) => void) =>
    (value: T) => {
      const isValid = config && config.tokenEndpointURL === used.tokenEndpointURL && config.clientID === used.clientID;
      if (isValid) next(value);
      else fail({ message: NO_CONFIG });
    };
  const exchange = whileValid((code: string) => exchangeCode(used, code, whileValid(succeed), fail));
  const askUser = () => askForCode(used, exchange);

  if (!known?.refresh_token) {
    askUser();
    return;
  }
  // Only a server that has refused the refresh token is a reason to bother the user.
  const refused = (failure: FlowError) => ((failure.response?.status ?? 0) > 0 ? askUser() : fail(failure));
  refresh(used, known.refresh_token, whileValid(succeed), whileValid(refused));
}

/** Its requests that wait for a token end without one. */
const takeTokenFromNative = () => callNative(null, null, "setOAuth2AccessToken", [null]);

function setToken(newToken: typeof token, success?: Done, error?: Callback<FlowError>): void {
  token = newToken;
  tokenChanges.fire({ type: "tokenchange", token });
  configureNative(success, error, "setOAuth2AccessToken", [token?.access_token || null]);
}

export default oauth2;
